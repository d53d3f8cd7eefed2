/** An element that is moved loses the focus. This gives it back, unless something else has taken it. */
export function keepingFocus(within: HTMLElement, move: () => void) {
  const focused = document.activeElement;
  move();
  if (isFocusLost() && focused instanceof HTMLElement && within.contains(focused)) focused.focus({ preventScroll: true });
}

/**
 * Draws a table or a list. A row that goes takes the focus along: it is handed to the same control of the row that is now in that
 * place, so that somebody can work through the rows by keyboard.
 */
export function handingFocusOn(table: HTMLElement, draw: () => void) {
  const focused = document.activeElement!;
  const row = table.contains(focused) ? focused.closest('[data-id], [data-model-id]') : null;
  const rows = row?.parentElement;
  const position = rows && [...rows.children].indexOf(row!);
  keepingFocus(table, draw);
  if (!rows?.isConnected || row!.isConnected || !isFocusLost()) return; // Whoever takes the whole list away sees to the focus.
  const next = rows.children[position!] ?? rows.lastElementChild;
  const control = controlLike(focused, next ?? rows.parentElement!); // A list without rows may stand in a row of another.
  if (control) control.focus({ preventScroll: true });
  else if (!next) focusHeading(table.closest<HTMLElement>('.veska-tile') ?? table);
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

/**
 * Changes what stands in an element. Should that take away what had the focus, the element or its heading holds the place, so that the
 * keyboard and screen readers go on there.
 */
export function holdingPlace(within: HTMLElement, change: () => void) {
  const focused = document.activeElement;
  const isInside = focused !== within && within.contains(focused);
  change();
  if (!isInside) return;
  // A disabled button loses the focus a moment later, and its neighbours are what comes next.
  if (focused === document.activeElement && focused!.matches('button:disabled')) holdPlace(focused!.parentElement!);
  else if (!focused!.isConnected && isFocusLost()) holdPlace(within.querySelector('h1') ?? within);
}

/** Focuses an element for want of a better one. That still counts as lost: whoever knows the better one hands the focus on. */
export function holdPlace(element: HTMLElement) {
  const lent = Object.entries({
    'data-holds-place': '',
    tabindex: '-1',
    // Without a role, all that stands in it would be its name, and be read out from the first word to the last.
    ...(element.matches('div, section') && { role: 'group', 'aria-label': headingOf(element) }),
  }).filter(([name]) => !element.hasAttribute(name));
  for (const [name, value] of lent) element.setAttribute(name, value);
  element.focus({ preventScroll: true });
  element.addEventListener('blur', () => lent.forEach(([name]) => element.removeAttribute(name)), { once: true });
}

/** The first heading in an element, else the last one above it. */
function headingOf(element: Element) {
  const headings = [...document.querySelectorAll('h1, h2, h3, legend')];
  const isAbove = (heading: Element) => heading.compareDocumentPosition(element) & Node.DOCUMENT_POSITION_FOLLOWING;
  return (headings.find(heading => element.contains(heading)) ?? headings.findLast(isAbove))?.textContent?.trim() ?? '';
}

/** What stands in front of the page until somebody presses beside it. */
export const openMenus = () => document.querySelectorAll<HTMLElement>(':popover-open:not([popover=manual])');

/** A menu in front of the page closes when the keyboard goes on behind it, where nobody could see the focus. */
export function closeMenusLeftBehind() {
  document.addEventListener('focusin', ({ target }) => {
    for (const menu of openMenus())
      if (!menu.contains(target as Node) && (target as HTMLButtonElement).popoverTargetElement !== menu) menu.hidePopover();
  });
}

export const isFocusLost = () => document.activeElement === document.body || !!document.activeElement?.hasAttribute('data-holds-place');
