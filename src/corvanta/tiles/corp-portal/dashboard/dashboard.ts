/*
 * Compares the properties in bar charts, events on one tab and residents on the other. The
 * dashboard owns the choices and the loading state; each board view listens for its "change", asks
 * it for the properties in the chosen region and has the statistics functions turn them into
 * figures. Those go to a chart once the load has succeeded; until then a skeleton or a failure
 * with a retry stands in its place. A selector writes straight into the shared choices and redraws
 * its own board, without a new load.
 */
import { html, nothing } from 'lit-html';
import { Chart, type Figures } from '../../../../lib/chart';
import { ComboBox } from '../../../../lib/controls';
import { compareIds, countOf, type Id } from '../../../../lib/entity';
import type { TileApplication } from '../../../../lib/shell';
import { failedState, foundStatus, onWake, Tabs, View } from '../../../../lib/views';
import { shared } from '../../../state';
import type { StatsRange } from '../../../values';
import { eventDisplays, getPropertyStats, getResidentStats, residentDisplays, totalInScope, type House } from './statistics';

/** What is chosen, on both tabs, for as long as the dashboard is shown. */
interface Selections {
  /**
   * Holds 'all' or the id of a region; the id is compared with the region of each property's
   * portfolio.
   */
  region: string;
  dateRange: StatsRange;
  display: keyof typeof eventDisplays;
  residentDisplay: keyof typeof residentDisplays;
}

/**
 * One tab of the dashboard, described as data, so that a single view class can draw every board.
 */
interface Board {
  name: string;
  route: string;
  heading: string;
  /**
   * Each name serves three times: as the key of the choice, of the selector's settings and of its
   * place in the header. The order here is the order on the page.
   */
  selectors: readonly (keyof Selections)[];
  /**
   * Takes houses that are already filtered by region, which is why no board passes the region on.
   */
  figures(houses: readonly House[], chosen: Selections): Figures;
  summary?(figures: Figures): string;
  /** What a screen reader says after another choice, where no summary tells it. */
  said?(figures: Figures, chosen: Selections): string;
}

const boards: Board[] = [
  {
    name: 'Events',
    route: 'events',
    heading: 'Event Stats',
    selectors: ['dateRange', 'region', 'display'],
    figures: (houses, { display, dateRange }) => getPropertyStats(houses, display, dateRange),
    said: ({ title, labels }, { dateRange }) =>
      `${title}, ${dateRange === 'all' ? 'all' : `last ${dateRange}`}: ${countOf(labels.length, shared.currentProperties.entity)}`,
  },
  {
    name: 'Residents',
    route: 'residents',
    heading: 'Resident Stats',
    selectors: ['region', 'residentDisplay'],
    figures: (houses, { residentDisplay }) => getResidentStats(houses, residentDisplay),
    summary: figures => `Total In Scope: ${totalInScope(figures)}`,
  },
];

/**
 * A function, so the shared regions are looked up when a selector is made and not when the module
 * loads. The range 'week' becomes the option "last week" here.
 */
const selectors = () => ({
  dateRange: {
    label: 'Date Range',
    tooltip: 'Select a date range',
    empty: { value: 'all', option: 'all' },
    options: ['week', 'month', 'year'].map(value => ({ value, option: `last ${value}` })),
  },
  region: {
    label: 'Region',
    tooltip: 'Compare properties in this region',
    empty: { value: 'all', option: 'Filter by Region' },
    options: shared.currentRegions,
  },
  display: { label: 'Display', tooltip: 'Select stats to display', options: Object.keys(eventDisplays) },
  residentDisplay: { label: 'Display', tooltip: 'Select stats to display', options: Object.keys(residentDisplays) },
});

/** Compares the properties: their events on one tab, their residents on the other. Raises "change" when there is something new to draw. */
export class Dashboard extends View<{ tile: TileApplication; startingTab?: string; load(): Promise<unknown> }> {
  /**
   * The boards hold on to this very object and change its fields, so a region chosen on one tab
   * also counts when the other is drawn. 'all' has to match the `empty` values of the selectors.
   */
  readonly chosen: Selections = { region: 'all', dateRange: 'all', display: 'event', residentDisplay: 'count' };
  /**
   * An object here means that the first load failed and there is nothing to draw; it carries the
   * error for the message.
   */
  state: 'loading' | 'loaded' | { problem: unknown } = 'loading';

