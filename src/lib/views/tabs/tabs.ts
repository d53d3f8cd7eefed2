import { html, nothing } from 'lit-html';
import { repeat } from 'lit-html/directives/repeat.js';
import { revealActiveTab, tabStrip } from './tab-strip';
import { mayLeave } from '../unsaved';
import { View, type AnyView } from '../view';
import { buildView, type ViewSource } from '../view-source';

/** A class or a function makes a new view each time. A ready view is kept, with what was typed in it, until the tabs go. */
type TabView = AnyView | ViewSource<[options: {}]>;

export interface Tab {
  name: string;
  route?: string;
  view: TabView;
  /** The address of a picture before the name. */
  icon?: string;
  tabClassName?: string;
  /** Stands in the label in place of the name. */
  tabView?: TabView;
}

export interface TabsOptions {
  tabs: readonly Tab[];
  /** With both, the shown tab is in the address: `appRoute`, a slash, its route. A tile application is such a router. */
  appRouter?: { navigate(address: string, options: { replace: boolean; trigger: false }): void };
  appRoute?: string;
  /** The route of the first tab to show; `loadTab` wins over it. */
  startingTab?: string;
  loadTab?: Tab;
  /** The view of a tab that is left goes on running out of sight, until that tab is shown anew. */
  preventDestroy?: boolean;
  /** Asked before a change that a person has chosen. Answering false, or a rejection, leaves everything as it is. */
  beforeTabChange?(label: HTMLElement, tab: Tab): unknown;
  /** Buttons at the far end of the labels, in place of those that the shown view has for them. */
  actions?(tab: Tab | undefined): unknown;
  tabsRegionClassName?: string;
  viewRegionClassName?: string;
  className?: string;
}

/** A line of labels over the view of the chosen one. Raises "trigger:tabViewTabClicked" after a change that a person has chosen. */
export class Tabs extends View<TabsOptions> {
  static override className = 'veska-tab-set';

  activeTab?: Tab;
  private readonly views = new Map<Tab, AnyView>();
  private choices = 0;

  get currentView() {
    return this.activeTab && this.views.get(this.activeTab);
  }

  override render() {
    if (!this.activeTab && !this.isDestroyed) this.start();
    return super.render();
  }

  override onShow() {
    revealActiveTab(this.el);
  }

  /** A ready view that was never shown listens to its record all the same. */
  override onDestroy() {
    for (const { view } of this.options.tabs) if (view instanceof View) view.destroy();
  }

  override template() {
    const { tabs, actions, tabsRegionClassName, viewRegionClassName = '' } = this.options;
    return html`
      ${tabStrip({
        tabs,
        active: this.activeTab,
        label: tab => this.label(tab),
        choose: (tab, label) => this.choose(tab, label),
        actions: actions ? actions(this.activeTab) : this.currentView?.actionsAbove?.(),
        className: tabsRegionClassName,
      })}
      ${repeat(
        this.views,
        ([, view]) => view,
        ([tab, view]) => html`
        <div class="veska-tabs-views ${viewRegionClassName}" role="tabpanel" aria-label=${tab.name} ?hidden=${tab !== this.activeTab}>
          ${this.place(view, () => view)}
        </div>`,
      )}`;
  }

  /** From code: nobody is asked and no event is raised. */
  showTabView(tab: Tab) {
    if (this.isDestroyed) return; // It would write the address of a page that was left.
    this.activate(tab);
    this.render();
    revealActiveTab(this.el);
  }

  /** Shows a tab, by its route or by its position from 0. */
  showTabViewAt(place: string | number) {
    const tab = this.options.tabs.find(({ route }, position) => route === place || position === place);
    if (tab) this.showTabView(tab);
  }

  private start() {
    const { tabs, loadTab, startingTab } = this.options;
    const first = loadTab ?? (startingTab ? tabs.find(tab => tab.route === startingTab) : tabs[0]);
    if (first) this.activate(first);
  }

  private activate(tab: Tab) {
    const { appRouter, appRoute } = this.options;
    const left = this.activeTab;
    if (left && !this.keepsView(left)) this.views.delete(left);
    this.views.set(tab, viewOf(tab.view));
    this.activeTab = tab;
    this.choices++;
    // The first tab adds no address: Back would lead to the tab set, which would add it again.
    if (appRoute && tab.route !== undefined) appRouter?.navigate(`${appRoute}/${tab.route}`, { replace: !left, trigger: false });
  }

  private keepsView(tab?: Tab) {
    return !!this.options.preventDestroy || tab?.view instanceof View;
  }

  private async choose(tab: Tab, label: HTMLElement) {
    const { beforeTabChange } = this.options;
    const choice = ++this.choices;
    if (beforeTabChange && (await Promise.resolve(beforeTabChange(label, tab)).catch(() => false)) === false) return;
    const { currentView } = this;
    if (currentView && !this.keepsView(this.activeTab) && !(await mayLeave(currentView.el))) return;
    if (choice !== this.choices || this.isDestroyed) return;
    this.showTabView(tab);
    this.trigger('trigger:tabViewTabClicked', tab);
  }

  private label(tab: Tab) {
    const { name, icon, tabClassName, tabView } = tab;
    return html`
      ${icon ? html`<img src=${icon} alt="">` : nothing}
      <span class=${tabClassName ?? nothing}>${tabView ? this.place(tab, () => viewOf(tabView)) : name}</span>`;
  }
}

const viewOf = (given: TabView) => (given instanceof View ? given : buildView(given, {}));
