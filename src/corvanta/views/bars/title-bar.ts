import offline from '@tabler/icons/outline/wifi-off.svg?raw';
import { html, nothing } from 'lit-html';
import { config } from '../../../lib/config';
import { vent } from '../../../lib/data';
import { isOnline, showBars } from '../../../lib/shell';
import { busy, icon, View, type AnyView } from '../../../lib/views';
import { brandImage } from '../marks';

/** Texts are text, or a template such as `icon(…)`. An action that answers a promise keeps its button busy meanwhile. */
export interface TitleBarOptions {
  title?: unknown;
  titleClass?: string;
  leftText?: unknown;
  /** What a button that shows only an icon is called. */
  leftLabel?: string;
  leftClass?: string;
  leftAction?(): unknown;
  rightText?: unknown;
  rightLabel?: string;
  rightClass?: string;
  rightAction?(): unknown;
  /** Stands before the title. An empty address gives the brand's image. */
  logoUri?: string;
  /** The right side offers `rightText` to log in and `registerText` to register. */
  isLoggedOut?: boolean;
  registerText?: string;
  registerAction?(): unknown;
  className?: string;
}

/** The title of a board: two words in capitals, the second one bold. */
export const boardTitle = (first: string, second: string): TitleBarOptions => ({
  title: html`<span class="heading-border-txt">${first}</span> <span class="heading-border-bold">${second}</span>`,
  titleClass: 'board-stream',
});

/** For a screen that has only one way on: without the tab bar. */
export const showTitleBar = (options: TitleBarOptions) =>
  showBars({ titleBar: new CorvantaStudentStreamTileTopMenu1View(options), tabBar: false });

/**
 * For the template of a screen whose title bar has more than a title. A page of the portal has no such bar: there it stands
 * above the screen.
 */
export const barInPage = (screen: AnyView, options: () => TitleBarOptions) =>
  config.isApp
    ? nothing
    : html`
  <div class="veska-title-bar">${screen.place('titleBar', () => new CorvantaStudentStreamTileTopMenu1View(options()))}</div>`;

/** The title bar of the product's phone screens. */
export class CorvantaStudentStreamTileTopMenu1View extends View<TitleBarOptions> {
  override onShow() {
    this.listenTo(vent, 'trigger:app:onlineChanged', this.redraw);
  }

  override template() {
    const { title, titleClass, leftText, leftLabel, leftClass, leftAction, rightClass, logoUri } = this.options;
    return html`
      <div class="nav-item left ${leftClass ?? ''}">${control(leftText, leftAction, leftLabel)}</div>
      <strong class=${titleClass ?? nothing}>
        ${logoUri === undefined ? nothing : html`<i class="property-mark">${logoUri ? html`<img src=${logoUri} alt="">` : brandImage()}</i>`}
        <span>${title}</span>
      </strong>
      <div class="nav-item right ${rightClass ?? ''}">
        ${isOnline() ? nothing : html`<span class="offline" role="img" aria-label="Offline">${icon(offline)}</span>`}
        ${this.rightSide()}
      </div>`;
  }

  private rightSide() {
    const { rightText, rightLabel, rightAction, isLoggedOut, registerText, registerAction } = this.options;
    if (!isLoggedOut) return control(rightText, rightAction, rightLabel);
    return html`
      ${control(registerText, registerAction, undefined, 'button small quiet register-dialog-prompt')}
      ${control(rightText, rightAction, rightLabel, 'button small login-button')}`;
  }
}

function control(
  content: unknown,
  action?: () => unknown,
  label?: string,
  look = typeof content === 'string' ? 'button small quiet' : 'round',
) {
  if (!content || !action) return content || nothing;
  return html`<button type="button" class=${look} aria-label=${label ?? nothing} @click=${(event: Event) => busy(event, action)}>${content}</button>`;
}
