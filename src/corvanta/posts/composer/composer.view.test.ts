/*
 * Mounts the composer in a real browser page and works it through its labels and buttons, as staff
 * would. A plain `Emitter` plays the tile: it hears "trigger:createPost", records the ids of the
 * selected targets and answers through `follow`. The tests then compare those ids, or read notes,
 * links and field errors from the page. Where a request to the server matters, `openLine` is
 * opened before the composer is shown, so that the test can count or answer the calls.
 */
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { show } from '../../../gallery/testing';
import { Emitter, listOf, recordOf, vent, type AnyList } from '../../../lib/data';
import { openLine } from '../../../lib/data/testing/line';
import { timestampOf } from '../../../lib/entity';
import { initialiseGlobals } from '../../state';
import type { PostFormOptions } from '../create-post';
import { CorvantaMainPostsTilePostsSidePanelView as Composer, type ComposerOptions } from '.';

const properties = (...ids: number[]) => ids.map(id => ({ id, name: `House ${id}` }));
/**
 * Without `exact` a name also matches longer ones that contain it, as "Publish" does "Unpublish".
 */
const press = (name: string) => page.getByRole('button', { name, exact: true }).click();

/** Shows a composer, and answers the ids of the targets of each post that it hands on. */
function compose(values: object, options: Partial<ComposerOptions> = {}) {
  // This comes before the composer is built, because its field initialisers read the shared state
  // at once: without `scopedProperties`, the targets on offer are the current properties.
  initialiseGlobals().currentUser = recordOf('Corvanta.CorporateManager', { id: 1 });
  // The array is handed back while still empty and fills as posts are sent, so tests poll it.
  const aimedAt: unknown[][] = [];
  const tile = new Emitter().on('trigger:createPost', ({ follow }: PostFormOptions, selected: AnyList) => {
    aimedAt.push(selected.models.map(({ id }) => id));
    // `follow` has to be called while the event is being raised: the composer throws if it has no
    // promise once `trigger` returns. `true` means saved.
    follow!(Promise.resolve(true));
  });
  // `values` come last and so override the defaults. Without an `id` among them the post counts as
  // new.
  const model = recordOf('Corvanta.Post').set({ title: 'Lift', type: 'notice', feature_image: 3, ...values }, { fromServer: true });
  // `options` come last, so a test may bring its own `vent`; the returned array then stays empty.
  show(() => new Composer({ vent: tile, model, ...options }));
  return aimedAt;
}

test('a post keeps the properties that its editor does not manage, and is deleted there only knowingly', async () => {
  const scopedProperties = listOf('Corvanta.Property', properties(2, 3)).models;
  // The post goes to houses 1 and 2, while the editor is offered 2 and 3. The selection starts as
  // [1, 2], "Select All" adds 3, and house 1 stays although it has no checkbox: [1, 2, 3].
  const aimedAt = compose({ id: 1, propertys: [1, 2], _propertys: properties(1, 2) }, { scopedProperties });
  await expect.element(page.getByText('Also goes to House 1')).toBeVisible();
  await press('Delete');
  await expect.element(page.getByRole('dialog')).toHaveTextContent('“Lift”, shared by 2 properties?');
  await press('No');
  await page.getByLabelText('Select All').click();
  await press('Save');
  await expect.poll(() => aimedAt).toEqual([[1, 2, 3]]);
});

test('in a dialog it has no buttons, and sends to its resident when the dialog says so, not at Enter', async () => {
  const line = openLine();
  // With `directPost` the selection starts with all that is available, here resident 7, so nothing
  // needs ticking.
  const aimedAt = compose(
    { type: 'alert' },
    { directPost: true, isCreate: true, targetResidents: true, residents: listOf('Corvanta.Student', [{ id: 7 }]) },
  );
  expect(document.querySelector('.action-bar')).toBeNull();
  await userEvent.fill(page.getByRole('textbox', { name: /^Title/ }), 'You are out');
  await userEvent.keyboard('{Enter}');
  await new Promise(resolve => setTimeout(resolve, 300));
  // This goes over the global `vent`, not the tile's bus: `onShow` listens there when `directPost`
  // is set, and submits.
  vent.trigger('trigger:removeFromEventButtonClick');
  await expect.poll(() => aimedAt).toEqual([[7]]);
  expect(line.calls).toEqual([]);
});

test('of two residents of one name the one who was meant gets the message', async () => {
  const namesakes = { C820: 7, D714: 8 };
  const rows = Object.entries(namesakes).map(([room_number, id]) => ({ id, room_number, member_name: 'Mia Reed' }));
  // With two residents on offer and no `isApplyAllTargets` the selection starts empty, so the one
  // click below leaves just id 8.
  const aimedAt = compose({}, { isCreate: true, targetResidents: true, residents: listOf('Corvanta.Student', rows) });
  await page.getByLabelText('Mia Reed, D714').click();
  await press('Create');
  await expect.poll(() => aimedAt).toEqual([[8]]);
});

