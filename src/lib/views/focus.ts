/**
 * An element that is moved loses the focus, and a row that goes takes it along. This gives it back, unless something else has taken it:
 * to the same control of the row that is now in that place, so that somebody can work through a list by keyboard.
 */
export function keepingFocus(within: HTMLElement, draw: () => void) {
  const focused = document.activeElement;
  if (!(focused instanceof HTMLElement) || !within.contains(focused)) return draw();
  const row = focused.closest<HTMLElement>('[data-id], [data-model-id]');
  const rows = row !== within && within.contains(row) ? row?.parentElement : undefined;
  const position = rows && [...rows.children].indexOf(row!);
  draw();
  if (!isFocusLost()) return;
  if (focused.isConnected) focused.focus({ preventScroll: true });
  else if (rows?.childElementCount)
    controlLike(focused, rows.children[position!] ?? rows.lastElementChild!)?.focus({ preventScroll: true });
  else if (rows) focusHeading(within.closest<HTMLElement>('.veska-tile') ?? within);
}

const controlLike = ({ className }: Element, row: Element) =>
  [...row.querySelectorAll<HTMLElement>('a, button, input')].find(control => control.className === className);

/** Lets the keyboard and screen readers begin at a screen's heading, or at the screen itself where it has none. Returns that element. */
export function focusHeading(screen: HTMLElement) {
  const start = screen.querySelector('h1') ?? screen;
  start.tabIndex = -1;
  start.toggleAttribute('data-screen-start', true);
  start.focus({ preventScroll: true });
  return start;
}

export const isFocusLost = () => document.activeElement === document.body;
