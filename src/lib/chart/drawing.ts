import { Chart, type ChartConfiguration, type ChartDataset, type TooltipItem } from 'chart.js/auto';
import { shortened } from '../text';
import type { Running } from '../views';
import type { ChartOptions } from './chart';
import { drawnSeries, isRound, legendOf, tickText, valueText, type ChartKind, type Figures } from './figures';

/** A canvas knows no custom properties: they are worked out where the chart stands. */
type Resolve = (colour: string) => string;

/** In little room, one long name would have the package slant all labels, or leave most of them out. The tip has it whole. */
const longestLabel = 18;

/** Broken at the space that leaves the longer line shortest. */
function inTwoLines(label: string) {
  const ways = [...label.matchAll(/ /g)].map(({ index }) => [label.slice(0, index), label.slice(index + 1)]);
  const longest = (lines: string[]) => Math.max(...lines.map(line => line.length));
  return ways.reduce((best, way) => (longest(way) <= longest(best) ? way : best), [label]);
}

/** Room for a label of two short lines under its bars, in pixels. */
const labelWidth = 64;

/** On paper a canvas keeps what it had on the screen. Drawn for a sheet, its words stay readable; the style sheet fits it in. */
const onPaper = [640, 360] as const;

export async function startDrawing(el: HTMLElement, first: Figures, { pick, point, isStill }: ChartOptions): Promise<Running<Figures>> {
  const { fontFamily: family } = getComputedStyle(el);
  // A canvas is not drawn again when its font arrives. Without the font, the next of the family serves.
  await Promise.allSettled([document.fonts.load(`500 13px ${family || 'sans-serif'}`)]);
  Object.assign(Chart.defaults.font, { family, size: 13, weight: 500 });

  const canvas = el.appendChild(Object.assign(document.createElement('canvas'), { ariaHidden: 'true' }));
  const resolve: Resolve = colour => colour.replace(/var\((--[\w-]+)\)/, (_, name) => getComputedStyle(el).getPropertyValue(name));
  let figures = first;
  let chart = draw();

  function draw() {
    if (isStill) Object.assign(canvas, { width: el.clientWidth, height: el.clientHeight });
    return new Chart(canvas, configurationOf(figures, resolve, isStill));
  }

  function hitsOf(event: Event) {
    const found = chart.getElementsAtEventForMode(event, 'nearest', { intersect: true }, true);
    return found.map(({ index, datasetIndex }) => ({ label: figures.labels[index]!, index, series: datasetIndex }));
  }

  if (point) canvas.addEventListener('contextmenu', event => point(hitsOf(event), event));
  if (pick) {
    canvas.addEventListener('click', event => pick(hitsOf(event), event));
    canvas.addEventListener('pointermove', event => canvas.classList.toggle('can-pick', hitsOf(event).length > 0));
  }

  const ended = new AbortController();
  window.addEventListener('beforeprint', () => chart.stop().resize(...onPaper), { signal: ended.signal });
  window.addEventListener('afterprint', () => chart.resize(), { signal: ended.signal });

  return {
    show(next) {
      const isSameKind = next.kind === figures.kind;
      figures = next;
      if (isSameKind) {
        const { data, options } = configurationOf(figures, resolve, isStill);
        Object.assign(chart, { data, options }).update('none');
      } else {
        chart.destroy();
        chart = draw();
      }
    },
    destroy() {
      ended.abort();
      chart.destroy();
    },
  };
}

function configurationOf(figures: Figures, resolve: Resolve, isStill = false) {
  const { kind } = figures;
  const moves = !isStill && !matchMedia('(prefers-reduced-motion: reduce)').matches;
  return {
    type: kind === 'polar' ? 'polarArea' : kind,
    data: { labels: [...figures.labels], datasets: datasetsOf(figures, resolve) },
    options: {
      responsive: !isStill,
      maintainAspectRatio: false,
      animation: moves && { duration: 300, easing: 'easeOutQuart', animateRotate: false, animateScale: false },
      interaction: kind === 'bar' || kind === 'line' ? { mode: 'index', intersect: false } : { mode: 'nearest' },
      plugins: { legend: { display: false }, tooltip: tooltipOf(figures, resolve) },
      scales: scalesOf(figures, resolve),
      ...(kind === 'doughnut' && { cutout: '62%' }),
      ...(isRound(kind) && { layout: { padding: 12 } }),
    },
  } as ChartConfiguration; // The package types each kind apart, and this serves all six.
}

