/*
 * Draws the frame around the pages and decides which bars stand there. A page switch closes the
 * menu and marks the present bars as left over; a page with bars of its own then calls `showBars`,
 * and for any other the "ready" event brings the standard ones back. The template places the
 * regions, while `afterRender` sets what depends on the bars and the menu on elements that the
 * template does not write itself.
 */
import { html, nothing } from 'lit-html';
import { config } from '../../config';
import { vent } from '../../data';
import { hideMessage, Region, View, type AnyView } from '../../views';
import { usable, type AppRecord } from './app-menu';
import { MobileOffCanvasMenu } from './off-canvas-menu';
import { PageSwitch } from './page-switch';
import { MobileTabMenu } from './tab-menu';
import { TitleBar, type TitleButton } from './title-bar';

/** What a page shows in place of the standard bars; false leaves a bar out. */
export interface Bars {
  titleBar?: AnyView | false;
  tabBar?: AnyView | false;
}

/** The frame of the phone app: title bar, the page, tab bar, and the menu beside them. */
export class MobileAppLayout extends View<{ app: AppRecord }> {
  static override className = 'veska-app';

  private readonly titleBar = new TitleBar();
  private readonly menu = new MobileOffCanvasMenu({ entries: this.options.app.menu });
  private readonly header = new Region(Object.assign(document.createElement('header'), { className: 'veska-title-bar' }));
  private readonly footer = new Region(Object.assign(document.createElement('nav'), { className: 'veska-tab-bar app', ariaLabel: 'Main' }));
  readonly pages = new PageSwitch([this.header.el, this.footer.el]);
  /**
   * Undefined stands for the standard bar, false for none; `afterRender` needs the difference,
   * which the regions alone do not show.
   */
  private bars: Bars = {};
  /** The bars are those of the page before, until the new page has drawn: bars that both pages bring do not flicker. */
  private areBarsLeftOver = false;
  private hasNavigation = true;
  private syncPercentage: string | number = 0;
  private syncTimer?: ReturnType<typeof setTimeout>;

  override onShow() {
    this.listenTo(this.titleBar, 'menu', this.toggleMenu);
    this.listenTo(this.menu, 'toggle', this.render);
    this.listenTo(this.pages, 'switch', this.beginPage);
    this.listenTo(this.pages, 'ready', this.dropLeftOverBars);
    if (config.syncInBackground) this.listenTo(vent, 'trigger:app:sync:push:progress trigger:app:sync:pull:progress', this.onSyncProgress);
    // On its way down: the message that this very tap brings must stay.
    this.el.addEventListener('click', hideMessage, { capture: true });
    // The standard title bar stays in the header for good and is only hidden when a page brings
    // its own. No region holds it, so `onDestroy` has to destroy it.
    this.header.el.append(this.titleBar.render().el);
    this.showBars({});
  }

  override template() {
    return html`
      ${this.place('menu', () => this.menu)}
      <div class="veska-frame" ?inert=${this.menu.isOpen}>
        ${this.place('header', () => this.header)}
        ${this.place('pages', () => this.pages)}
        ${config.syncInBackground ? html`<div class="veska-sync-status"></div>` : nothing}
        ${this.place('footer', () => this.footer)}
        <div class="veska-mobile-sync-progress ${config.syncProgressPosition}" style="width: ${this.syncPercentage}%"></div>
      </div>`;
  }

  override afterRender() {
    const { titleBar, tabBar } = this.bars;
    // A page's own tab bar shows even while the navigation is hidden, and false rules tabs out.
    // Otherwise it takes the navigation and either custom tabs or something in the footer.
    const hasTabs = !!tabBar || (tabBar !== false && this.hasNavigation && (config.customTabs || !!this.footer.currentView));
    // False hides the whole header. A page's own title bar is shown inside it, so then only the
    // standard one is hidden.
    this.header.el.hidden = titleBar === false;
    this.titleBar.el.hidden = !!titleBar;
    this.footer.el.hidden = !hasTabs;
    for (const element of [document.body, this.pages.el]) element.classList.toggle('tabs', hasTabs);
    for (const element of [this.el, this.titleBar.el, this.pages.el, this.footer.el]) {
      element.classList.toggle('veska-mobile-menu-open', this.menu.isOpen);
      Object.assign(element.dataset, { menuSide: config.menuSide, menuPushesContent: config.menuPushesContent });
    }
  }

  override onDestroy() {
    this.titleBar.destroy();
  }

  /**
   * The regions are filled before the render, because `afterRender` looks at what the footer
   * holds. Clearing the mark keeps a later "ready" from replacing these bars.
   */
  showBars(bars: Bars) {
    this.bars = bars;
    this.areBarsLeftOver = false;
    showOrReset(this.header, bars.titleBar);
    // Only undefined falls back to the standard tabs; false passes through and empties the footer.
    showOrReset(this.footer, bars.tabBar ?? this.standardTabs());
    this.render();
  }

  openMenu() {
    this.menu.open();
  }
  closeMenu() {
    this.menu.close();
  }

  toggleMenu() {
    if (this.menu.isOpen) this.closeMenu();
    else this.openMenu();
  }

  initNavigation() {
    this.showNavigation(true);
  }
  hideNavigation() {
    this.showNavigation(false);
  }

  addButton(side: 'left' | 'right', button: TitleButton) {
    this.titleBar.addButton(side, button);
  }
  removeButtons() {
    this.titleBar.removeButtons();
  }
  resetButtons() {
    this.titleBar.resetButtons();
  }

  /**
   * At 5 of 5 the full bar stays for 300 ms, then the call with zeros empties it; its total of 0
   * starts no further timer. Clearing the timer first keeps the end of one sync from wiping the
   * progress of the next.
   */
  onSyncProgress(done: number, total: number, percentage: string | number) {
    clearTimeout(this.syncTimer);
    this.syncPercentage = percentage;
    this.redraw();
    if (total && done === total) this.syncTimer = setTimeout(() => this.onSyncProgress(0, 0, 0), 300);
  }

  private beginPage() {
    this.areBarsLeftOver = true;
    this.closeMenu();
  }

  /** A page that could not be opened keeps the tabs: they are the way on. */
  private dropLeftOverBars() {
    // The new page has already set its bars.
    if (!this.areBarsLeftOver) return;
    // After a failure the tab bar of the page before stays. Where that page had left it out, false
    // becomes undefined here, so the standard tabs appear.
    const tabBar = this.pages.current?.hasFailed ? this.bars.tabBar || undefined : undefined;
    this.showBars({ tabBar: tabBar?.render() });
  }

  /**
   * Covers the menu button and the tabs together; the tabs follow with the render.
   */
  private showNavigation(isShown: boolean) {
    this.hasNavigation = isShown;
    this.titleBar.showMenuButton(isShown);
    this.render();
  }

  /**
   * What is usable depends on the login, so it is asked anew each time the bars are set. A tab
   * menu that is already in the footer is used again instead of being built for each page.
   */
  private standardTabs() {
    const { tabs } = this.options.app;
    if (!usable(tabs).length) return false;
    return this.footer.currentView instanceof MobileTabMenu ? this.footer.currentView : new MobileTabMenu({ tabs });
  }
}

function showOrReset(region: Region, view?: AnyView | false) {
  if (view) region.show(view);
  else region.reset();
}
