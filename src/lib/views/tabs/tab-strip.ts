import { html, nothing } from 'lit-html';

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
      <div role="tablist" @keydown=${moveFocus}>${tabs.map(
        tab => html`
        <button type="button" role="tab" class="veska-tabs-tabs-tab ${tab === active ? 'active' : ''}" aria-selected=${tab === active}
          tabindex=${tab === (active ?? tabs[0]) ? 0 : -1} @click=${press(tab)}>${label(tab)}</button>`,
      )}
      </div>
      ${actions ? html`<span class="end">${actions}</span>` : nothing}
    </div>`;
}

/** Scrolls the active tab into sight: on a phone the line may be longer than the screen. */
export function revealActiveTab(within: HTMLElement) {
  const line = within.querySelector('[role=tablist]');
  const label = line?.querySelector('.active')?.getBoundingClientRect();
  if (!line || !label) return;
  const room = line.getBoundingClientRect();
  line.scrollLeft += label.left + label.width / 2 - (room.left + room.width / 2);
}

function moveFocus(event: KeyboardEvent) {
  const labels = [...(event.currentTarget as HTMLElement).querySelectorAll<HTMLElement>('[role=tab]')];
  const from = labels.indexOf(event.target as HTMLElement);
  const to = { ArrowLeft: from - 1, ArrowRight: from + 1, Home: 0, End: -1 }[event.key];
  if (to === undefined || from < 0) return;
  event.preventDefault();
  labels.at(to % labels.length)?.focus();
}