const looks: { [Kind in ChartKind]: object } = {
  bar: { borderWidth: 1, borderRadius: { topLeft: 5, topRight: 5 }, categoryPercentage: 0.72, barPercentage: 0.92, maxBarThickness: 72 },
  line: { borderWidth: 2.5, tension: 0.15, pointRadius: 3.5, pointHitRadius: 14 },
  radar: { borderWidth: 2.5, fill: false, pointRadius: 3.5, pointHitRadius: 14 },
  pie: { borderWidth: 3 },
  doughnut: { borderWidth: 3, borderRadius: 7 },
  polar: { borderWidth: 3 },
};

function datasetsOf(figures: Figures, resolve: Resolve): ChartDataset[] {
  const legend = legendOf(figures);
  const round = isRound(figures.kind);
  return drawnSeries(figures).map(({ label, values }, at) => {
    const fill = round ? legend.map(entry => resolve(entry.fill)) : resolve(legend[at]!.fill);
    const barEdge = figures.kind === 'bar' && resolve('var(--bar-edge)'); // Set where the system's ground may be as dark as a bar.
    const outline = barEdge || resolve(round ? 'var(--paper)' : legend[at]!.outline);
    const colours = { backgroundColor: fill, hoverBackgroundColor: fill, borderColor: outline, hoverBorderColor: outline };
    return { label, data: [...values], ...colours, ...looks[figures.kind] };
  });
}

function tooltipOf(figures: Figures, resolve: Resolve) {
  const namesSeries = drawnSeries(figures).length > 1;
  const line = ({ dataset, dataIndex, raw }: TooltipItem<'bar'>) =>
    [namesSeries ? dataset.label : figures.labels[dataIndex], valueText(raw as number, figures)].filter(Boolean).join(': ');
  return {
    backgroundColor: resolve('var(--ink)'),
    titleColor: resolve('var(--paper)'),
    bodyColor: resolve('var(--paper)'),
    padding: 12,
    cornerRadius: 10,
    boxPadding: 6,
    boxWidth: 10,
    boxHeight: 10,
    bodySpacing: 4,
    callbacks: { title: ([item]: TooltipItem<'bar'>[]) => (namesSeries && item ? figures.labels[item.dataIndex] : ''), label: line },
  };
}

function scalesOf(figures: Figures, resolve: Resolve) {
  const { kind, labels, axisTitles, hasGrid = true, beginsAtZero: beginAtZero = true } = figures;
  const [ink, color, line] = ['var(--ink)', 'var(--ink-quiet)', 'var(--line)'].map(resolve);
  const title = (text?: string) => ({ display: !!text, text, color: ink, font: { weight: 700 } });
  const grid = { display: hasGrid, color: line, drawTicks: false };
  const ticks = { color, padding: 8, maxTicksLimit: 9, callback: (value: number) => tickText(value, figures) };

  if (kind === 'pie' || kind === 'doughnut') return {};
  if (kind === 'radar' || kind === 'polar') {
    // A polar chart's segments would cover the numbers, which need their own ground there.
    const numbers =
      kind === 'polar' ? { ...ticks, color: ink, z: 1, backdropColor: resolve('var(--paper)') } : { ...ticks, showLabelBackdrop: false };
    return { r: { beginAtZero, grid, angleLines: { color: line }, pointLabels: { color }, ticks: numbers } };
  }

  function labelAt(this: { chart: Chart }, index: number) {
    const room = this.chart.width / labels.length;
    const label = shortened(labels[index] ?? '', Math.max(longestLabel, Math.floor(room / 4)));
    // In two lines where that makes it fit. In less room the package slants it, for which one line is better.
    return room > labelWidth && label.length * 8 > room * 0.9 ? inTwoLines(label) : label;
  }
  return {
    x: {
      grid: { display: false },
      border: { color: line },
      title: title(axisTitles?.x),
      ticks: { color, maxRotation: 90, callback: labelAt },
    },
    y: { beginAtZero, grid, border: { display: false }, title: title(axisTitles?.y), ticks },
  };
}
