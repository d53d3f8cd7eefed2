import { html } from 'lit-html';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { show } from '../../gallery/testing';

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