  override onShow() {
    void this.load();
    onWake(this, () => this.load());
  }

  override template() {
    return html`<h1 class="only-heard">Dashboard</h1>${this.place('tabs', () => this.makeTabs())}`;
  }

  /**
   * Goes back to 'loading' only if there are no figures yet, so a reload on waking leaves the
   * charts standing. A rejected load ends up in the state instead of reaching the caller, which
   * lets callers drop the promise.
   */
  async load() {
    const hasFigures = this.state === 'loaded';
    if (!hasFigures) this.state = 'loading';
    // Announced before the wait as well, so that a retry replaces the failure message with the
    // skeleton at once.
    this.trigger('change');
    this.state = await this.options.load().then(
      () => 'loaded' as const,
      problem => (hasFigures ? 'loaded' : { problem }), // What stands there outlasts a line that is not back yet.
    );
    this.trigger('change');
  }

  /** A property whose portfolio is unknown lies in no region. */
  filterProperties(): House[] {
    const { region } = this.chosen;
    const liesInRegion = (portfolio: Id | null) => compareIds(shared.currentPortfolios.get(portfolio)?.get('region_id'), region);
    // Empty until the load has succeeded, whatever the shared list already holds. The test for
    // 'all' comes first, so without a region even properties of unknown portfolios are kept.
    return (this.state === 'loaded' ? shared.currentProperties.models : [])
      .filter(property => region === 'all' || liesInRegion(property.get('portfolio_id')))
      .map(property => ({
        name: property.text('name'),
        beds: Number(property.get('number_of_beds')),
        stats: property.get('_property_stats'),
      }));
  }

  private makeTabs() {
    const { tile, startingTab } = this.options;
    // Every board gets this dashboard itself, not a copy of its state, so both tabs share one load
    // and one set of choices.
    return new Tabs({
      tabs: boards.map(board => ({ name: board.name, route: board.route, view: () => new BoardView({ board, dashboard: this }) })),
      appRouter: tile,
      appRoute: 'dashboard',
      startingTab: boards.find(({ route }) => route === startingTab)?.route,
    });
  }
}

class BoardView extends View<{ board: Board; dashboard: Dashboard }> {
  static override tag = 'section';
  static override className = 'card statistics fills';

  /**
   * Missing until the first drawing in the 'loaded' state has made it.
   */
  private chart?: Chart;

  override onShow() {
    this.listenTo(this.options.dashboard, 'change', this.redraw);
  }

  override template() {
    const { board, dashboard } = this.options;
    const figures = board.figures(dashboard.filterProperties(), dashboard.chosen);
    // Held back until the load is done: the list of houses is empty before that, and the line
    // would claim "Total In Scope: 0".
    const summary = dashboard.state === 'loaded' && board.summary?.(figures);
    // The factory in `drawing` hands figures only to a chart it is making; one that already exists
    // gets the new ones here.
    this.chart?.show(figures);
    return html`
      <header>
        <div><h2>${board.heading}</h2>${board.summary ? html`<p class="quiet" role="status">${summary || nothing}</p>` : nothing}</div>
        <div class="selectors">${board.selectors.map(name => this.place(name, () => this.makeSelector(name)))}</div>
      </header>
      ${this.drawing(figures)}
      ${foundStatus(dashboard.state === 'loaded' ? board.said?.(figures, dashboard.chosen) : undefined)}`;
  }

  /**
   * The order of the checks matters: once 'loading' and 'loaded' are ruled out, only the object
   * with the problem is left.
   */
  private drawing(figures: Figures) {
    const { dashboard } = this.options;
    const { state } = dashboard;
    if (state === 'loading') return html`<i class="skeleton" role="status" aria-label="Loading"></i>`;
    if (state !== 'loaded') return failedState({ problem: state.problem, retry: () => void dashboard.load() });
    return this.place('chart', () => (this.chart = new Chart({ figures, emptyText: 'There are no properties to compare.' })));
  }

  private makeSelector(name: keyof Selections) {
    const { chosen } = this.options.dashboard;
    return new ComboBox({ ...selectors()[name], value: chosen[name] }).on('trigger:coreComboBoxChange', value => {
      // The choice must be stored before the render, because the template reads its figures from
      // it.
      Object.assign(chosen, { [name]: value });
      this.render();
    });
  }
}