test.each([
  [{ event_id: 5, _event_id: { id: 5, is_published: 1 } }, ['Go To Event']],
  [{ event_id: 5, _event_id: { id: 5, is_published: 0 } }, []],
  [{ hyperlink: 'https://example.org', link_title: 'Menu' }, ['Menu']],
  [{ hyperlink: 'https://example.org', type: 'alert' }, []],
  [{ hyperlink: 'javascript:alert(1)' }, []],
])('the preview of %j has the links %j', (values, links) => {
  // Both flags together make the composer draw the card at once, without a press on "Preview".
  compose({ id: 1, ...values }, { isPublished: true, isPreviewOnly: true });
  expect([...document.querySelectorAll('.post-card a')].map(link => link.textContent.trim())).toEqual(links);
});

// The day expected is the later of `modified` and a scheduled start: 5 January follows 31 December
// and wins, 20 December precedes it and loses. An unpublished post shows no day.
test.each([
  [{ is_published: 1 }, '31-12-2024'],
  [{ is_published: 1, is_scheduled: 1, schedule_date: '05-01-2025 10:00' }, '05-01-2025'],
  [{ is_published: 1, is_scheduled: 1, schedule_date: '20-12-2024 10:00' }, '31-12-2024'],
  [{ is_published: 0 }, ''],
])('a post with %j says when it went out: %s', (values, day) => {
  compose({ id: 1, modified: '2024-12-31 09:00:00', ...values }, { isPublished: true, isPreviewOnly: true });
  expect(document.querySelector('.post-card small')!.textContent.trim()).toBe(`Notice ${day}`.trim());
});

test('an old post says that nobody sees it, until whoever writes it anew gives it another end', async () => {
  const july = { is_scheduled: 1, schedule_date: '24-07-2024 09:00', end_date: '25-07-2024 09:00' };
  compose({ id: 1, propertys: [1], is_published: 1, ...july }, { isPublished: true });
  const note = page.getByText('Residents do not see this post');
  await expect.element(note).toBeVisible();
  await userEvent.fill(page.getByLabelText(/^Schedule End Date/), '25-07-2099 09:00');
  // Leaving the field lets the form take the date. With an end in 2099 the schedule is running
  // again, and the redraw drops the note.
  await userEvent.keyboard('{Tab}');
  await expect.element(note).not.toBeInTheDocument();
});

// The composer measures a published alert against the moment 30 days ago. An end 1 day back still
// lies after that moment, one 31 days back does not. A notice is measured against now.
test.each([
  ['notice', 1, true],
  ['alert', 1, false],
  ['alert', 31, true],
])('a published %s whose schedule ended %i days ago says that nobody sees it: %s', (type, days, isOver) => {
  const end_date = timestampOf(new Date(Date.now() - days * 24 * 3600_000));
  compose({ id: 1, type, is_published: 1, is_scheduled: 1, schedule_date: '2024-07-24 09:00:00', end_date }, { isPublished: true });
  expect(document.body.textContent.includes('Residents do not see this post')).toBe(isOver);
});

test('a notice without a schedule says that it does not stay', async () => {
  // An explicit `undefined` replaces the "notice" that `compose` would otherwise fill in.
  compose({ type: undefined }, { isCreate: true });
  const stay = page.getByText('may be gone after a week');
  await expect.element(stay).toBeVisible();
  await press('Alert');
  await expect.element(stay).not.toBeInTheDocument();
});

test('of two messages that read alike each names its resident', async () => {
  const line = openLine();
  compose({ id: 1 }, { isPublished: true, isPreviewOnly: true });
  // The stored post names no properties, so `onShow` takes it for a message and fetches its
  // residents. That is call 0, and its answer redraws the preview.
  (await line.call(0)).answer({ id: 1, _students: [{ id: 7, member_name: 'Mia Reed' }] });
  await expect.element(page.getByText('To Mia Reed')).toBeVisible();
});

test('a post that the library refuses says so beside its missing picture, too', async () => {
  compose({ id: 1, feature_image: null, title: '' });
  // "Yes" agrees to sharing, and "OK" closes the alert that follows when the library copy is found
  // unsound.
  for (const name of ['Add to library', 'Yes', 'OK']) await press(name);
  await expect.element(page.getByText('Feature Image is required.')).toBeVisible();
  await expect.element(page.getByText('Title is required')).toBeVisible();
});

test('what the server has against a post that is sent from its preview stands in the form', async () => {
  const tile = new Emitter().on('trigger:createPost', ({ originalModel, follow }: PostFormOptions) => {
    // `originalModel` is the copy being sent, not the post on screen. The composer passes its
    // errors on to the draft and switches back to the form.
    originalModel.refuse({ details: 'It says now: Out of order' });
    // The composer stops listening for "invalid" once this promise settles, so the refusal comes
    // first.
    follow!(Promise.resolve(false));
  });
  compose({ id: 1, propertys: [1], is_published: 1 }, { vent: tile, isPublished: true });
  for (const name of ['Preview', 'Save']) await press(name);
  await expect.element(page.getByText('It says now: Out of order')).toBeVisible();
});
