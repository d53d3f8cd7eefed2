/** An element that is moved loses the focus. This gives it back, unless something else has taken it. */
export function keepingFocus(within: HTMLElement, move: () => void) {
  const focused = document.activeElement;
  move();
  if (isFocusLost() && focused instanceof HTMLElement && within.contains(focused)) focused.focus({ preventScroll: true });
}

/**
 * Draws a table. A row that goes takes the focus along: it is handed to the same control of the row that is now in that place,
 * so that somebody can work through the table by keyboard.
 */
export function handingFocusOn(table: HTMLElement, draw: () => void) {
  const focused = document.activeElement!;
  const row = table.contains(focused) ? focused.closest('[data-id], [data-model-id]') : null;
  const rows = row?.parentElement;
  const position = rows && [...rows.children].indexOf(row!);
  keepingFocus(table, draw);
  if (!rows || row!.isConnected || !isFocusLost()) return;
  const next = rows.children[position!] ?? rows.lastElementChild;
  if (next) controlLike(focused, next)?.focus({ preventScroll: true });
  else focusHeading(table.closest<HTMLElement>('.veska-tile') ?? table);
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
