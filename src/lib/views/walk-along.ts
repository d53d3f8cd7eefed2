/** Lets the arrow keys lead along a line of buttons that Tab stops at only once. The line of a menu goes down. */
export function walkAlong(event: KeyboardEvent) {
  const line = event.currentTarget as Element;
  const buttons = [...line.querySelectorAll<HTMLElement>('button:enabled')];
  const from = buttons.indexOf(event.target as HTMLElement);
  const [back, on] = line.role === 'menu' ? ['ArrowUp', 'ArrowDown'] : ['ArrowLeft', 'ArrowRight'];
  const to = { [back]: from - 1, [on]: from + 1, Home: 0, End: -1 }[event.key];
  if (to === undefined || event.altKey || event.metaKey) return; // With Alt, or a Mac's Command, an arrow is the browser's Back or Forward.
  event.preventDefault();
  buttons.at(to % buttons.length)?.focus();
}
