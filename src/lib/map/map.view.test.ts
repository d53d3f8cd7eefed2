/*
 * Drives the block map and the marker map in a browser with clicks, drags and keys, and checks
 * both the screen and the stored blocks. The helper `shown` puts up an example and waits for its
 * map, which opens asynchronously; `plot` begins a drawing and leaves its outline open, so that
 * each test ends it in its own way. Positions are pixels from the top left corner of the map. The
 * drawing example starts with two blocks, on which the later counts of overlays and polygons rest.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { blockMap, blocks } from '../../gallery/examples/maps';
import { show } from '../../gallery/testing';
import { standInForGoogle } from '../../platform/maps/testing/google';
import { Refused } from '../data';
import { dismissDialogs } from '../views';
import { pathOf } from './blocks';
import { GoogleMap, GoogleMapView } from '.';

const ground = page.getByRole('group', { name: 'Map', exact: true });
/**
 * Names must match exactly, since "Vertex 1" is also contained in "Add a vertex after vertex 1".
 */
const button = (name: string) => page.getByRole('button', { name, exact: true });
const chooser = page.getByRole('combobox', { name: 'Sub-region' });
const opacities = (view: GoogleMapView) => view.overlays.map(({ el }) => el.querySelector('polygon')!.getAttribute('fill-opacity'));

async function shown(example: () => GoogleMapView = blocks.examples.drawing) {
  // Registered before anything can fail, so that an open dialog does not reach into the next test.
  onTestFinished(dismissDialogs);
  const view = show(example);
  await expect.poll(() => view.map).toBeDefined();
  return view;
}

/**
 * Compares the centre of the handle, not its corner, and leaves just under two pixels for
 * rounding.
 */
function expectAt(name: string, x: number, y: number) {
  const [handle, frame] = [button(name), ground].map(part => part.element().getBoundingClientRect());
  expect(Math.hypot(handle!.x + handle!.width / 2 - frame!.x - x, handle!.y + handle!.height / 2 - frame!.y - y)).toBeLessThan(2);
}

async function plot(...corners: [number, number][]) {
  await button('Plot new sub-region').click();
  for (const [x, y] of corners) await ground.click({ position: { x, y } });
}

test('an area is drawn, a vertex moved and one deleted, and it is saved as a block', async () => {
  const view = await shown();
  await plot([40, 260], [200, 260], [200, 360], [40, 360]);
  // The outline is still open, so no polygon waits yet and the control can only complain.
  await button('Confirm').click();
  await expect.element(page.getByText('Oops, your drawing is not finished yet')).toBeVisible();
  await userEvent.keyboard('{Escape}');
  await button('Close the outline').click();

  // Kept to show that dragging a vertex does not pan the map as well.
  const centre = view.map!.base.getCenter();
  await userEvent.dragAndDrop(button('Vertex 2'), ground, { targetPosition: { x: 250, y: 240 } });
  expectAt('Vertex 2', 250, 240);
  expect(view.map!.base.getCenter()).toEqual(centre);
  await button('Vertex 4').click({ button: 'right' });
  // Only three vertices are left after the removal above, so this one is refused.
  await button('Vertex 3').click({ button: 'right' });
  await expect.element(page.getByText('A Polygon must have at least 3 vertices')).toBeVisible();

  // Has to be read now, because Confirm clears `mapPolygon`.
  const { path } = view.controlView!.mapPolygon!;
  await expect.element(page.getByRole('combobox', { name: 'Colour' })).toHaveValue('#F39C12');
  await page.getByRole('combobox', { name: 'Colour' }).fill('#55077D');
  await userEvent.tab();
  await button('Confirm').click();
  await page.getByRole('textbox', { name: 'Name' }).fill('Car park');
  await button('Save').click();
  await expect.element(button('Car park')).toHaveAttribute('fill', '#55077D');
  expect(pathOf(view.collection!.at(-1)!)).toEqual(path);
  // Three corners are left of the four, and three polygons: the two of the example and the new
  // one.
  expect([path.length, view.el.querySelectorAll('polygon').length]).toEqual([3, 3]);
});

