/** An element that is moved loses the focus. This gives it back, unless something else has taken it. */
export function keepingFocus(within: HTMLElement, move: () => void) {
  const focused = document.activeElement;
  move();
  const isLost = document.activeElement === document.body;
  if (isLost && focused instanceof HTMLElement && within.contains(focused)) focused.focus({ preventScroll: true });
}
