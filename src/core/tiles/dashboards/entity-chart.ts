/*
 * Charts the answers given in documents, in a main panel and a closer one that can be opened
 * beside it. The two panels share one data record, and a choice of kind is written to that record
 * instead of being kept in a panel. Picking a figure opens the entries behind it, while the
 * context menu of the main chart passes the hits to the vent and leaves it to a listener to ask
 * for more. The panels read the figures and filters unchecked, since the loader makes no tile
 * without them.
 */
import zoom from '@tabler/icons/outline/zoom-in.svg?raw';
import { html, nothing } from 'lit-html';
import { Chart, isRound, type ChartKind, type Figures, type Hit } from '../../../lib/chart';
import { vent, type RecordOf } from '../../../lib/data';
import { EmptyView, icon, View } from '../../../lib/views';
import { ChartCard, entriesFor } from '../../dashboards/chart-card';
import { asNumbers, kindButtons, kindNamed, kindsFor } from '../../dashboards/chart-kinds';
import { chartScreens, obtain } from '../../dashboards/chart-screens';
import { closerDrillDown, mainDrillDown, type Wanted } from '../../dashboards/entity-queries';

declare module '../../../lib/data/bus' {
  interface BusEvents {
    /** The context menu was opened on these sections of a main chart. The function asks for what lies behind the first. */
    'trigger:chart:onContextMenu': [hits: Hit[], getDrilldownData: (wanted: Wanted) => ReturnType<typeof entriesFor>];
  }
}

type Data = RecordOf<'Core.DocumentEntityTileData'>;

/** The main panel and, on request, a second one whose scale does not begin at zero. Both draw the kind that the data holds. */
class CoreDocumentEntityTile extends View<{ data: Data }> {
  static override className = 'chart-panels';

  private isCloserShown = false;

  override template() {
    const model = this.options.data;
    const closer = { isShown: () => this.isCloserShown, toggle: () => this.toggleCloser() };
    return html`
      ${this.place('main', () => new Panel({ model, closer }))}
      ${this.isCloserShown ? this.place('closer', () => new Panel({ model })) : nothing}`;
  }

  /**
   * The flag has to change before the render, as the template reads it to decide on the second
   * panel.
   */
  private toggleCloser() {
    this.isCloserShown = !this.isCloserShown;
    this.render();
  }
}

/** Only the main panel has `closer`, the switch of the second one. */
class Panel extends ChartCard<{ model: Data; closer?: { isShown(): boolean; toggle(): void } }> {
  /**
   * The kind whose button is being dragged. While it is undefined the drop area takes nothing.
   */
  private dragged?: ChartKind;

  /**
   * With the metric title 'Beds' the panels are called 'Beds' and 'Beds, closer', which tells the
   * two charts apart.
   */
  protected get heading() {
    const title = this.filters.metric_title || 'Document Entity Tile';
    return this.options.closer ? title : `${title}, closer`;
  }

  protected chartButtons() {
    const { closer } = this.options;
    // The outer view adds or removes the second panel but keeps this one as it is, so this panel
    // renders itself to bring `aria-expanded` up to date.
    const toggle = () => {
      closer!.toggle();
      this.render();
    };
    return html`
      ${kindButtons({
        kinds: this.kinds,
        chosen: this.kind,
        choose: kind => this.choose(kind),
        drag: kind => this.drag(kind),
      })}
      ${
        closer &&
        html`<button type="button" class="round" aria-label="Closer look" title="Closer look" aria-expanded=${closer.isShown()} @click=${toggle}>
          ${icon(zoom)}
        </button>`
      }`;
  }

  /**
   * The kind is the key for `place`, so another kind gets a new chart.
   */
  protected chart() {
    const figures = { ...figuresOf(this.model, this.kind), beginsAtZero: !!this.options.closer };
    const make = () =>
      new Chart({
        figures,
        name: this.heading,
        emptyText: 'No matching results found',
        pick: hits => this.open(hits),
        point: hits => this.point(hits),
      });
    return html`
      <div class="drop-area ${this.dragged ? 'takes-drop' : ''}" @dragover=${this.allowDrop} @drop=${this.drop}>${this.place(this.kind, make)}</div>`;
  }

