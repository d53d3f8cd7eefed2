import { html, nothing } from 'lit-html';
import { vent } from '../../../lib/data';
import { addressHistory } from '../../../lib/shell';
import { View, type AnyView } from '../../../lib/views';
import { raising, whereabouts } from './menus';

export interface MenuEntry {
  name: string;
  /** The entry is the menu's heading. */
  isSubTitle?: boolean;
  /** A line stands before the entry. */
  beginsGroup?: boolean;
  /** The first segment of its path. Without one of its own or of the menu, the entry is a command. */
  baseRoute?: string;
  subRoutes?: readonly string[];
}

export interface MenuHost extends AnyView {
  redirect(route: string): void;
  actions?(entry: MenuEntry): void;
}

/** For a host's template: a menu, placed under the key `region`. Its items are asked for again whenever the address changes, and once the person's places are known. */
export function insertMenu(host: MenuHost, items: () => readonly MenuEntry[], region: unknown, baseRoute?: string) {
  return host.place(region, () =>
    new NavigationMenuView({ items, baseRoute })
      .on('trigger:redirect', (route: string) => host.redirect(route))
      .on('trigger:navmenu', (entry: MenuEntry) => host.actions?.(entry)),
  );
}

/** Raises "trigger:redirect" with a link's route, and "trigger:navmenu" with a command's entry. */
class NavigationMenuView extends View<{ items(): readonly MenuEntry[]; baseRoute?: string }> {
  static override tag = 'nav';

  override onShow() {
    this.listenTo(addressHistory, 'change', this.redraw);
    this.listenTo(vent, 'trigger:corvanta:ready', this.redraw);
    this.afterRender();
  }

  override template() {
    const entries = this.options.items();
    this.el.ariaLabel = entries.find(entry => entry.isSubTitle)?.name ?? null;
    return entries.map(entry => html`${entry.beginsGroup ? html`<hr aria-hidden="true">` : nothing}${this.entry(entry)}`);
  }

  /** On a phone the menu may be longer than the screen. */
  override afterRender() {
    this.el.querySelector('[aria-current]')?.scrollIntoView({ block: 'nearest', inline: 'nearest' });
  }

  private entry(entry: MenuEntry) {
    const { name, isSubTitle, baseRoute = this.options.baseRoute, subRoutes = [] } = entry;
    if (isSubTitle) return html`<h2>${name}</h2>`;
    if (!baseRoute)
      return html`<button type="button" class="button quiet" @click=${() => this.trigger('trigger:navmenu', entry)}>${name}</button>`;
    const route = [baseRoute, ...subRoutes].join('/');
    return html`
      <a href="/${route}" aria-current=${baseRoute === whereabouts().section ? 'page' : nothing}
        @click=${raising(this, 'trigger:redirect', route)}>${name}</a>`;
  }
}
