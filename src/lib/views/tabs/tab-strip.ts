import { html, nothing } from 'lit-html';
import { walkAlong } from '../walk-along';

interface Strip<Tab> {
  tabs: readonly Tab[];
  active: Tab | undefined;
  label(tab: Tab): unknown;
  choose(tab: Tab, label: HTMLElement): void;
  /** What stands at the far end of the line. */
  actions?: unknown;
  className?: string;
}

/** A line of tab labels. The arrow keys only move along it: showing a tab may cost a request, or need a question first. */
export function tabStrip<Tab>({ tabs, active, label, choose, actions, className = '' }: Strip<Tab>) {
  const press = (tab: Tab) => (event: Event) => tab !== active && choose(tab, event.currentTarget as HTMLElement);
  return html`
    <div class="veska-tabs veska-tabs-tabs ${className}">
      <div role="tablist" @keydown=${walkAlong}>${tabs.map(
        tab => html`
        <button type="button" role="tab" class="veska-tabs-tabs-tab ${tab === active ? 'active' : ''}" aria-selected=${tab === active}
          tabindex=${tab === (active ?? tabs[0]) ? 0 : -1} @click=${press(tab)}>${label(tab)}</button>`,
      )}
      </div>
      ${actions ? html`<span class="end">${actions}</span>` : nothing}
    </div>`;
}

/**
 * Scrolls the active tab into sight: on a phone the line may be longer than the screen. Asked before the frame is due, the browser
 * would lay out the new tab twice: alone, and with what opens beside it.
 */
export function revealActiveTab(within: HTMLElement) {
  requestAnimationFrame(() => {
    const line = within.querySelector('[role=tablist]');
    const label = line?.querySelector('.active')?.getBoundingClientRect();
    if (!line || !label) return;
    const room = line.getBoundingClientRect();
    line.scrollLeft += label.left + label.width / 2 - (room.left + room.width / 2);
  });
}
