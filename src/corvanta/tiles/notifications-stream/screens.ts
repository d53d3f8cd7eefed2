/*
 * Lists the notices held in the shared state and lets the reader dismiss them one by one. The view
 * keeps no copy: reading again and dismissing both work on `shared.notifications`, whose `update`
 * event draws the page anew. Ages are worked out while drawing, so they need a redraw even when no
 * entry has changed.
 */
import { html } from 'lit-html';
import { repeat } from 'lit-html/directives/repeat.js';
import { formatAge } from '../../../lib/ages';
import { SNS } from '../../../lib/session/push';
import { gotoPage, screens } from '../../../lib/shell';
import { emptyState, icon, onWake, View } from '../../../lib/views';
import { device } from '../../../platform/device';
import { readNoticesAgain } from '../../pushes/notices';
import { allPromise, shared, type NotificationEntry } from '../../state';
import { adornMenus, ProjectIcons } from '../../views';
import { signOfType } from '../../posts/card';
import './notices.css';

/** The posts and events that were pushed to the phone since the app was started. */
class CorvantaNotificationsStreamTileLogsView extends View {
  static override className = 'notices';

  private readonly notifications = shared.notifications;

  override onShow() {
    adornMenus(this, { title: 'Notices' }).renderAdornMenus();
    this.listenTo(this.notifications, 'update', this.render);
    // The view's signal ties this listener to the view, as `device` outlives the screen.
    device.on('resume', () => this.redraw(), this.signal); // They have grown older.
    onWake(this, readNoticesAgain);
    // `onWake` covers later returns to the screen; this call covers the first showing, which does
    // not wait for it.
    void readNoticesAgain();
  }

  override template() {
    const { entries } = this.notifications;
    // Entries are keyed by identity, so when one is removed the others keep their elements instead
    // of being filled with a neighbour's text.
    return html`
      <h1 class="in-title-bar">Notices</h1>
      ${
        entries.length
          ? repeat(
              entries,
              entry => entry,
              entry => this.notice(entry),
            )
          : noNotifications()
      }`;
  }

  private notice(entry: NotificationEntry) {
    const { subType, title, content, timestamp } = entry;
    return html`
      <article class="card notice" data-type=${subType}>
        <span>${icon(signOfType(subType) ?? ProjectIcons.iconEvents)}</span>
        <div>
          <small>${subType}</small>
          <h2>${title}</h2>
          <p>${content}</p>
          <time datetime=${timestamp.toISOString()}>${formatAge(timestamp)}</time>
        </div>
        <button type="button" class="round" aria-label="Dismiss ${title}" @click=${() => this.dismiss(entry)}>
          ${icon(ProjectIcons.iconCloseCircle)}
        </button>
      </article>`;
  }

  /** The keyboard goes on with the notice that takes its place. */
  private dismiss(entry: NotificationEntry) {
    // The position must be read before the removal. With one button to a notice, dismissing the
    // second of three puts the focus on the former third, now at the same index. After the last in
    // the row it falls back to the one before, and after the only one to the "Market place"
    // button.
    const position = this.notifications.entries.indexOf(entry);
    this.notifications.remove(entry);
    const buttons = [...this.el.querySelectorAll('button')];
    (buttons[position] ?? buttons.at(-1))?.focus({ preventScroll: true });
  }
}

/**
 * A function, so that the setting is read each time the empty list is drawn.
 */
const noNotifications = () =>
  emptyState({
    // Whoever turned them off in the holidays would believe that nothing has happened.
    text: SNS.isWanted() ? 'No notifications' : 'No notifications\nThey are turned off on this phone.',
    picture: ProjectIcons.iconMessages,
    actions: html`<button type="button" class="button secondary" @click=${() => gotoPage('corvanta_market_place_tile')}>Market place</button>`,
  });

export default screens({ title: 'Notices', needs: { allPromise }, routes: { '': CorvantaNotificationsStreamTileLogsView } });
