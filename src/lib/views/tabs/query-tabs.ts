import { config } from '../../config';
import { stringifyQuery, type Query } from '../../text';
import { tabStrip } from './tab-strip';
import { View } from '../view';

export interface QueryTab {
  name: string;
  slug: string;
  default?: boolean;
  /** A default tab serves those who are no administrators only when this is false. */
  adminOnly?: boolean;
}

interface QueryTabsOptions {
  tabs: readonly QueryTab[];
  router: { parseQuery(): Query; navigate(address: string, options: { trigger: boolean }): void };
}

/** Tab labels that keep the choice in the address's parameter `tab`, and leave showing it to whoever has that route. */
export class TabCollectionView extends View<QueryTabsOptions> {
  activeTab = this.options.tabs.find(tab => tab.slug === this.options.router.parseQuery().tab) ?? this.getDefaultTab();

  getDefaultTab() {
    const { tabs } = this.options;
    return tabs.find(tab => tab.default && (config.isAdmin || tab.adminOnly === false)) ?? tabs[0];
  }

  override template() {
    return tabStrip({ tabs: this.options.tabs, active: this.activeTab, label: tab => tab.name, choose: tab => this.choose(tab) });
  }

  private choose(tab: QueryTab) {
    const { router } = this.options;
    this.activeTab = tab;
    this.render();
    router.navigate(`/?${stringifyQuery({ ...router.parseQuery(), tab: tab.slug })}`, { trigger: true });
  }
}
