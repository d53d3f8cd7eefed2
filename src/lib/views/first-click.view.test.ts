/*
 * These tests run in a real browser and check the rules of `keepPressesTogether`: a press counts
 * once, for what it began on. Mouse and keyboard strokes go through the browser itself, while
 * `tap` builds the touch events by hand.
 */
import { html } from 'lit-html';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { dialogIsRead, show } from '../../gallery/testing';
import { dialog } from './feedback/dialog';

// Leaving the field takes 3rem away above the label, so the box slips up from under the mouse. The
// label is 9rem tall, so the release still lands on it, and a click there would tick the box again
// and leave it empty.
test('a box that moves within its label, as a field above is left, is ticked once', async () => {
  const shrink = ({ target }: Event) => ((target as HTMLElement).style.marginBottom = '0');
  show(
    () => html`
      <input aria-label="Name" style="display: block; margin-bottom: 3rem" @blur=${shrink}>
      <label style="display: block; height: 9rem"><input type="checkbox"> Agreed</label>`,
  );
  await page.getByLabelText('Name').click();
  await page.getByLabelText('Agreed').click({ position: { x: 5, y: 5 } });
  await expect.element(page.getByLabelText('Agreed')).toBeChecked();
});

test.each([
  ['Enter that is held down', '{Enter>8/}', true],
  ['a quick second Enter', '{Enter}{Enter}', false],
  ['a quick second press of the space bar', '  ', false],
])('%s does not answer the question that it has just opened', async (_, strokes, isHeldForLong) => {
  let question: ReturnType<typeof dialog> | undefined;
  const ask = () => {
    question = dialog({ buttons: ['Cancel', 'Reset status'] });
    // With its arrival finished, the question takes presses at once, so only the `repeat` flag of
    // the held key can stop the strokes.
    if (isHeldForLong) for (const arrival of question.el.getAnimations()) arrival.finish();
  };
  show(() => html`<button @click=${ask}>Reset</button>`);
  page.getByRole('button', { name: 'Reset' }).element().focus();
  await userEvent.keyboard(strokes);
  await expect.element(page.getByRole('button', { name: 'Reset status' })).toHaveFocus();
  await dialogIsRead();
  await userEvent.keyboard('{Enter}');
  expect(await question!.answer).toBe(2);
});

/** On an iPhone, which counts each tap as a first one. */
function tap(element: Element, down = 5) {
  const { x, y } = element.getBoundingClientRect();
  const at = { bubbles: true, cancelable: true, clientX: x + 5, clientY: y + down, detail: 1 };
  // Looked up afresh, since an earlier tap may have replaced what stood here.
  const target = document.elementFromPoint(at.clientX, at.clientY)!;
  // Has to come before `mousedown`, which reads the double tap found here.
  target.dispatchEvent(new PointerEvent('pointerdown', { ...at, pointerType: 'touch' }));
  for (const name of ['mousedown', 'mouseup', 'click']) target.dispatchEvent(new MouseEvent(name, at));
}

test('on an iPhone the second half of a double tap presses nothing new', async () => {
  const pressed: string[] = [];
  const bar = show(() => html`<button @click=${open}>Edit</button>`);
  function open() {
    bar.el.innerHTML = '<button>Unpublish</button>';
    bar.el.firstElementChild!.addEventListener('click', () => pressed.push('Unpublish'));
  }
  tap(bar.el.firstElementChild!);
  tap(bar.el.firstElementChild!);
  expect(pressed).toEqual([]);
  // Longer than the 300 ms within which two taps are one.
  await new Promise(resolve => setTimeout(resolve, 350));
  tap(bar.el.firstElementChild!);
  expect(pressed).toEqual(['Unpublish']);
});

test('who quickly ticks one row after the other on an iPhone has ticked both', () => {
  const row = html`<label style="display: block; height: 44px"><input type="checkbox">Row</label>`;
  const { el } = show(() => html`${row}${row}`);
  const [first, second] = el.querySelectorAll('label');
  // The taps are 44 - 27 + 17 = 34 pixels apart, beyond the 22 of a double tap.
  tap(first!, 27);
  tap(second!, 17);
  expect(el.querySelectorAll(':checked')).toHaveLength(2);
});
