import { html, nothing } from 'lit-html';
import { styleMap } from 'lit-html/directives/style-map.js';
import { emptyState, View, Widget } from '../views';
import './chart.css';
import { drawnSeries, legendOf, valueText, type Figures } from './figures';

/** A bar, point or segment: its label, and its place among the labels and among the series. */
export interface Hit {
  label: string;
  index: number;
  series: number;
}

export interface ChartOptions {
  figures: Figures;
  /** What a screen reader calls a chart that has no title. */
  name?: string;
  /** Called for a click on the drawing, with all that it hit, which may be nothing; and for a label chosen by keyboard. */
  pick?(hits: Hit[], event: Event): void;
  /** Called for the context menu of the drawing, with all that it hit. */
  point?(hits: Hit[], event: Event): void;
  /** Stands in place of a chart without labels. Without it, the empty chart is drawn. */
  emptyText?: string;
  /** Neither moves nor follows the size of its box, as on a page that is printed. */
  isStill?: boolean;
  legendClass?(figures: Figures): string;
  className?: string;
}

/** Figures as a drawing with a legend, and as a table for whoever hears the page or has no pointer. It fills its box. */
export class Chart extends View<ChartOptions> {
  figures = this.options.figures;
  private drawing?: Widget<Figures>;

  constructor(options: ChartOptions) {
    super({ ...options, className: `chart ${options.className ?? ''}` });
  }

  /** Other figures, or the same as another kind. */
  show(figures: Figures) {
    this.figures = figures;
    this.render();
  }

  override template() {
    const { title, labels } = this.figures;
    const { emptyText } = this.options;
    if (emptyText && !labels.length) return emptyState({ text: emptyText });
    return html`
      ${title ? html`<header><h3>${title}</h3>${this.legend()}</header>` : nothing}
      <div class="chart-area">${this.drawn()}${this.table()}</div>
      ${title ? nothing : this.legend()}`;
  }

  private drawn() {
    const el = this.place('drawing', () => this.makeDrawing());
    this.drawing!.show(this.figures);
    return el;
  }

  private legend() {
    const entries = legendOf(this.figures).map(
      ({ label, fill, outline }) => html`<li><i style=${styleMap({ backgroundColor: fill, borderColor: outline })}></i>${label}</li>`,
    );
    return html`<ul class="chart-legend ${this.options.legendClass?.(this.figures)}" aria-hidden="true">${entries}</ul>`;
  }

  private table() {
    const { figures } = this;
    const series = drawnSeries(figures);
    const row = (label: string, index: number) => html`
      <tr>
        <th scope="row">${this.options.pick ? this.pickButton(label, index) : label}</th>
        ${series.map(({ values }) => html`<td>${valueText(values[index], figures)}</td>`)}
      </tr>`;
    return html`
      <div class="chart-figures">
        <table class="veska-table" aria-label=${figures.title ?? this.options.name ?? 'Chart'}>
          <thead><tr><td>${figures.axisTitles?.x}</td>${series.map(({ label }) => html`<th scope="col">${label || 'Value'}</th>`)}</tr></thead>
          <tbody @keydown=${moveFocus}>${figures.labels.map(row)}</tbody>
        </table>
      </div>`;
  }

  /** Tab stops at the first one only, and the arrow keys go on: a year has 365. */
  private pickButton(label: string, index: number) {
    const pick = (event: Event) => this.options.pick!([{ label, index, series: 0 }], event);
    return html`<button type="button" class="button small quiet" tabindex=${index ? -1 : 0} @click=${pick}>${label}</button>`;
  }

  private makeDrawing() {
    this.drawing = new Widget(this.figures, async (el, figures) => (await import('./drawing')).startDrawing(el, figures, this.options));
    this.drawing.el.className = 'chart-drawing';
    return this.drawing;
  }
}

function moveFocus(event: KeyboardEvent) {
  const row = (event.target as Element).closest('tr');
  const next = { ArrowDown: row?.nextElementSibling, ArrowUp: row?.previousElementSibling }[event.key];
  if (!next) return;
  event.preventDefault();
  next.querySelector('button')?.focus();
}
