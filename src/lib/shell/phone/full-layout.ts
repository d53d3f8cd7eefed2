import { html } from 'lit-html';
import { Region, View } from '../../views';

/** The frame without title bar, menu or tabs, for an app that is one screen. A single page leaves them out with `showBars`. */
export class MobileAppLayoutFull extends View<{ padding?: boolean }> {
  static override className = 'veska-app';

  readonly content = new Region(document.createElement('main'), { scrollsToTop: true });

  constructor({ padding = true } = {}) {
    super({ padding });
    this.content.el.className = padding ? 'veska-mobile-content padding' : 'veska-mobile-content';
  }

  override template() {
    return html`
      <div class="veska-frame">
        <div class="veska-mobile-content-wrapper app">
          <a class="veska-easter-egg" hidden></a>${this.place('content', () => this.content)}
        </div>
      </div>`;
  }
}
