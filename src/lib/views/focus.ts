/** An element that is moved loses the focus. This gives it back, unless something else has taken it. */
export function keepingFocus(within: HTMLElement, move: () => void) {
  const focused = document.activeElement;
  move();
  if (isFocusLost() && focused instanceof HTMLElement && within.contains(focused)) focused.focus({ preventScroll: true });
}

/** Lets the keyboard and screen readers begin at a screen's heading, or at the screen itself where it has none. Returns that element. */
export function focusHeading(screen: HTMLElement) {
  const start = screen.querySelector('h1') ?? screen;
  start.tabIndex = -1;
  start.toggleAttribute('data-screen-start', true);
  start.focus({ preventScroll: true });
  return start;
}

export const isFocusLost = () => document.activeElement === document.body;