  /**
   * Not null here, because the loader shows a text instead of the panels when the filters are
   * missing.
   */
  private get filters() {
    return this.model.get('filters')!;
  }
  /**
   * Exactly one attribute allows round charts; none or several leave bar, line and radar.
   */
  private get kinds() {
    return kindsFor({ allowsRound: this.filters.attributes?.length === 1 });
  }
  /** A round chart would draw the first of several attributes under the title of all. */
  private get kind() {
    // A stored 'pie' with two attributes is not among the kinds and is drawn as bars, while the
    // record keeps 'pie'.
    const kind = kindNamed(this.model.get('default_graph_type'));
    return this.kinds.includes(kind) ? kind : 'bar';
  }

  /**
   * Changes the record in memory and sends nothing to the server.
   */
  private choose(kind: ChartKind) {
    this.model.set({ default_graph_type: kind });
  }

  /**
   * Called without a kind it ends the drag, and the drop area loses its mark.
   */
  private drag(kind?: ChartKind) {
    this.dragged = kind;
    this.redraw();
  }

  /**
   * A browser permits a drop only where `dragover` is cancelled, so a file or text dragged over
   * the chart is not accepted.
   */
  private allowDrop(event: DragEvent) {
    if (this.dragged) event.preventDefault();
  }

  /**
   * The choice comes before `drag()`, which forgets the dragged kind.
   */
  private drop(event: DragEvent) {
    event.preventDefault();
    if (this.dragged) this.choose(this.dragged);
    this.drag();
  }

  /**
   * Nothing is fetched here: the query is built when a listener calls the function, for instance
   * with { flag: 'graph', attribute: 'room' }. It concerns the first hit, though all are handed
   * over. The closer panel stays silent.
   */
  private point(hits: Hit[]) {
    const [hit] = hits;
    if (!hit || !this.options.closer) return;
    vent.trigger('trigger:chart:onContextMenu', hits, wanted =>
      entriesFor(mainDrillDown(hit.label, this.filters, this.kind, wanted).query),
    );
  }

  /**
   * The two panels ask different queries, and the one for the closer panel does not depend on the
   * kind.
   */
  private open([hit]: Hit[]) {
    if (!hit) return;
    this.drillDown(this.options.closer ? mainDrillDown(hit.label, this.filters, this.kind) : closerDrillDown(hit.label, this.filters));
  }
}

/**
 * Round charts have a collection of their own: [{ label: '21-07-2015', value: 1 }] becomes one
 * series [1] with that date as its label. The other kinds read `data`, where missing labels or
 * datasets count as empty lists.
 */
function figuresOf(data: Data, kind: ChartKind): Figures {
  if (isRound(kind)) {
    const segments = data.get('round_chart_data_collection') ?? [];
    const series = [{ values: asNumbers(segments.map(({ value }) => value)) }];
    return { kind, series, labels: segments.map(({ label }) => String(label)), colours: segments.map(({ color }) => color) };
  }
  const { labels = [], datasets = [] } = data.get('data')!;
  const series = datasets.map(set => ({ label: set.label, values: asNumbers(set.data), colour: set.fillColor, outline: set.strokeColor }));
  return { kind, series, labels: labels.map(String) };
}

/** All that it shows comes with its figures: its settings are not asked for. */
export default chartScreens(async ({ tileAppId, data: given }) => {
  const data = await obtain('Core.DocumentEntityTileData', tileAppId, given, { data: 'all' });
  // An empty object passes this check, so a pie can come with `data: {}` and its round collection
  // alone.
  return data.get('data') && data.get('filters')
    ? new CoreDocumentEntityTile({ data })
    : new EmptyView({ text: 'The chart came without its data.' });
});
