/*
 * Mounts dashboard tiles in a real browser and checks what they draw and which addresses they ask
 * for. `start` connects a server with one fixed answer, writes a tile's markup into the shared
 * area and renders it. The array it returns keeps growing with later requests, which is why tests
 * press something and then poll. The area and the vent are shared by the tests, so the area is
 * emptied after each one, while a connection lasts until the next `connect`.
 */
import { afterEach, expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import '../../../entities';
import { appSettings, configure } from '../../../lib/config';
import { connect, Emitter, listOf, vent } from '../../../lib/data';
import { destroyContentArea, renderContentArea } from '../../../lib/shell';
import { register } from '../../../lib/shell/features';
import { TimelineItemView } from '../../../lib/timeline';
import { runTilesWith } from '../../../lib/views/content';
import '../../../styles/index.css';
import { Core } from '../../feature';

const area = document.body.appendChild(document.createElement('div'));
const texts = (selector: string) => [...area.querySelectorAll(selector)].map(el => el.textContent.trim());
/**
 * Builds a tile's markup with its options as JSON in a script element. The page tile id is a
 * parameter so that a tile nested in another can have a different one.
 */
const element = (slug: string, id: number, options = {}) =>
  `<div class="veska-tile" data-tile-type="${slug}" data-page-tile-id="${id}" data-feature-tile-id="9">
    <script type="application/json">${JSON.stringify(options)}</script><div id="veskaTileInner${id}"></div>
  </div>`;

// Both run once, before the first test: `start` relies on them to turn markup into running tiles.
register(Core);
runTilesWith({ renderContentArea, destroyContentArea });
// Tiles that outlived their test would go on hearing the shared vent in the next one.
afterEach(() => destroyContentArea(area));

/** Starts a tile against a server that gives one answer to everything. Returns the addresses that are asked. */
async function start(slug: string, options = {}, answer: unknown = [], status = 200) {
  // Handed out by reference, so requests made after the start show up in it as well.
  const asked: string[] = [];
  connect({
    session: { origin: () => '', headers: () => ({}) },
    send(address) {
      asked.push(address);
      return Response.json(answer, { status });
    },
  });
  area.innerHTML = element(slug, 1, options);
  await renderContentArea(area);
  return asked;
}

const week = { labels: ['05-03-2040 Mon'], title: 'All' };

// The first case has no labels or numbers at all. The second has a label and a breakdown but no
// '-1' series, the only one that a pie draws, so it ends up empty too.
test.each([
  ['no data', { default_graph_type: 'bar' }, {}],
  ['a pie without its series', { default_graph_type: 'pie' }, { ...week, numbers: { Repairs: [1] } }],
])('a document chart with %s says so', async (_, model, data) => {
  await start('core_document_dashboard_tile', { model, data });
  expect(area.textContent).toContain('No matching results found');
});

test('without a metric and with an unknown kind, bars are drawn and no round chart is offered', async () => {
  // A null metric has no series for a round chart, and the unknown 'cloud' falls back to bars.
  const model = { id: 9, metric: null, default_graph_type: 'cloud', time_unit: 'days', number_of_entries_displayed: 7, reference: 'icon' };
  const asked = await start('core_document_dashboard_tile', {
    model,
    data: { ...week, numbers: { b: [1], 10: [2], '-1': ['3'], 3: [4] } },
  });
  expect([...area.querySelectorAll('.graph-types button')].map(el => el.ariaLabel)).toEqual(['Bar', 'Line', 'Radar']);
  // Object keys that are whole numbers come first, in ascending order, and the others follow as
  // written. That gives 3, 10, b and '-1', the last of which appears under the title 'All'.
  expect(texts('.bar-legend li')).toEqual(['3', '10', 'b', 'All']);
  // Settings and figures both came with the options, so there was nothing to fetch.
  expect(asked).toEqual([]);

  // The label '05-03-2040 Mon' is cut at the space to give the start date. The null metric drops
  // out of the address, and the reference 'icon' becomes `expand`.
  area.querySelector<HTMLElement>('.chart-figures button')!.click();
  await expect.poll(() => asked.length).toBeTruthy();
  expect(asked[0]).toContain('?CoreDocument_start_date=05-03-2040&CoreDocument_time_unit=days&CoreDocument_entries=7&expand=icon&');
});

test('a chart that cannot be read shows the reason', async () => {
  // With empty options the tile has to fetch its figures, and so meets the 403.
  await start('core_document_entity_tile', {}, { message: 'This is for administrators only.' }, 403);
  expect(texts('.failed p')[0]).toContain('This is for administrators only.');
});

test("an entity chart sends its filters back, and an entry's values stand under their headings", async () => {
  const filters = {
    metric: 'cumulativeFieldValueOverTime',
    metric_title: 'Beds',
    number_of_entries_displayed: 5,
    time_unit: '7',
    date_flag: '30',
    table: 'stays',
    timeAttributeLabel: 'created',
    attributes: ['first_name', 'room'],
    entities_or_attributes: ['a', 'b'],
  };
  const data = { filters, default_graph_type: 'line', data: { labels: ['21-07-2015'], datasets: [{ label: 'Beds', data: [1] }] } };
  const entry = { id: 4, created: '2015-07-21 10:00:00', room: 'A1', name: 'Stay', first_name: '<b>Mia' };
  const asked = await start('core_document_entity_tile', { data }, [entry]);
  // Two attributes rule out the round kinds, which leaves three buttons to drag.
  expect(area.querySelectorAll('[draggable]')).toHaveLength(3);

  area.querySelector<HTMLElement>('.chart-figures button')!.click();
  // The tag in `<b>Mia` has to appear as text, not as markup. The attributes stand between the
  // name and the time, and 2015-07-21 10:00:00 is shown as 21-07-2015 10:00.
  await expect.poll(() => texts('tbody td')).toEqual(['Stay', '<b>Mia', 'A1', '21-07-2015 10:00']);
  expect(texts('th')).toEqual(['Name', 'First name', 'Room', 'Created']);
  // The sort keys carry the table from the filters, 'stays', before each field.
  expect([...area.querySelectorAll('th')].map(th => th.dataset.sortKey).join()).toBe(
    'stays.name,stays.first_name,stays.room,stays.created',
  );
  // A running total counts everything before a date too, so the note says "up to".
  expect(texts('.note-view')[0]).toMatch(/entry up to the date selected\.$/);
  // Lists are joined with a bar, the missing attribute is sent as the word null, and the date flag
  // '30' goes out as month.
  expect(asked[0]).toContain(
    '?CoreDocument_created=21-07-2015&date_flag=month&metric=cumulativeFieldValueOverTime&attribute=null&number_of_entries_displayed=5' +
      '&table=stays&timeAttributeLabel=created&time_unit=7&entities_or_attributes=a|b&metric_title=Beds&assoc_flag=false' +
      '&default_graph_type=line&expand=all&flag=table&',
  );
});

test('a pie of two attributes is drawn as bars, which show both', async () => {
  const datasets = ['Repairs', 'Loads'].map(label => ({ label, data: [1] }));
  // There is data for a round chart as well, so it is the two attributes that keep the pie from
  // being drawn.
  const figures = { data: { labels: ['21-07-2015'], datasets }, round_chart_data_collection: [{ label: '21-07-2015', value: 1 }] };
  await start('core_document_entity_tile', {
    data: { ...figures, default_graph_type: 'pie', filters: { attributes: ['Repairs', 'Loads'] } },
  });
  expect(area.querySelector('.chart')?.textContent).toMatch(/Repairs.*Loads/s);
  expect(area.querySelector('.graph-types [aria-pressed=true]')?.ariaLabel).toBe('Bar');
});

test('the context menu of a section hands it over and leaves the chart, and its graph can be asked for', async () => {
  const figures = { default_graph_type: 'pie', data: {}, round_chart_data_collection: [{ label: '21-07-2015', value: 1 }] };
  const asked = await start('core_document_entity_tile', { data: { ...figures, filters: { attributes: ['room'] } } });
  // Plays the part of a listener elsewhere on the page: it gets the hits and a function, and asks
  // that function for the graph.
  const host = new Emitter().listenTo(vent, 'trigger:chart:onContextMenu', (_, ask) => ask({ flag: 'graph', attribute: 'room' }));
  // The canvas may not be there or not be drawn yet, so the event is sent again and again until a
  // request is seen. The point lies 20 pixels right of the centre, within the single segment that
  // fills the circle.
  await vi.waitUntil(
    () => {
      const canvas = area.querySelector('canvas');
      const { x, y, width, height } = canvas?.getBoundingClientRect() ?? new DOMRect();
      canvas?.dispatchEvent(new MouseEvent('contextmenu', { clientX: x + width / 2 + 20, clientY: y + height / 2 }));
      return asked.length;
    },
    { timeout: 10_000 },
  );
  // The vent outlives this test, so the listener has to be taken off by hand.
  host.stopListening();
  expect(asked[0]).toMatch(/\?CoreDocument_created=21-07-2015&attribute=room&.*&flag=graph&/);
  // Asking through the context menu must not open the table that an ordinary press opens.
  expect(area.querySelector('.veska-table-view')).toBeNull();
});

test('a document chart is drawn again when a tab that holds it is shown', async () => {
  await start('core_document_dashboard_tile', { model: {}, data: { ...week, numbers: { '-1': [1] } } });
  const first = area.querySelector('.chart');
  // The head does not contain the tile, so the same element stays. The second event names the
  // area, wrapped in an array, and brings a new chart.
  vent.trigger('trigger:admin:sheetBuilder:changeTab', document.head);
  expect(area.querySelector('.chart')).toBe(first);
  vent.trigger('trigger:admin:sheetBuilder:changeTab', [area]);
  expect(area.querySelector('.chart')).not.toBe(first);
});

test('a dashboard that holds itself is fetched once', async () => {
  // Each request is answered with a dashboard that contains the same tile again. The inner one has
  // to refuse before it fetches, or the list of addresses would grow.
  const asked = await start('core_dashboard_display_tile', {}, { id: 1, html: element('core_dashboard_display_tile', 2) });
  await expect.element(page.getByText('The dashboard cannot be shown inside itself.')).toBeVisible();
  expect(asked).toEqual(['/feature/core/coreplugin/api/0?CorePlugin_name=Core&expand=html']);
});

test("a to-do's address is shortened, and a script is no link", async () => {
  // The part before the letters has 20 characters, so the address has 36, one more than the 35
  // that are kept.
  const long = `https://example.org/${'a'.repeat(16)}`;
  const todos = ['javascript:alert(1)', long, null].map((url, index) => ({ id: index + 1, url }));
  await start('core_setup_todo_dashboard_tile', {}, todos);
  await expect.poll(() => texts('[data-th=Url]')).toEqual(['javascript:alert(1)', `${long.slice(0, 35)}...`, '']);
  // The link still leads to the full address, though its text is cut.
  expect([...area.querySelectorAll('a')].map(({ href }) => href)).toEqual([long]);
});

test.each([
  ['was done, also where the list cannot be read again,', 200, 'Setup todo has been successfully saved'],
  ['somebody has deleted', 404, 'It is gone.'],
])('a to-do that %s leaves the table, which says so', async (_, status, message) => {
  await start('core_setup_todo_dashboard_tile', {}, [{ id: 1, name: 'Logos' }]);
  // Replaces the server once the list is loaded. Saving the to-do gets the status of the case and
  // everything else fails, so the row cannot have gone because of a fresh list.
  connect({
    send: address => (address.includes('/api/1') ? Response.json({ id: 1, message }, { status }) : Response.json({}, { status: 500 })),
  });
  await page.getByRole('button', { name: 'Mark Done' }).click();
  await expect.element(page.getByText(message)).toBeVisible();
  await expect.element(page.getByText('Logos')).not.toBeInTheDocument();
});

test('to-dos are asked for at the same address on a page of the administration', async () => {
  configure({ isBackend: true });
  // The setting is global and would reach the tests that follow.
  onTestFinished(() => void configure({ isBackend: false }));
  const asked = await start('core_setup_todo_dashboard_tile');
  expect(asked[0]).toContain('/feature/core/coresetuptodo/api?CoreSetupTodo_is_active=1&');
});

test("a message shows its network and date, and leads to the site's page there", async () => {
  appSettings.social = { instagram_page: 'https://example.org/us' };
  // Network 3 has a picture and a page to lead to. The unknown '9' gets the general picture, no
  // link and, without a date, an empty cell.
  const messages = [
    { id: 1, social_network: 3, published: '05-03-2017 14:07:09' },
    { id: 2, social_network: '9' },
  ];
  await start('core_social_todo_dashboard_tile', {}, messages);
  await expect.poll(() => texts('[data-th=Date]')).toEqual(['Mar 5th 2017 14:07', '']);
  expect([...area.querySelectorAll('img')].map(img => [img.getAttribute('src'), img.closest('a')?.href])).toEqual([
    ['/img/social/instagram_50.png', 'https://example.org/us'],
    ['/img/social/unknown_50.png', undefined],
  ]);
});

test('a timeline can list its items too', () => {
  // A relative schedule counts in seconds: 86,400 is one day, which puts the reminder for the
  // entry of 4 March on 5 March.
  const _reminders = [{ id: 1, message: 'Tell them', _reminder_schedules: [{ id: 1, type: 'Relative', date: 86_400 }] }];
  const collection = listOf('Core.Timeline', [{ id: 1, name: 'Drill', action: 'planned', date: '2021-03-04 10:00:00', _reminders }]);
  area.replaceChildren(new TimelineItemView({ collection, reminders: listOf('Core.Reminder'), showListView: true }).render().el);
  // The later date stands first, so the reminder comes before its own entry.
  expect(texts('li.reminder span, li.timeline[data-action=planned] span')).toEqual(['05/03/2021', 'Tell them', '04/03/2021', 'Drill']);
});

test('a busy timeline stays low, with the latest on top, and an entry that is pressed says everything', async () => {
  // Forty entries share one moment and a 41st, with id 40, is a day later, so that one has to be
  // on top.
  const busyDay = Array.from({ length: 40 }, (_, id) => ({ id, name: 'Door', description: 'It closes.', date: '2021-03-04 10:00:00' }));
  await start('core_timeline_tile', {}, { _timeline: [...busyDay, { id: 40, name: 'Drill', date: '2021-03-05 10:00:00' }] });
  // Gives the ids of the entries that end above the lower edge of the frame.
  const inFrame = () => {
    const { top, height } = area.querySelector('.timeline-frame')!.getBoundingClientRect();
    return [...area.querySelectorAll('li')].filter(li => li.getBoundingClientRect().bottom < top + height).map(li => li.dataset.id);
  };
  expect(inFrame().length).toBeLessThan(12);
  expect(inFrame()).toContain('40');
  const description = area.querySelector('li .description')!;
  // The description is in the document all along, and the style sheet clips it until its parent
  // has the focus. This is why the styles are imported.
  expect(getComputedStyle(description).clipPath).not.toBe('none');
  description.parentElement!.focus();
  expect(getComputedStyle(description).clipPath).toBe('none');
});
