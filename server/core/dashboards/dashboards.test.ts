/*
 * Checks the dashboard charts against a seeded test server, above all that a figure and the
 * entries listed behind it agree. Most tests start from site(), which stores the reported hours,
 * then save a tile with chart() and read its labels, figures and filters. Those labels and filters
 * go into the drill-down queries that entries() sends, so both sides are worked out from the same
 * rows. Expected numbers are sums over the reported table, so a row added there changes several
 * tests.
 */
import dayjs from 'dayjs';
import { expect, it } from 'vitest';
import '../../../src/entities';
import { closerDrillDown, mainDrillDown } from '../../../src/core/dashboards/entity-queries';
import { parseQueryParams, recordOf, type QueryParams } from '../../../src/lib/data';
import type { EntityName, Row } from '../../../src/lib/entity';
import { serverForTest } from '../../testing';
import { labelOf, lastPeriods } from './periods';

/** Hours, by how many years ago they were reported. Years, so that midnight does not pass during the test. */
const reported: [yearsAgo: number, hours: unknown, finished?: number][] = [
  [5, 10],
  [2, '4'],
  [1, { text: '2' }],
  [1, 2],
  [1, { value: 5 }],
  [1, { text: '3 or so' }],
  [1, 99, 0],
];

/**
 * Signs in as an administrator before it seeds, and a test that needs another user switches later
 * with the returned helper.
 */
function site() {
  const test = serverForTest();
  const { seed, request } = test;
  test.as('admin@example.com');
  const content_area_id = seed.insert('Core.ContentArea', { name: 'Repairs' });
  const instance_id = seed.insert('Core.Document', { name: 'Repair', content_area_id });
  // Both versions share one content area. The chart takes the name from the document that
  // instance_id points to, so the counts appear under Repair and not under this name.
  seed.insert('Core.Document', { name: 'Damage, as it was called', content_area_id, instance_id, version: 1 });
  for (const [yearsAgo, data, finished = 1] of reported) {
    // The last second of a year, so a period that ends too early would lose the row or move it to
    // the next year.
    const created = `${dayjs().year() - yearsAgo}-12-31 23:59:59`;
    const submission_id = seed.insert('Core.Submission', { content_area_id, finished, created });
    seed.insert('Core.SubmissionData', { submission_id, question_name: 'Hours', data });
  }
  return {
    ...test,
    // Saves a new tile on each call, together with its placement, and fetches its figures by the
    // id of that placement.
    async chart(name: EntityName, settings: Row) {
      const { page_tile_id } = seed.save(name, { ...settings, _page_tile_id: { content_area_id } });
      return (await request('GET', `/admin/core/${name.replace('.', '').toLowerCase()}/data/${page_tile_id}`)).body;
    },
    // Page 1 is set after the query is spread, so it wins over a page in the query.
    entries: (query: QueryParams) => request('GET', `/feature/core/coredocument/api${parseQueryParams({ ...query, page: 1 })}`),
  };
}

// The fixed moment is ten minutes into a Thursday, and the day, week and month that have just
// begun count as the last period. 2040 is a leap year, so the day before is 29 February, and weeks
// start on Monday, here 27 February.
it.each([
  ['day', '28-02-2040 29-02-2040 01-03-2040'],
  ['week', '13-02-2040 20-02-2040 27-02-2040'],
  ['month', '01-01-2040 01-02-2040 01-03-2040'],
] as const)('the last three periods of a %s', (unit, starts) => {
  expect(lastPeriods(unit, 3, dayjs('2040-03-01 00:10')).map(labelOf).join(' ')).toBe(starts);
});

