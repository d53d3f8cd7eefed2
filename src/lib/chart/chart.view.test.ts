/*
 * Draws charts into one region of the page and reads them back in two ways: through the chart
 * package's own register, and through the legend and table beside the canvas. That register is
 * shared by the whole page, so the region is emptied after each test. The last two tests call the
 * figure functions directly and draw nothing.
 */
import { Chart as Drawn } from 'chart.js/auto';
import { afterEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import '../../styles/index.css';
import { Region } from '../views';
import { Chart, chartKinds, type ChartOptions, type Figures } from '.';
import { legendOf, tickText } from './figures';

const figures: Figures = {
  kind: 'bar',
  labels: ['Monday', 'Tuesday', '<b>Friday</b>'],
  series: [
    { label: 'Repairs', values: [4, 9, 2.456] },
    { label: 'Surveys', values: [3, 1, null] },
  ],
};

const region = new Region(document.body.appendChild(document.createElement('div')));
afterEach(() => region.reset());

function show(options: Partial<ChartOptions> = {}) {
  const chart = new Chart({ figures, isStill: true, ...options });
  region.show(chart);
  return chart;
}

const texts = (selector: string) => [...region.el.querySelectorAll(selector)].map(el => el.textContent.trim());
/**
 * The drawing code is imported and its font awaited before a chart exists, so at first there is no
 * canvas to find.
 */
const drawn = () => vi.waitUntil(() => Drawn.getChart(region.el.querySelector('canvas') ?? ''), { timeout: 15_000 });

test.each(chartKinds)('a click on a section of a %s chart tells its label', async kind => {
  const pick = vi.fn();
  show({ figures: { ...figures, kind }, pick });
  const chart = await drawn();
  const position = chart.getDatasetMeta(0).data[1]!.tooltipPosition(true) as { x: number; y: number };
  // A bar's tooltip point lies on its top edge and a hit must intersect the shape, so the click
  // goes two pixels further in.
  await userEvent.click(chart.canvas, { position: { x: position.x, y: position.y + 2 } });
  expect(pick.mock.lastCall?.[0]).toEqual([{ label: 'Tuesday', index: 1, series: 0 }]);
});

test('its figures can be heard, and a label chosen by keyboard', async () => {
  const pick = vi.fn();
  show({ pick, figures: { ...figures, unit: value => `${value}%` } });
  // 2.456 is rounded to 2.46 before the unit is added; null skips the unit and leaves its cell
  // blank.
  expect(texts('tbody tr:last-child > *')).toEqual(['<b>Friday</b>', '2.46%', '']);
  region.el.querySelector('button')!.focus();
  await userEvent.keyboard('{ArrowDown}{Enter}');
  expect(pick.mock.lastCall?.[0]).toMatchObject([{ label: 'Tuesday' }]);
});

test('another kind takes the place of the drawing, and a round legend names the segments', async () => {
  const chart = show({ emptyText: 'No matching results found' });
  await drawn();
  expect(texts('li')).toEqual(['Repairs', 'Surveys']);
  chart.show({ ...figures, kind: 'pie' });
  // A change of kind destroys the old chart and draws anew, so one left behind would add a second
  // type here.
  await expect.poll(() => Object.values(Drawn.instances).map(one => one.getDatasetMeta(0).type)).toEqual(['pie']);
  expect(texts('li')).toEqual(figures.labels);

  chart.show({ ...figures, labels: [] });
  expect(texts('p')).toEqual(['No matching results found']);
  await expect.poll(() => Object.keys(Drawn.instances)).toEqual([]);
});

test('on paper a chart is drawn for the width of a sheet, and on the screen for its room again', async () => {
  region.el.style.width = '1000px';
  show();
  const chart = await drawn();
  // The handlers run within dispatchEvent, which returns true unless the event is cancelled, so
  // each width is read just after its resize.
  const widths = ['beforeprint', 'afterprint'].map(event => window.dispatchEvent(new Event(event)) && chart.width);
  expect(widths).toEqual([640, 1000]);
});

test('no two neighbours in a round chart have one colour, also where the figures bring theirs', () => {
  const labels = ['Mo', 'Tu', 'We', 'Th', 'Fr', 'Sa', 'Su'];
  const given = ['red', 'blue', 'green', 'black', 'grey', 'pink', 'red'];
  for (const colours of [undefined, given]) {
    const fills = legendOf({ kind: 'pie', labels, colours, series: [] }).map(({ fill }) => fill);
    // For the first fill, at(-1) is the last one, which closes the ring: with red given at both
    // ends, the last becomes --series-3.
    expect(fills.filter((fill, at) => fill === fills.at(at - 1))).toEqual([]);
  }
});

test('an axis writes only whole numbers', () => {
  expect([0, 0.5, 1, 2.5].map(value => tickText(value, { ...figures, unit: dollars => `$${dollars}` }))).toEqual(['$0', '', '$1', '']);
});