// Counted in arrow steps, the corners lie at (0, 0), (2, 0) and (2, 1). The second ending goes two
// steps left and one up, which leads back to (0, 0).
test.each([
  ['Enter on the last corner again', '{Enter}'],
  ['Enter on the first corner', '{ArrowLeft}{ArrowLeft}{ArrowUp}{Enter}'],
])('an area is drawn by keyboard, ended by %s, and leaves nothing behind when its form is cancelled', async (_, end) => {
  const view = await shown();
  view.el.style.marginTop = '100vh';
  const start = button('Plot new sub-region').element() as HTMLElement;
  start.scrollIntoView({ block: 'end' }); // The map lies below the edge of the screen.
  // A click made by script scrolls nothing, so the next check sees only what starting the drawing
  // has done.
  start.click();
  expect(ground.element().getBoundingClientRect().bottom).toBeLessThanOrEqual(innerHeight);
  await userEvent.keyboard(`{Enter}{ArrowRight}{ArrowRight}{Enter}{ArrowDown}{Enter}${end}`);
  await expect.element(page.getByRole('status').getByText('3 corners, closed')).toBeInTheDocument();
  await expect.element(button('Confirm')).toHaveFocus();
  const drawn = view.controlView!.mapPolygon!;
  const before = drawn.path[0]!;
  button('Vertex 1').element().focus();
  await userEvent.keyboard('{ArrowUp}');
  // Up on the screen is north, hence a greater latitude.
  expect(drawn.path[0]!.lat).toBeGreaterThan(before.lat);
  await button('Add a vertex after vertex 1').click();
  expect(drawn.path).toHaveLength(4);
  // The divider has moved the focus to the vertex it added, so Delete takes away that one.
  await userEvent.keyboard('{Delete}');
  expect(drawn.path).toHaveLength(3);
  await button('Confirm').click();
  await button('Cancel').click();
  // Only the two blocks of the example remain; the confirmed drawing went with its form.
  expect([view.overlays.length, view.el.querySelectorAll('polygon').length]).toEqual([2, 2]);
});

test('panning sets no vertex, and a cancelled drawing does not spoil the next', async () => {
  const view = await shown();
  await plot([40, 260]);
  // The drag goes 40 pixels right and 30 down, far beyond the slack of a click, so the corner at
  // (40, 260) comes to lie at (80, 290).
  await userEvent.dragAndDrop(ground, ground, { sourcePosition: { x: 200, y: 300 }, targetPosition: { x: 240, y: 330 } });
  expectAt('Vertex 1', 80, 290);
  await expect.element(button('Vertex 2')).not.toBeInTheDocument();
  await button('Cancel').click();
  await plot([40, 260], [200, 260], [200, 360]);
  await button('Close the outline').click();
  // The corner of the cancelled drawing would make it four.
  expect(view.controlView!.mapPolygon!.path).toHaveLength(3);
});

test('a reshaped block keeps its stored outline until its form is saved', async () => {
  const view = await shown();
  const wing = view.collection!.get(1)!;
  await chooser.selectOptions('East wing');
  await button('Vertex 1').click({ button: 'right' });
  await button('Edit').click();
  await button('Cancel').click();
  // The form was cancelled, so the block still has its four stored corners although the outline on
  // the map has three.
  expect(pathOf(wing)).toHaveLength(4);
  // The reshaped outline has outlived the cancelled form, and this time it is saved.
  await button('Edit').click();
  await button('Save').click();
  await expect.poll(() => view.overlays[0]!.isReshaped).toBe(false);
  expect(pathOf(wing)).toHaveLength(3);
});

