/*
 * Drives the example menus with real keys and clicks, and checks the arithmetic of menuStart on
 * its own.
 */
import { expect, onTestFinished, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { menus } from '../../../gallery/examples/menus';
import { show } from '../../../gallery/testing';
import { menuStart } from './context-menu';
import { hideMessage, showMessage } from './messages';

const menu = page.getByRole('menu', { name: 'Mia Reed' });
/**
 * Exact, or a short label would also be found inside a longer one.
 */
const item = (name: string) => page.getByRole('menuitem', { name, exact: true });

test('a menu is opened, walked and left by keyboard also under a message, and its labels are asked anew', async () => {
  onTestFinished(hideMessage);
  show(menus.examples['at a click']);
  const button = page.getByRole('button', { name: 'More' });
  await userEvent.tab();
  showMessage('alert', 'The last answer was no.', 0);
  await userEvent.keyboard('{Enter}');
  await expect.element(item('Send a message')).toHaveFocus();
  await userEvent.keyboard('{ArrowUp}{ArrowUp}{Enter}');
  await expect.element(menu).not.toBeInTheDocument();
  await expect.element(button).toHaveFocus();
  // Each opening makes a new view, which calls label functions again.
  await userEvent.keyboard('{Enter}');
  await expect.element(item('Unmute')).toBeVisible();
  await userEvent.keyboard('{Escape}');
  await expect.element(button).toHaveFocus();
});

test('a right click opens it inside the window, and one beside it closes it', async () => {
  const { el } = show(menus.examples['at a right click']);
  // Brings the button near the right edge, so the menu has to open to the left of the pointer.
  el.style.textAlign = 'right';
  await page.getByRole('button', { name: 'Mia Reed' }).click({ button: 'right' });
  expect(menu.element().getBoundingClientRect().right).toBeLessThan(innerWidth - 20);
  // The dialog fills the window, so a press beside the list lands on it and cancels.
  await page.getByRole('dialog').click({ button: 'right', position: { x: 10, y: 500 } });
  await expect.element(menu).not.toBeInTheDocument();
});

// With the margin of 20, 829 + 150 ends at 999 and fits in 1000, but 830 reaches 1000 and turns to
// 830 - 150 = 680. In the last row 100 - 150 would be negative, so 0 is taken.
test.each([
  [829, 150, 1000, 829],
  [830, 150, 1000, 680],
  [100, 150, 200, 0],
])('at %i a menu of %i in %i starts at %i', (at, size, room, start) => {
  expect(menuStart(at, size, room)).toBe(start);
});
