import { html, nothing } from 'lit-html';
import { action, vent } from '../../../lib/data';
import { isOn } from '../../../lib/entity';
import { mobileApp, tileTypeOf } from '../../../lib/shell';
import { alert, failureText, icon, isSafeAddress, View } from '../../../lib/views';
import { device } from '../../../platform/device';
import { shared } from '../../state';
import { ProjectIcons } from '../icons';

export interface TabEntry {
  title: string;
  icon: string;
  /** The tile that it opens. */
  slug?: string;
  action(): unknown;
  superscriptNumber?(): number;
}

const open = (slug: string) => vent.trigger('trigger:menu:gotoRoute', slug);
const tileTab = (title: string, icon: string, slug: string): TabEntry => ({ title, icon, slug, action: () => open(slug) });

export const displayHome = () => open('corvanta_home_tile');
export const displayEventsStream = () => open('corvanta_student_stream_tile');
export const displayNotificationsStream = () => open('corvanta_notifications_stream_tile');

const getLink = action<void, { link?: string }>({ method: 'GET', path: '/custom/corvanta/corvantastudent/getLink/' });

/** Opens the resident's portal of the outside housing system. */
export async function displayServices() {
  try {
    const { link } = await getLink();
    await (isSafeAddress(link) ? device.openWindow(link) : alert('Your property has no portal at the moment.'));
  } catch (problem) {
    await alert(failureText(problem));
  }
}

export function tabEntries(): TabEntry[] {
  const hasPortal = isOn(shared.currentProperty.get('show_starrez_section'));
  return [
    tileTab('Explore', ProjectIcons.iconGlobe, 'corvanta_home_tile'),
    ...hasPortal ? [{ title: 'Portal', icon: ProjectIcons.iconHome, action: displayServices }] : [],
    tileTab('Events', ProjectIcons.iconEvents, 'corvanta_student_stream_tile'),
    {
      ...tileTab('Notices', ProjectIcons.iconMessages, 'corvanta_notifications_stream_tile'),
      superscriptNumber: () => shared.noticeNotifications.length,
    },
  ];
}

/** The tab bar. It raises "click:studentstreamaction" with the entry that was tapped. */
export class StreamActionCollectionView extends View<{ entries: readonly TabEntry[] }> {
  static override tag = 'ul';

  override onShow() { this.listenTo(shared.noticeNotifications, 'update', this.redraw); }

  override template() { return this.options.entries.map(entry => this.tab(entry)); }

  private tab(entry: TabEntry) {
    const { title, slug, superscriptNumber } = entry;
    const count = superscriptNumber?.();
    const isOpen = !!slug && slug === mobileApp?.layout.pages.current?.slug;
    return html`
      <li>
        <a href="#${slug}" aria-current=${isOpen ? 'page' : nothing}
          @pointerdown=${() => preload(slug)} @click=${(event: Event) => this.pick(event, entry)}>
          ${icon(entry.icon)}<span>${title}</span>${count ? html`<sup>${count}</sup>` : nothing}
        </a>
      </li>`;
  }

  private pick(event: Event, entry: TabEntry) {
    event.preventDefault();
    this.trigger('click:studentstreamaction', entry);
  }
}

/** The code is on its way before the finger is up. If it fails, the tile says so when it is opened. */
const preload = (slug = '') => Promise.allSettled([tileTypeOf(slug)?.load()]);