test('a click tells about a block, or chooses it once one is chosen; it goes only when its deletion has succeeded', async () => {
  const view = await shown();
  // No block is chosen yet, so the click opens an info window.
  await button('East wing').click();
  await expect.element(page.getByRole('heading', { name: 'East wing' })).toBeVisible();
  await button('Close').click();
  await chooser.selectOptions('Garden');
  await button('East wing').click();
  await expect.element(chooser).toHaveValue('1');
  // The chosen block is drawn at 0.6 and the other at 0.25.
  expect(opacities(view)).toEqual(['0.6', '0.25']);

  // Only the first deletion is refused; the second runs the real method.
  vi.spyOn(view.collection!.get(1)!, 'destroy').mockRejectedValueOnce(new Refused(403, { message: 'Not yours' }));
  await button('Delete').click();
  await button('Yes').click();
  await expect.element(page.getByText('Not yours')).toBeVisible();
  expect(view.overlays).toHaveLength(2);
  await button('Delete').click();
  await button('Yes').click();
  await expect.element(button('East wing')).not.toBeInTheDocument();
  // Given the whole collection instead of one block, the view draws what is left at 0.8, neither
  // as chosen nor as passed over.
  view.onBlockSelected(view.collection);
  expect(opacities(view)).toEqual(['0.8']);
});

test('the position of the device, arriving late, does not undo what was shown since', async () => {
  // The mock never answers by itself, so the test can hold back the position until the centre has
  // been set.
  const locate = vi.spyOn(navigator.geolocation, 'getCurrentPosition').mockImplementation(() => {});
  onTestFinished(() => locate.mockRestore());
  const view = await shown(() => blockMap({ bound: undefined }));
  view.setMapCenter({ lat: 1, lng: 2 });
  locate.mock.calls[0]![0]({ coords: { latitude: 50, longitude: 8 } } as GeolocationPosition);
  // Lets pending promise callbacks run first; otherwise a late change of the centre could go
  // unnoticed.
  await new Promise(resolve => setTimeout(resolve));
  expect(view.map!.base.getCenter()).toEqual({ lat: 1, lng: 2 });
});

test('a picture laid over what is in view covers the map, and stays when the blocks are drawn again', async () => {
  const view = await shown();
  view.trigger(
    'trigger:extension:map:addImageLayer',
    'data:image/svg+xml,<svg xmlns="http://www.w3.org/2000/svg"/>',
    view.map!.getBounds(),
  );
  view.renderPolygons();
  const [picture, frame] = [view.el.querySelector('img')!, ground.element()].map(part => part.getBoundingClientRect());
  // The picture was given the bounds in view, so each of its sides has to meet that of the map.
  for (const side of ['left', 'top', 'right', 'bottom'] as const) expect(Math.abs(picture![side] - frame![side])).toBeLessThan(1);
});

test('a map of markers comes no closer than zoom 18, and a marker tells its name as text', async () => {
  // The coordinates are strings, which a spot may have, and the name holds markup that must appear
  // as typed.
  const markers = [{ latitude: '-33.9', longitude: '151.2', name: '<b>Home</b>' }];
  show(() => new GoogleMap({ fieldId: 'Home', label: 'Home', height: 120, markers }));
  await button('<b>Home</b>').click();
  await expect.element(page.getByRole('status').getByText('<b>Home</b>')).toBeInViewport({ ratio: 1 });
  // A single marker spans no area, so only the limit stops the zoom.
  await expect.element(ground).toHaveAttribute('data-zoom', '18');
});

test("on Google's ground, what was placed before the map was drawn comes to lie where it belongs", async () => {
  const google = standInForGoogle();
  const view = await shown(() => blockMap({ mapKey: 'a key' }));
  const map = view.map!;
  google.rest(map.el);
  const [wing] = view.overlays;
  const { left, top } = button('East wing').element().getBoundingClientRect();
  const corner = map.pointUnder({ clientX: left, clientY: top });
  // The top left corner of the block on screen must lead back to the first point of its path.
  expect(corner).toEqual({ lat: expect.closeTo(wing!.path[0]!.lat, 4), lng: expect.closeTo(wing!.path[0]!.lng, 4) });

  map.fitBounds([corner], { maxZoom: 18 });
  google.rest(map.el);
  expect(google.state.zoom).toBe(18);

  const chosen = vi.fn();
  map.searchPlaces(document.createElement('input'), chosen);
  // A place without a position still reaches the callback, just as it was chosen.
  google.choose({ name: 'Nowhere' });
  expect(chosen.mock.calls).toEqual([[{ name: 'Nowhere' }]]);
});
