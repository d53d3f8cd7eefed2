/*
 * Draws the title bar and keeps it in step with the app. Events from vent and the address history
 * either change a private field or just ask for a redraw, and template reads the fields, the
 * config and the online state afresh each time. Presses go the other way, out as events or to the
 * onClick of an added button.
 */
import backIcon from '@tabler/icons/outline/arrow-left.svg?raw';
import downloadIcon from '@tabler/icons/outline/cloud-download.svg?raw';
import uploadIcon from '@tabler/icons/outline/cloud-upload.svg?raw';
import customIcon from '@tabler/icons/outline/dots.svg?raw';
import menuIcon from '@tabler/icons/outline/menu-2.svg?raw';
import syncIcon from '@tabler/icons/outline/refresh.svg?raw';
import offlineIcon from '@tabler/icons/outline/wifi-off.svg?raw';
import { html, nothing } from 'lit-html';
import { config } from '../../config';
import { vent } from '../../data';
import { icon, View } from '../../views';
import { addressHistory } from '../history';
import { isOnline } from '../online';
import { pictureOf } from './app-menu';

export interface TitleButton {
  className?: string;
  icon?: string;
  text?: string;
  onClick?(event: Event): void;
}

const syncLooks = {
  idle: { className: '', picture: syncIcon },
  offline: { className: 'sync-offline', picture: offlineIcon },
  push: { className: 'sync-upload', picture: uploadIcon },
  pull: { className: 'sync-download', picture: downloadIcon },
};

/** The standard content of the title bar. Its buttons only raise events; "menu" is its own. */
export class TitleBar extends View {
  static override className = 'app';
  private title = config.title;
  /**
   * Kept in the order of adding, which is also the order on each side of the bar.
   */
  private added: [side: string, button: TitleButton][] = [];
  private hasStandardButtons = true;
  private hasMenuButton = true;
  private syncing: keyof typeof syncLooks = 'idle';
  private unsent: 'none' | 'waiting' | 'refused' = 'none';
  private syncTimer?: ReturnType<typeof setTimeout>;

  constructor() {
    super({});
    this.el.id = 'veskaMobileTitle';
    Object.assign(this.el.dataset, { menuSide: config.menuSide, menuPushesContent: config.menuPushesContent });
    this.listenTo(addressHistory, 'change', this.redraw);
    this.listenTo(vent, 'trigger:app:onlineChanged', this.redraw);
    this.listenTo(vent, 'trigger:app:title', (title: string) => this.change(() => (this.title = title)));
    this.listenTo(vent, 'trigger:app:sync:unsent', this.noteUnsent);
    for (const way of ['push', 'pull'] as const) {
      // Progress of 3 out of 5 shows the way it goes, 5 out of 5 is idle again, and so is 0 out of
      // 0. Both ways share one field, so the latest report decides the picture.
      this.listenTo(vent, `trigger:app:sync:${way}:progress`, (done, total) =>
        this.change(() => (this.syncing = done < total ? way : 'idle')),
      );
    }
  }

  override template() {
    const standard = (part: unknown) => (this.hasStandardButtons ? part : nothing);
    const { menuSide, isSync, logoImage } = config;
    // The sync button shows the offline state itself, so the separate sign is drawn only where
    // that button is missing, for example after removeButtons.
    const showsSync = isSync && this.hasStandardButtons;
    return html`
      <span class="nav-item">
        ${standard([this.backButton(), menuSide === 'left' ? this.menuButton() : nothing])}
        ${isOnline() || showsSync ? nothing : html`<span class="offline" role="img" aria-label="Offline">${icon(offlineIcon)}</span>`}
        ${this.added.filter(([side]) => side === 'left').map(([, button]) => addedButton(button))}
      </span>
      <strong id="veskaTitle">
        ${logoImage ? html`<img class="title-logo" src=${logoImage} alt="">` : nothing}<span>${this.title}</span>
      </strong>
      <span class="nav-item right">
        ${showsSync ? this.syncButton() : nothing}
        ${standard(menuSide === 'right' ? this.menuButton() : menuSide === 'custom' ? this.customButton() : nothing)}
        ${this.added.filter(([side]) => side !== 'left').map(([, button]) => addedButton(button))}
      </span>`;
  }

  override afterRender() {
    this.el.classList.toggle('offline', !isOnline());
  }
  override onDestroy() {
    // A sync asked for less than half a second ago is dropped along with the bar.
    clearTimeout(this.syncTimer);
  }

  addButton(side: 'left' | 'right', button: TitleButton) {
    this.change(() => this.added.push([side, button]));
  }
  removeButtons() {
    this.startOver(false);
  }
  resetButtons() {
    this.startOver(true);
  }
  showMenuButton(isShown: boolean) {
    this.change(() => (this.hasMenuButton = isShown));
  }

  private startOver(hasStandardButtons: boolean) {
    // Removing and resetting both drop the added buttons, so a screen has to add its own
    // afterwards. What showMenuButton has set is kept.
    this.added = [];
    this.change(() => (this.hasStandardButtons = hasStandardButtons));
  }

  /**
   * The step runs first because the redraw reads the fields it sets. Its result is ignored, so a
   * step may be a bare assignment or push.
   */
  private change(step: () => unknown) {
    step();
    this.redraw();
  }

  private noteUnsent(unsent: number, refused: number) {
    // A refusal outranks waiting: 3 unsent with 1 refused gives "refused", 3 with 0 gives
    // "waiting", 0 with 0 gives "none".
    this.change(() => (this.unsent = refused ? 'refused' : unsent ? 'waiting' : 'none'));
  }

  private backButton() {
    const press = () => vent.trigger('trigger:app:back', 'soft-back');
    return roundButton('Back', backIcon, 'veska-mobile-back-button', press, !addressHistory.canGoBack);
  }

  private menuButton() {
    return roundButton('Menu', menuIcon, 'veska-mobile-menu', () => this.trigger('menu'), !this.hasMenuButton);
  }

  private customButton() {
    return roundButton('More', customIcon, 'veska-custom-button', () => vent.trigger('trigger:menu:gotoRoute', config.customButtonRoute));
  }

  private syncButton() {
    // Being offline hides the progress but does not reset it, so the last state shows again once
    // the app is online.
    const { className, picture } = syncLooks[isOnline() ? this.syncing : 'offline'];
    const notes = [!isOnline() && 'offline', this.unsent !== 'none' && 'changes not sent'].filter(Boolean);
    // Offline with unsent changes it reads "Sync (offline, changes not sent)". Waiting and refused
    // share the same words and differ only in the class.
    const label = notes.length ? `Sync (${notes.join(', ')})` : 'Sync';
    return roundButton(label, picture, `veska-mobile-sync-button ${className} unsent-${this.unsent}`, () => this.askForSync());
  }

  /** Impatient taps are one request. */
  private askForSync() {
    // Each tap starts the half second again: taps at 0, 300 and 600 ms raise one event at 1100 ms.
    clearTimeout(this.syncTimer);
    this.syncTimer = setTimeout(() => vent.trigger('trigger:app:sync'), 500);
  }
}

const roundButton = (label: string, picture: string, className: string, press: () => void, isHidden = false) => html`
  <button type="button" class="round ${className}" aria-label=${label} ?hidden=${isHidden} @click=${press}>${icon(picture)}</button>`;

const addedButton = ({ className = '', icon: picture, text, onClick }: TitleButton) => html`
  <button type="button" class="${text ? 'button quiet' : 'round'} ${className}" @click=${onClick}>
    ${pictureOf(picture)}${text ? html`<span>${text}</span>` : nothing}
  </button>`;
