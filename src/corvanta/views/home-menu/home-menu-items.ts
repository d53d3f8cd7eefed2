/*
 * Draws the home screen's menu: rows for places, a collapsible group of personal entries, one
 * group for each category of quick links, and closing rows that end with Logout. Drawing reads the
 * options and the property's flags afresh, so a "sync" of the property brings new links and rows.
 * Which groups are open is held outside the view, by user object, so a later view finds what an
 * earlier one left. Entries run their action through busy(), whereas a group's heading changes the
 * shared set and renders at once.
 */
import up from '@tabler/icons/outline/chevron-up.svg?raw';
import external from '@tabler/icons/outline/external-link.svg?raw';
import heart from '@tabler/icons/outline/heart-handshake.svg?raw';
import logout from '@tabler/icons/outline/logout.svg?raw';
import community from '@tabler/icons/outline/users-group.svg?raw';
import { html, nothing } from 'lit-html';
import type { RecordOf } from '../../../lib/data';
import { isOn } from '../../../lib/entity';
import { session } from '../../../lib/session';
import { busy, icon, View } from '../../../lib/views';
import { ProjectIcons } from '../icons';
import { signOf } from './signs';
import './home-menu-items.css';

export interface HomeMenuEntry {
  category?: string | null;
  /** What it is called. */
  left: string;
  /** Imported as text. Without one it follows from the name. */
  icon?: string;
  action?(): unknown;
}

interface Options {
  sidemenuItems: readonly HomeMenuEntry[];
  /** Shown first, each in a row of its own. */
  places?: readonly HomeMenuEntry[];
  /** Asked again whenever the property has been fetched. */
  quickLinks(): readonly HomeMenuEntry[];
  property: RecordOf<'Corvanta.Property'>;
  /** What the last entries do. "Staff portal" is there only with its action. */
  actions: { community(): unknown; welfareApp(): unknown; staffPortal?(): unknown; logout(): unknown };
}

const personalDetails = 'Personal details';
const quickLinks = 'Quick Links';

/** The grouped menu of the home screen. */
export class HomeMenuItems extends View<Options> {
  static override tag = 'nav';
  static override className = 'home-menu';

  /**
   * Looked up once, at construction: this view keeps the same set even if `session.user` is
   * replaced while it is shown.
   */
  private readonly opened = openedByPerson();

  override onShow() {
    this.listenTo(this.options.property, 'sync', this.redraw);
  }

  override template() {
    const { sidemenuItems, places, property, actions } = this.options;
    const links = this.options.quickLinks();
    // An empty string counts as no category, like null and undefined. Links with the categories
    // null, "Travel", null thus form two groups, Quick Links and then Travel, because the Set
    // below keeps the order of first appearance.
    const categoryOf = (entry: HomeMenuEntry) => entry.category || quickLinks;
    return html`
      ${places ? html`<div class="card rows">${places.map(place => row(place.left, place.icon ?? '', 'place', () => place.action?.()))}</div>` : nothing}
      ${this.group(
        'own',
        personalDetails,
        sidemenuItems.filter(entry => entry.category === personalDetails),
      )}
      ${[...new Set(links.map(categoryOf))].map(name =>
        this.group(
          `links ${name}`,
          name,
          links.filter(entry => categoryOf(entry) === name),
        ),
      )}
      <div class="card rows">
        ${isOn(property.get('show_community_button')) ? row('My Community', community, 'external-link', actions.community) : nothing}
        ${isOn(property.get('location_tracking')) ? row('Welfare App', heart, 'external-link', actions.welfareApp) : nothing}
        ${actions.staffPortal ? row('Staff portal', ProjectIcons.dashboard, 'external-link', actions.staffPortal) : nothing}
        ${row('Logout', logout, 'logout', actions.logout)}
      </div>`;
  }

  /**
   * The key, not the name, carries the open state: a link category that is also called "Personal
   * details" gets the key "links Personal details" and so opens apart from "own". While closed,
   * the heading lists the names of its entries; the buttons themselves stay in the DOM, hidden.
   */
  private group(key: string, name: string, entries: readonly HomeMenuEntry[]) {
    const isOpen = this.opened.has(key);
    return html`
      <section class="card home-menu-detail">
        <button type="button" class="home-menu-category-collapsible" aria-expanded=${isOpen} @click=${() => this.toggle(key)}>
          ${icon(signOf(name))}
          <span>${name}<small aria-hidden="true" ?hidden=${isOpen}>${entries.map(entry => entry.left).join(', ')}</small></span>
          ${icon(isOpen ? up : ProjectIcons.iconArrowDown)}
        </button>
        <div class="shortcuts home-menu-sub-link" ?hidden=${!isOpen}>${entries.map(shortcut)}</div>
      </section>`;
  }

  private toggle(key: string) {
    // `delete` tells whether the key was there, so an open group closes and a closed one is added.
    // The set changes in place, which is why render() has to follow.
    if (!this.opened.delete(key)) this.opened.add(key);
    this.render();
  }
}

/** The groups that somebody has opened. They find them open when they come back. */
const opened = new WeakMap<object, Set<string>>();

function openedByPerson() {
  const { user } = session;
  // A user object met for the first time gets an empty set, so its groups start closed. The key is
  // the object itself: another object for the same person starts afresh, and the weak map does not
  // keep an old one alive.
  if (!opened.has(user)) opened.set(user, new Set());
  return opened.get(user)!;
}

/**
 * The name chooses the picture only where `icon` is undefined; an empty string is passed on as it
 * is.
 */
const shortcut = ({ left, icon: picture = signOf(left), action }: HomeMenuEntry) => html`
  <button type="button" class="shortcut homeMenuItem" @click=${(event: Event) => busy(event, () => action?.())}>${icon(picture)}${left}</button>`;

const row = (name: string, picture: string, kind: 'place' | 'external-link' | 'logout', action: () => unknown) => html`
  <button type="button" class="homeMenuItem ${kind}" @click=${(event: Event) => busy(event, action)}>
    ${icon(picture)}<span>${name}</span>${kind === 'external-link' ? icon(external) : nothing}
  </button>`;