it('a bar counts the finished submissions of its period, and its drill-down lists just those, to administrators', async () => {
  const { chart, entries, as } = site();
  const { labels, numbers } = await chart('Core.DocumentDashboardTile', { time_unit: 'years', number_of_entries_displayed: 3 });
  // Last year has five reported rows, of which the one with 99 hours is unfinished, leaving 4. The
  // text "3 or so" still counts here, because submissions are counted and not numbers. The row
  // from five years ago lies before the three periods.
  expect(numbers).toEqual({ '-1': [1, 4, 0], Repair: [1, 4, 0] });
  const behind = (label: string) => entries({ CoreDocument_start_date: label, CoreDocument_time_unit: 'years' });
  for (const [index, label] of labels.entries()) expect((await behind(label)).body.items).toHaveLength(numbers['-1'][index]);

  // A negative number of periods gives an empty chart and no error.
  expect((await chart('Core.DocumentDashboardTile', { number_of_entries_displayed: -3 })).labels).toEqual([]);
  expect((await behind('someday')).status).toBe(400);
  // From here on requests come from a resident, so this stays last. The query refused below is one
  // that the administrator could run.
  as('resident@example.com');
  expect((await behind(labels[1])).status).toBe(403);
});

// The columns are the metric, its values for three years, and the answers behind the middle one.
// Last year has 2, 2 and 5, while "3 or so" and the unfinished 99 are left out: total 9, average
// 3, most common 2. The running total starts from the 10 of five years ago, so it goes 10 + 4 =
// 14, then 23, and its drill-down reaches back to that 10. In a year without answers a total is 0,
// the others null.
it.each([
  ['regularFieldValueOverTime', [4, 9, 0], '2 2 5'],
  ['cumulativeFieldValueOverTime', [14, 23, 23], '10 2 2 4 5'],
  ['averageFieldValueOverTime', [4, 3, null], '2 2 5'],
  ['maxFieldValueOverTime', [4, 5, null], '2 2 5'],
  ['minFieldValueOverTime', [4, 2, null], '2 2 5'],
  ['commonFieldValueEntityAttributeTile', [4, 2, null], '2 2 5'],
])('%s is worked out from the answers that both of its drill-downs list', async (metric, values, listed) => {
  const { chart, entries } = site();
  const settings = { metric, time_unit: '365', number_of_entries_displayed: 3, default_graph_type: 'bar', attributes: 'Hours' };
  const { data, filters } = await chart('Core.DocumentEntityTile', settings);
  expect(data.datasets[0].data).toEqual(values);
  for (const { query } of [mainDrillDown(data.labels[1], filters, 'bar'), closerDrillDown(data.labels[1], filters)]) {
    const items: Row[] = (await entries(query)).body.items;
    // Answers come back as numbers or texts, depending on how they were stored, so they are
    // compared as texts. Sorting as texts puts 10 before 2.
    expect(
      items
        .map(entry => String(entry.Hours))
        .sort()
        .join(' '),
    ).toBe(listed);
  }
});

it('a question is charted whose name has a comma, and what cannot be charted is called so', async () => {
  const { chart, seed } = site();
  const submission_id = seed.insert('Core.Submission', { finished: 1, created: `${dayjs().year() - 1}-06-01 12:00:00` });
  seed.insert('Core.SubmissionData', { submission_id, question_name: 'Hours, with travel', data: 7 });
  // The 7 in this answer must not be charted: a choice has neither text nor value, so its whole
  // JSON is looked at, and that is no number.
  seed.insert('Core.SubmissionData', { submission_id, question_name: 'Room', data: { id: 7, option: 'Twin' } });
  const settings = { metric: 'maxFieldValueOverTime', time_unit: '365', number_of_entries_displayed: 2, default_graph_type: 'bar' };
  // Split at commas this makes five parts. The first two together are a known question, so they
  // are taken as one name before the plain Hours is matched.
  const { data, filters } = await chart('Core.DocumentEntityTile', { ...settings, attributes: 'Hours, with travel, Hours, Room, Days' });
  expect(data.datasets).toMatchObject([
    { label: 'Hours, with travel', data: [7, null] },
    { label: 'Hours', data: [5, null] },
  ]);
  expect(filters.metric_title).toContain('Only numbers are charted, and no answer to "Room" is one. No question is called "Days"');
});

