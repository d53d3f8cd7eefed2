/*
 * Tries the slider field in a browser and checks what its record holds after keys, typing,
 * dragging and touch, for one number and for a range. A case shows a field, from the gallery's
 * examples or on a draft record, works its handles or number boxes, and compares the stored value
 * with the expected one.
 */
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { numbers } from '../../../gallery/examples/pickers';
import { show } from '../../../gallery/testing';
import { draft } from '../../data';
import { json } from '../../entity';
import { followEntries, isTouched } from '../../views';
import { Slider } from './slider';

/**
 * Without an argument the data stays undefined, which is the unanswered case; a number or a range
 * stands for a stored answer.
 */
const answer = (data?: unknown) => ({ model: draft('Answer', { fields: { data: json() } }, { data }), name: 'data' });
const handle = (name: string) => page.getByRole('slider', { name });

test('an unanswered slider stores its minimum, and 0 is an answer', async () => {
  expect(new Slider({ ...answer(), min: '-5', max: '5' }).record!.get('data')).toBe(-5);
  const field = show(() => new Slider({ ...answer(0), min: -5, max: 5 }));
  // From 0 the key gives 1. Were 0 taken for unanswered, the slider would start at -5 and the key
  // would give -4.
  await userEvent.keyboard('{Tab}{ArrowRight}');
  expect(field.record!.get('data')).toBe(1);
  await userEvent.keyboard('{ArrowLeft}');
  expect(field.record!.get('data')).toBe(0);
});

test.each([
  ['250', 100],
  ['-3', 1],
  ['', 1],
  ['17', 17],
])('typing "%s" gives %s, and moves the handle', async (typed, stored) => {
  const field = show(numbers.examples.single);
  await page.getByRole('spinbutton').fill(typed);
  await userEvent.tab();
  expect(field.record!.get('noise')).toBe(stored);
  await expect.element(page.getByRole('spinbutton')).toHaveValue(stored);
  await expect.element(page.getByRole('slider')).toHaveValue(String(stored));
});

test.each([
  ['4,5', 4.5],
  ['1,200', 100], // The most there is.
])('%s is typed with its comma, and is %d', async (typed, kept) => {
  const field = show(numbers.examples.single);
  await userEvent.clear(page.getByRole('spinbutton'));
  // Read as a decimal comma, "1,200" would be stored as 1.2; that 100 is kept shows it counted as
  // a number above the maximum.
  await userEvent.type(page.getByRole('spinbutton'), `${typed}{Tab}`);
  expect(field.record!.get('noise')).toBe(kept);
});

test('the ends of a range follow keys and typing, and never cross', async () => {
  const field = show(numbers.examples.range);
  await handle('Max').click();
  await userEvent.keyboard('{ArrowRight}');
  expect(field.record!.get('age')).toEqual({ min: 18, max: 26 });
  // 29 lies above the other end, which the key has just moved to 26, so the minimum stops at 26.
  await page.getByRole('spinbutton', { name: 'Min' }).fill('29');
  await userEvent.tab();
  expect(field.record!.get('age')).toEqual({ min: 26, max: 26 });
  await expect.element(handle('Min')).toHaveAttribute('aria-valuetext', '26');
});

test('with changeAfterDrag a drag is written once, when it ends', async () => {
  const field = show(() => new Slider({ ...answer({ min: 20, max: 80 }), range: true, changeAfterDrag: true }));
  const heard = vi.fn();
  field.on('trigger:onInputChanged', heard);
  // The Max box is only a place to drop on. The five steps make moves on the way, and a write
  // during one of them would show up as a further call.
  await userEvent.dragAndDrop(handle('Max'), page.getByRole('spinbutton', { name: 'Max' }), { steps: 5 });
  expect(heard.mock.calls).toEqual([[field.record, 20, 100]]);
});

test('a read-only range takes no keys', async () => {
  const field = show(numbers.examples['read-only']);
  // An unchanged value proves something only once the handles are there to take keys.
  await expect.element(handle('Min')).toBeVisible();
  await userEvent.keyboard('{Tab}{ArrowUp}{Tab}{ArrowUp}{Tab}{ArrowUp}');
  expect(field.record!.get('age')).toEqual({ min: 18, max: 25 });
});

test('a swipe that begins on a slider and scrolls the page leaves its value', async () => {
  followEntries();
  const field = show(numbers.examples.single);
  const slider = page.getByRole('slider').element() as HTMLInputElement;
  const before = field.record!.get('noise');
  slider.dispatchEvent(new PointerEvent('pointerdown'));
  slider.dispatchEvent(new PointerEvent('pointercancel'));
  expect(isTouched(field.el)).toBe(false); // Or whoever only scrolls on an iPhone is asked whether to discard it.
  slider.dispatchEvent(new PointerEvent('pointerdown'));
  slider.value = '83'; // Where the finger came down.
  // Setting the value from a script fires no input event, so it is sent by hand.
  slider.dispatchEvent(new Event('input', { bubbles: true }));
  expect(field.record!.get('noise')).toBe(83);
  // A browser sends pointercancel when it takes a touch over for scrolling, so the 83 already
  // stored has to be undone in record and slider alike.
  slider.dispatchEvent(new PointerEvent('pointercancel'));
  expect(field.record!.get('noise')).toBe(before);
  expect(slider.value).toBe(String(before));
});
