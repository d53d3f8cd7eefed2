import { html } from 'lit-html';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { dialogIsRead, show } from '../../gallery/testing';
import { dialog } from './feedback/dialog';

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
