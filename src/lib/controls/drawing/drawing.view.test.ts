/*
 * Signs and draws in a browser with real pointer and key input, then checks the strokes and the
 * picture that the two controls store. The signature pad has both ready after a stroke, whereas
 * the drawing canvas stores its strokes first and its picture later, so the tests of the canvas
 * poll or settle before they look at `toUrl`. Pixel positions are turned into fractions of the
 * canvas, because that is how a drawing is stored. `canvasOf` comes before the strokes, since the
 * canvas appears some time after the control.
 */
import { describe, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { drawings, signatures } from '../../../gallery/examples/drawing';
import { show } from '../../../gallery/testing';
import { posters } from '../../../gallery/posters';
import { draft, recordOf } from '../../data';
import { json } from '../../entity';
import { loadImage } from '../../files';
import { DrawingCanvas, SignaturePad } from '..';
import type { Drawing } from './drawing-canvas';
import type { Sketch } from './strokes';

/**
 * The drawing code is loaded on demand, so the canvas is not there right after `show`.
 */
async function canvasOf(field: { el: HTMLElement }) {
  await expect.poll(() => field.el.querySelector('canvas')).not.toBeNull();
  return field.el.querySelector('canvas')!;
}

/**
 * Goes 150 pixels to the right and 30 down from a point near the left edge. The steps between give
 * the stroke more points than its two ends.
 */
const strokeOn = (canvas: Element) =>
  userEvent.dragAndDrop(canvas, canvas, { sourcePosition: { x: 30, y: 60 }, targetPosition: { x: 180, y: 90 }, steps: 5 });

const press = (name: string) => page.getByRole('button', { name, exact: true }).click();

describe('a signature pad', () => {
  test('stores strokes and picture after each stroke, and nothing after "clear"', async () => {
    const field = show(signatures.examples.empty);
    const changed = vi.fn();
    field.on('trigger:coreSignaturePadChange', changed);
    const canvas = await canvasOf(field);
    await strokeOn(canvas);
    await strokeOn(canvas);
    // A signature's text is a bare list of strokes; a drawing's is an object with `strokes` in it.
    expect(JSON.parse(field.value.json!)).toHaveLength(2);
    expect(field.value.toUrl).toMatch(/^data:image\/png;/);

    await press('clear');
    expect(field.record!.get('signature')).toEqual({ json: null, toUrl: null });
    // One event for each of the two strokes, and none for the clearing.
    expect(changed).toHaveBeenCalledTimes(2);
  });

  test('can be signed by keyboard: Enter writes the name of the signer, in any script', async () => {
    for (const signer of ['Leila Haddad', 'Мария Иванова']) {
      // There is no record here, so the control keeps the value itself.
      const field = show(() => new SignaturePad({ signer }));
      expect(field.el.textContent).toContain('Not signed yet');
      expect(document.body).toHaveFocus(); // A page that opens with a pad begins at its heading.
      field.focus();
      await userEvent.keyboard('{Enter}');
      await expect.element(page.getByText('Signed', { exact: true })).toBeInTheDocument();
      const strokes: { points: { x: number }[] }[] = JSON.parse(field.value.json!);
      const across = strokes.flatMap(({ points }) => points.map(({ x }) => x));
      // The strokes must spread over more than 100 units, which a dot or an empty result would not
      // do.
      expect(Math.max(...across) - Math.min(...across)).toBeGreaterThan(100);
      expect(field.value.toUrl).toMatch(/^data:image\/png;/);
      // Otherwise the first pad would still be on the page, and its "Signed" would satisfy the
      // check for the second signer.
      field.destroy();
    }
  });

  test.each(['signed', 'read-only'] as const)('takes no input when it is %s', async state => {
    const field = show(signatures.examples[state]);
    const before = field.record!.get('signature');
    await strokeOn(await canvasOf(field));
    // `toBe` compares the object itself, so even writing an equal signature would fail.
    expect(field.record!.get('signature')).toBe(before);
    expect(field.el.querySelector('button')).toBeNull();
  });

  test('a stored signature that a screen clears goes out of sight, and the pad takes a new one', async () => {
    const field = show(signatures.examples.empty);
    const heard = vi.fn();
    // The listener is added after the value is set, so it hears only what follows: the clearing
    // and the stroke together raise one event.
    field.record!.set({ signature: { json: '[]', toUrl: 'data:image/png;base64,AAAA' } }).on('change:signature', heard);
    field.clearCanvas(false);
    await strokeOn(await canvasOf(field));
    expect(JSON.parse(field.value.json!)).toHaveLength(1);
    expect(heard).toHaveBeenCalledOnce();
  });

  test('shows the picture of a stored signature, and can be signed again once that is taken away', async () => {
    const field = show(signatures.examples.empty);
    // The stored address is encoded, and has to be decoded before an image can show it.
    field.record!.set({ signature: { json: '[]', toUrl: encodeURIComponent('data:image/png;base64,AAAA') } });
    await expect.element(page.getByAltText('Signature')).toHaveAttribute('src', 'data:image/png;base64,AAAA');
    // The picture stands in place of the canvas, so `canvasOf` has to wait for a new one once the
    // signature is gone.
    expect(field.el.querySelector('canvas')).toBeNull();
    field.record!.set({ signature: null });
    await strokeOn(await canvasOf(field));
    expect(field.value.json).toBeTruthy();
  });
});

describe('a drawing canvas', () => {
  const sketchOf = ({ value }: { value?: Drawing }): Sketch => JSON.parse(value!.json!);

  async function exportedSize({ value }: { value?: Drawing }) {
    // `toUrl` holds the markup of an image and not a bare address. The pattern takes the address
    // out, and loading it tells the real size of the picture.
    const { width, height } = await loadImage(/^<img src="(data:image\/png;[^"]+)"\/>$/.exec(value!.toUrl!)![1]!);
    return [width, height];
  }

  test('stores each stroke at once, in fractions of the surface; the picture follows at the base size', async () => {
    const field = show(drawings.examples.empty);
    const written: (Drawing | undefined)[] = [];
    // Notes the value at the moment of each event, to tell later whether the picture was already
    // in it.
    field.el.addEventListener('written', () => written.push(field.value));
    const canvas = await canvasOf(field);
    await userEvent.hover(canvas);
    await press('Purple');
    expect(field.value).toBeUndefined(); // A mouse that passed over has not answered.

    // Chooses this pen by keyboard, as the colour was chosen by mouse.
    page.getByRole('button', { name: 'Jumbo' }).element().focus();
    await userEvent.keyboard('{Enter}');
    await strokeOn(canvas);
    const [{ stroke, ...pen }] = sketchOf(field).strokes as [Sketch['strokes'][0]];
    const width = canvas.clientWidth;
    // On a canvas 500 pixels wide, a start 30 pixels from the left is stored as 0.06.
    expect(stroke[0]).toEqual({ x: expect.closeTo(30 / width, 2), y: expect.closeTo(60 / canvas.clientHeight, 2) });
    expect(width / canvas.clientHeight).toBeCloseTo(500 / 300, 1); // The shape of the picture: a circle stays one.
    // Comparing text also fixes the order of the keys. Jumbo is 8 pixels wide, stored as a share
    // of the width: 0.016 at 500 pixels.
    expect(JSON.stringify(pen)).toBe(
      `{"tool":"marker","color":"#cb3594","size":${8 / width},"cap":"round","join":"round","miterLimit":10}`,
    );
    // The picture is made once the pen has rested for half a second.
    await expect.poll(() => field.value!.toUrl).toBeTruthy();
    expect(await exportedSize(field)).toEqual([500, 300]);
    // There was a single event, and it came without a picture: adding the picture later does not
    // count as another answer.
    expect(written.map(({ toUrl } = {}) => !!toUrl)).toEqual([false]);
  });

  test('can be answered by keyboard, with nothing marked', async () => {
    const field = show(drawings.examples.empty);
    await canvasOf(field);
    const leave = page.getByRole('button', { name: 'Leave unmarked' });
    await expect.element(leave).toHaveAttribute('aria-pressed', 'false');
    (leave.element() as HTMLElement).focus();
    await userEvent.keyboard('{Enter}');
    await expect.element(leave).toHaveAttribute('aria-pressed', 'true');
    expect(sketchOf(field).strokes).toEqual([]);
    expect(sketchOf(field).unmarked).toBe(true); // Or it would be no answer where one is required.
    await strokeOn(await canvasOf(field));
    // A stroke takes the mark back, since the drawing is no longer left unmarked.
    expect(sketchOf(field).unmarked).toBeUndefined();
  });

  test('undoes and redoes, also across a clear; a new stroke ends the redoing', async () => {
    const field = show(drawings.examples.empty);
    const canvas = await canvasOf(field);
    const draw = () => strokeOn(canvas);
    const counts = [];
    // The count after each step: two strokes, one undone, none after the clearing, one brought
    // back by "Redo", none after "Undo", then a new one.
    for (const step of [draw, draw, 'Undo', 'Clear', 'Redo', 'Undo', draw]) {
      await (typeof step === 'string' ? press(step) : step());
      counts.push(sketchOf(field).strokes.length);
    }
    expect(counts).toEqual([1, 2, 1, 0, 1, 0, 1]);
    // The last stroke leaves nothing to redo. The button says so with `aria-disabled` and can
    // still hold the focus.
    await expect.element(page.getByRole('button', { name: 'Redo' })).toHaveAttribute('aria-disabled', 'true');
  });

  test('goes on from an encoded answer, in the shape and at the size of its background', async () => {
    const field = show(drawings.examples['on a picture']);
    const canvas = await canvasOf(field);
    await field.pad!.ready;
    await strokeOn(canvas);
    // One stroke was stored before, and one is new.
    expect(sketchOf(field).strokes).toHaveLength(2);
    expect(canvas.clientWidth / canvas.clientHeight).toBeCloseTo(2, 1);
    await field.settle();
    // The picture takes the 600 by 300 of the background, whatever the width of the canvas on the
    // screen.
    expect(await exportedSize(field)).toEqual([600, 300]);
  });

  test('keeps the picture of an answer small on the background of a photo, whose arrival is nothing that somebody has entered', async () => {
    const photo = recordOf('Core.Image', { id: 4, width: 1920, height: 1440, url: posters.floorPlan });
    const field = show(() => new DrawingCanvas({ model: draft('Answer', { fields: { data: json() } }), name: 'data', background: photo }));
    const written = vi.fn();
    field.el.addEventListener('written', written);
    const canvas = await canvasOf(field);
    await field.pad!.ready;
    await field.settle();
    // The photo is scaled down to a width of 1024, and its height in proportion: 1440 × 1024 /
    // 1920 = 768.
    expect(await exportedSize(field)).toEqual([1024, 768]);
    // A picture has been kept by now although nobody has drawn, and it must not pass for input.
    expect(written).not.toHaveBeenCalled();
    await strokeOn(canvas);
    expect(written).toHaveBeenCalledOnce();
  });

  test('stamps a cross of four pen widths', async () => {
    const field = show(drawings.examples.empty);
    const canvas = await canvasOf(field);
    // The toolbar offers no stamp, so the tool is set on the pad itself.
    Object.assign(field.pad!, { tool: 'stamp', lineSize: 2 });
    await strokeOn(canvas);
    const [middle, ...arms] = sketchOf(field).strokes[0]!.stroke;
    // Each arm goes out from the middle and back. With a pen of 2 it ends 4 × 2 = 8 pixels to the
    // side, and as all four do so, the cross is slanted.
    expect(arms.map(({ x }) => Math.round((x - middle!.x) * canvas.clientWidth))).toEqual([-8, 0, 8, 0, -8, 0, 8, 0]);
  });

  test('stores nothing while it is read-only, and starts empty on strokes that make no sense', async () => {
    const field = show(drawings.examples['read-only']);
    const before = field.value;
    const canvas = await canvasOf(field);
    await field.pad!.ready;
    await strokeOn(canvas);
    expect(field.value).toBe(before);
    // The text breaks off before its closing brace and cannot be parsed. The pad then has nothing
    // to undo, where the stored drawing was before.
    field.record!.set({ data: { json: '{"strokes":7' } });
    await expect.poll(() => field.pad!.canUndo).toBe(false);
  });
});
