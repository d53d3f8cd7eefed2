import { html, nothing, render } from 'lit-html';
import { formatDate } from '../../dates';
import { holdPlace, isFocusLost } from '../../views';

let made = 0;

/**
 * Gives the package's calendar a table that a screen reader can walk. The package calls the whole of it a table, buttons included, and
 * puts the days of a month into no rows. Its elements cannot be moved, so rows of our own claim the cells with `aria-owns`.
 */
export function keepRows(el: HTMLElement, signal: AbortSignal) {
  const calendar = el.querySelector<HTMLElement>('.ec')!;
  const table = el.appendChild(Object.assign(document.createElement('div'), { className: 'only-heard' }));
  const title = calendar.querySelector<HTMLElement>('.ec-title');
  title?.setAttribute('aria-live', 'polite'); // Whoever presses "Next month" hears which one it is.
  let focused: Element | undefined;
  const follow = ({ target }: Event) => {
    focused = calendar.contains(target as Element) ? (target as Element) : undefined;
  };
  document.addEventListener('focusin', follow, { signal });
  const mend = () => {
    dropFalseRoles(calendar);
    markChosenView(calendar);
    tellDaysOfLinks(calendar);
    nameOpenDay(calendar);
    render(tableOf(calendar), table);
    if (focused?.isConnected === false && title && isFocusLost()) holdPlace(title); // The entry has been removed or drawn anew.
  };
  const observer = new MutationObserver(mend);
  observer.observe(calendar, { childList: true, subtree: true });
  signal.addEventListener('abort', () => observer.disconnect());
  mend();
}

function dropFalseRoles(calendar: HTMLElement) {
  calendar.removeAttribute('role');
  for (const part of calendar.querySelectorAll('[role=row], [role=rowgroup]')) part.removeAttribute('role');
  // These would be landmarks of the page, and are only parts of the drawing.
  for (const part of calendar.querySelectorAll('aside, nav')) part.role = 'none';
  const main = calendar.querySelector('.ec-main');
  if (main) main.role = main.querySelector('[role=listitem]') ? 'list' : null;
}

function markChosenView(calendar: HTMLElement) {
  const views = calendar.querySelectorAll('.ec-toolbar :is([class*=ec-dayGrid], [class*=ec-timeGrid], [class*=ec-list])');
  for (const button of views) button.ariaPressed = String(button.classList.contains('ec-active'));
}

/** By Tab, every "+3 more" sounds alike. */
function tellDaysOfLinks(calendar: HTMLElement) {
  for (const link of calendar.querySelectorAll('.ec-day-foot a'))
    link.ariaDescription = formatDate(link.closest('.ec-day')!.querySelector('time')!.dateTime, 'dddd D MMMM');
}

/** What "+3 more" opens. */
function nameOpenDay(calendar: HTMLElement) {
  const day = calendar.querySelector('.ec-popup');
  if (day) day.ariaLabel = day.querySelector('time')!.textContent;
}

function tableOf(calendar: HTMLElement) {
  const idsOf = (role: string) => [...calendar.querySelectorAll(`[role=${role}]`)].map(cell => (cell.id ||= `calendarCell${++made}`));
  const [heads, cells] = [idsOf('columnheader'), idsOf('cell')];
  if (!heads.length) return nothing;
  const weeks = Array.from({ length: cells.length / heads.length }, (_, row) => cells.slice(row * heads.length, (row + 1) * heads.length));
  return html`
    <div role="table" aria-label=${calendar.querySelector('.ec-title')?.textContent ?? 'Calendar'}>
      ${[heads, ...weeks].map(row => html`<div role="row" aria-owns=${row.join(' ')}></div>`)}
    </div>`;
}