it('an entry has all answers that its figure counts, under the name that the chart has for their question', async () => {
  const { chart, entries, seed } = site();
  const submission_id = seed.insert('Core.Submission', { finished: 1, created: `${dayjs().year()}-01-01 00:00:00` });
  // Two answers of one submission to the same question: the figure adds them to 9, and the entry
  // joins them as "4, 5".
  for (const data of [4, { value: 5 }]) seed.insert('Core.SubmissionData', { submission_id, question_name: 'Hours', data });
  const settings = { metric: 'regularFieldValueOverTime', time_unit: '365', number_of_entries_displayed: 1, default_graph_type: 'bar' };
  // The tile spells the name in lower case, and both the label and the key of the entry keep that
  // spelling.
  const { data, filters } = await chart('Core.DocumentEntityTile', { ...settings, attributes: 'hours' });
  expect(data.datasets).toMatchObject([{ label: 'hours', data: [9] }]);
  expect((await entries(mainDrillDown(data.labels[0], filters, 'bar').query)).body.items).toMatchObject([{ hours: '4, 5' }]);
});

it('a chart and its entries go on where the next version of a document calls the question something else, and leave its namesakes out', async () => {
  const { chart, entries, seed } = site();
  const content_area_id = seed.insert('Core.ContentArea', { name: 'Repairs, version 2' });
  const ask = (name: string, instance_id?: number): number =>
    seed.save('Core.TextFieldQuestionTile', { name, _page_tile_id: { content_area_id, instance_id } }).page_tile_id;
  // The inner call places Hours, and the first Time spent is its next version through instance_id.
  // The second Time spent is a question of its own that only shares the name.
  const [renamed, namesake] = [ask('Time spent', ask('Hours')), ask('Time spent')];
  const submission_id = seed.insert('Core.Submission', { finished: 1, created: `${dayjs().year()}-01-01 00:00:00` });
  // Both answers carry the same question name, so only page_tile_id tells them apart.
  const answer = (page_tile_id: number, text: string) =>
    seed.insert('Core.SubmissionData', { submission_id, page_tile_id, question_name: 'Time spent', data: { text } });
  answer(renamed, '3');
  answer(namesake, '40');
  const settings = { metric: 'regularFieldValueOverTime', time_unit: '365', number_of_entries_displayed: 2, default_graph_type: 'bar' };
  const { data, filters } = await chart('Core.DocumentEntityTile', { ...settings, attributes: 'Hours' });
  // The 3 continues Hours under its new name, and the 40 of the namesake stays out.
  expect(data.datasets).toMatchObject([{ label: 'Hours', data: [9, 3] }]);
  expect((await entries(mainDrillDown(data.labels[1], filters, 'bar').query)).body.items).toMatchObject([{ Hours: '3' }]);

  // Once Time spent is charted itself, it no longer counts towards Hours. It takes all answers
  // under its name, 3 + 40 = 43, and Hours has 0 this year.
  const both = await chart('Core.DocumentEntityTile', { ...settings, attributes: 'Hours, Time spent' });
  expect(both.data.datasets).toMatchObject([{ data: [9, 0] }, { data: [0, 43] }]);
});

it('a document entity tile is placed without attributes, but not changed to none', async () => {
  const { as, seed } = serverForTest();
  as('admin@example.com');
  const tile = recordOf('Core.DocumentEntityTile');
  const content_area_id = seed.insert('Core.ContentArea', { name: 'Dashboard' });
  await tile.save({ ...tile.entity.tile!.createValues, _page_tile_id: { content_area_id } });
  await tile.save({ attributes: 'Hours' });
  // Looks for an error at the attributes field, so a refusal for another reason would not pass.
  // Its wording is left open.
  await expect(tile.save({ attributes: '' })).rejects.toMatchObject({ errors: { attributes: expect.anything() } });
});
