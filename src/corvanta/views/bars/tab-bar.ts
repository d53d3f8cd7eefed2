/*
 * Builds the entries of the tab bar and draws them as links with an optional count. `tabEntries`
 * reads the portal setting at the call, so a list that has been built does not follow a later
 * change. The view only reports a tap: running the entry's action is up to the listener, as in
 * `adornMenus`.
 */
import { html, nothing } from 'lit-html';
import { action } from '../../../lib/data';
import { isOn } from '../../../lib/entity';
import { gotoPage, mobileApp, preloadTile } from '../../../lib/shell';
import { alert, failureText, icon, View } from '../../../lib/views';
import { openLink } from '../../links';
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

const slugs = { home: 'corvanta_home_tile', events: 'corvanta_student_stream_tile', notices: 'corvanta_notifications_stream_tile' };

export const displayHome = () => gotoPage(slugs.home);

const getLink = action<void, { link?: string }>({ method: 'GET', path: '/custom/corvanta/corvantastudent/getLink/' });

/** Opens the resident's portal of the outside housing system. */
async function displayServices() {
  // A failed request and a link that cannot be opened both end in an alert, so neither rejects the
  // promise that the tab's action returns.
  try {
    const { link } = await getLink();
    await openLink(link, { refusal: 'Your property has no portal at the moment.' });
  } catch (problem) {
    await alert(failureText(problem));
  }
}

export function tabEntries(): TabEntry[] {
  const hasPortal = isOn(shared.currentProperty.get('show_starrez_section'));
  return [
    { title: 'Explore', icon: ProjectIcons.iconGlobe, slug: slugs.home, action: displayHome },
    ...(hasPortal ? [{ title: 'Portal', icon: ProjectIcons.iconHome, action: displayServices }] : []),
    { title: 'Events', icon: ProjectIcons.iconEvents, slug: slugs.events, action: () => gotoPage(slugs.events) },
    {
      title: 'Notices',
      icon: ProjectIcons.iconMessages,
      slug: slugs.notices,
      action: () => gotoPage(slugs.notices),
      // A function, since the entries outlive a single draw: the length is read anew each time the
      // bar is drawn. A count of 0 draws no badge.
      superscriptNumber: () => shared.noticeNotifications.length,
    },
  ];
}

/** The tab bar. It raises "click:studentstreamaction" with the entry that was tapped. */
export class StreamActionCollectionView extends View<{ entries: readonly TabEntry[] }> {
  static override tag = 'ul';

  override onShow() {
    this.listenTo(shared.noticeNotifications, 'update', this.redraw);
  }

  override template() {
    return this.options.entries.map(entry => this.tab(entry));
  }

  /** Screens without an entry of their own, such as the profile, open from the first. */
  private get open() {
    const { entries } = this.options;
    // The first test skips entries without a slug. Without it, Portal would match whenever no page
    // is current, because undefined equals undefined.
    return entries.find(({ slug }) => slug && slug === mobileApp?.layout.pages.current?.slug) ?? entries[0];
  }

  private tab(entry: TabEntry) {
    const { title, slug, superscriptNumber } = entry;
    const count = superscriptNumber?.();
    return html`
      <li>
        <a href="#${slug ?? ''}" aria-current=${entry === this.open ? 'page' : nothing}
          @pointerdown=${() => slug && preloadTile(slug)} @click=${(event: Event) => this.pick(event, entry)}>
          ${icon(entry.icon)}<span>${title}</span>${count ? html`<sup>${count}</sup>` : nothing}
        </a>
      </li>`;
  }

  private pick(event: Event, entry: TabEntry) {
    // The link's own jump to "#slug" is stopped, so that the listener alone decides where the tap
    // leads.
    event.preventDefault();
    this.trigger('click:studentstreamaction', entry);
  }
}
