/*
 * Charts how many documents came in and, when a figure is picked, lists the documents behind it.
 * The settings and the figures are obtained together before the tile is made. From then on the
 * kind of chart lives in `shown`: a choice replaces that object and renders, and the object is
 * also the key under which the chart is placed.
 */
import { html, nothing } from 'lit-html';
import { Chart, isRound, type ChartKind, type Figures, type Hit } from '../../../lib/chart';
import { config } from '../../../lib/config';
import { vent, type RecordOf } from '../../../lib/data';
import { unwrapped, type Wrapped } from '../../../lib/views';
import { ChartCard } from '../../dashboards/chart-card';
import { asNumbers, kindButtons, kindNamed, kindsFor } from '../../dashboards/chart-kinds';
import { chartScreens, obtain } from '../../dashboards/chart-screens';

/**
 * Merged into the shared list of events, so that the listener below knows the type of its panel.
 */
declare module '../../../lib/data/bus' {
  interface BusEvents {
    'trigger:admin:sheetBuilder:changeTab': [panel: Wrapped<Element>];
  }
}

type Settings = RecordOf<'Core.DocumentDashboardTile'>;
type Data = RecordOf<'Core.DocumentDashboardTileData'>;

/** The metrics that have a series without breakdown, which is the one that a round chart draws. */
const metricsWithTotal: readonly unknown[] = ['countOverTime'];
/**
 * The key in `numbers` of the series without breakdown. It is shown under the title of the data.
 */
const total = '-1';
const csvAddress = '/admin/core/coredocumentdashboardtile/csvexport';

/**
 * The chosen kind stays in this view and is not written to the settings, so it is gone once the
 * user comes back from a drill-down.
 */
class CoreDocumentDashboardTile extends ChartCard<{ model: Settings; data: Data }> {
  /** A new object draws a new chart. */
  private shown = { kind: this.defaultKind };

  /**
   * Choosing the present kind once more makes a new `shown` object, which is what forces the chart
   * to be drawn again. Panels that do not hold this tile are ignored.
   */
  override onShow() {
    // A chart that was drawn in a hidden tab had no size.
    this.listenTo(
      vent,
      'trigger:admin:sheetBuilder:changeTab',
      (panel: Wrapped<Element>) => unwrapped(panel)?.contains(this.el) && this.choose(this.shown.kind),
    );
  }

  protected get heading() {
    return 'Document Dashboard Tile';
  }

  /**
   * A metric that is missing or not in the list above gets no round kinds.
   */
  protected chartButtons() {
    const kinds = kindsFor({ allowsRound: metricsWithTotal.includes(this.model.get('metric')) });
    return kindButtons({ kinds, chosen: this.shown.kind, choose: kind => this.choose(kind) });
  }

  protected chart() {
    const { kind } = this.shown;
    const { data } = this.options;
    return this.place(
      this.shown,
      () =>
        new Chart({
          figures: figuresOf(data, kind),
          name: this.heading,
          emptyText: isRound(kind) && !data.get('labels')?.length ? undefined : 'No matching results found',
          isStill: location.href.includes('feature'),
          // 'polar' gives the class polararea-legend, while the other kinds keep their name, as in
          // bar-legend.
          legendClass: () => `veska-dashboard-legend ${kind === 'polar' ? 'polararea' : kind}-legend`,
          pick: hits => this.onChartClick(hits),
        }),
    );
  }

  /**
   * The kind is reset first, so that what the base class does next already finds the default.
   */
  protected override backToChart() {
    this.shown = { kind: this.defaultKind };
    super.backToChart();
  }

  /**
   * Also read while `shown` is initialised, so the model has to be in place as soon as the base
   * constructor is done.
   */
  private get defaultKind() {
    return kindNamed(this.model.get('default_graph_type'));
  }

  private choose(kind: ChartKind) {
    this.shown = { kind };
    this.render();
  }

  /**
   * A label such as '05-03-2040 Mon' is cut to '05-03-2040'. Without a hit or a time unit nothing
   * opens, and an empty reference is passed as undefined.
   */
  private onChartClick([hit]: Hit[]) {
    const { model } = this;
    const date = hit?.label.split(' ')[0];
    if (!date || !model.get('time_unit')) return;
    this.drillDown({
      date,
      query: {
        CoreDocument_start_date: date,
        CoreDocument_time_unit: model.get('time_unit'),
        CoreDocument_metric: model.get('metric'),
        CoreDocument_entries: model.get('number_of_entries_displayed'),
        expand: model.get('reference') || undefined,
      },
      columns: { Name: 'name', Created: 'created' },
      buttons: config.isApp ? nothing : html`<a class="button small quiet" href=${csvAddress} target="_blank">Export all as CSV</a>`,
    });
  }
}

/**
 * With the numbers { Repairs: [1], '-1': [3] } and the title All, bars show Repairs and All, and a
 * pie shows All alone. Without '-1' a pie loses its labels too, so that no label stands without a
 * value.
 */
function figuresOf(data: Data, kind: ChartKind): Figures {
  const all = Object.entries(data.get('numbers') ?? {});
  const drawn = isRound(kind) ? all.filter(([key]) => key === total) : all;
  return {
    kind,
    labels: isRound(kind) && !drawn.length ? [] : (data.get('labels') ?? []).map(String),
    series: drawn.map(([key, values]) => ({ label: key === total ? data.text('title') : key, values: asNumbers(values) })),
  };
}

/**
 * Settings and figures go by different ids, the feature tile's and the tile app's. What the
 * options already hold is used as it is, and neither request waits for the other.
 */
export default chartScreens(async options => {
  const [model, data] = await Promise.all([
    obtain('Core.DocumentDashboardTile', options.featureTileId, options.model),
    obtain('Core.DocumentDashboardTileData', options.tileAppId, options.data),
  ]);
  return new CoreDocumentDashboardTile({ model, data });
});
