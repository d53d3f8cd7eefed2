import { allEntities } from '../../../src/lib/entity';
import type { Database, Row } from '../../database';
import { Problem } from '../../problem';
import { joined, sql, tableOf, type Sql } from '../../sql';
import { createdIn, labelOf, lastPeriods, unitNamed, type Period } from './periods';

const colours = ['#5b4be0', '#12a594', '#f2a516', '#e5487f', '#2b9be8', '#6b7089', '#8c4a1c'];
const mostSeries = 5;

export const cumulative = 'cumulativeFieldValueOverTime';

/** Each is a statement on `answers`, the rows of one column `value`. */
const metrics = new Map<string, { title: string; of(answers: Sql): Sql }>([
  ['regularFieldValueOverTime', { title: 'Total', of: answers => sql`SELECT total(value) FROM ${answers}` }],
  [cumulative, { title: 'Running total', of: answers => sql`SELECT total(value) FROM ${answers}` }],
  ['averageFieldValueOverTime', { title: 'Average', of: answers => sql`SELECT avg(value) FROM ${answers}` }],
  ['maxFieldValueOverTime', { title: 'Highest', of: answers => sql`SELECT max(value) FROM ${answers}` }],
  ['minFieldValueOverTime', { title: 'Lowest', of: answers => sql`SELECT min(value) FROM ${answers}` }],
  [
    'commonFieldValueEntityAttributeTile',
    { title: 'Most common', of: answers => sql`SELECT value FROM ${answers} GROUP BY value ORDER BY count(*) DESC, value LIMIT 1` },
  ],
]);

/** SQL on the table of answers: a plain answer, and what a text, a point on a scale or a slider holds. */
export const plainAnswer = sql`coalesce(data ->> '$.text', data ->> '$.value', data ->> '$')`;

/**
 * The number that an answer is, which may be stored as a text, or else NULL. An index holds it ready.
 * Not parsed are long answers, such as photos, and what an older data folder holds as plain texts.
 */
export const numberAnswered = sql`CASE
  WHEN length(data) < 100 AND json_valid(data)
    AND ${plainAnswer} GLOB '*[0-9]*' AND ${plainAnswer} NOT GLOB '*[^0-9.-]*' AND ${plainAnswer} NOT GLOB '?*-*'
  THEN ${plainAnswer} + 0 END`;
export const isNumber = sql`${numberAnswered} IS NOT NULL`;

/** A name is looked for with up to so many parts between commas. */
const mostParts = 10;

/** The questions that a tile names, with commas between them. A name may hold commas itself, so the longest that is one counts. */
export function attributesOf(database: Database, settings: Row) {
  const [known, unknown]: [string[], string[]] = [[], []];
  const parts = String(settings.attributes ?? '').split(',');
  const lengths = Array.from({ length: mostParts }, (_, index) => index + 1);
  const nameAt = (start: number, length: number) =>
    parts
      .slice(start, start + length)
      .join(',')
      .trim();
  const questions = questionsAmong(
    database,
    parts.flatMap((_, start) => lengths.map(length => nameAt(start, length))),
  );
  for (let start = 0; start < parts.length;) {
    const length = lengths.findLast(length => questions.has(nameAt(start, length)));
    const name = nameAt(start, length ?? 1);
    if (name) (length ? known : unknown).push(name);
    start += length ?? 1;
  }
  return { known, unknown };
}

/** Those of the names that a question has, or had when it was answered. */
function questionsAmong(database: Database, names: readonly string[]) {
  const isAnswered = sql`EXISTS (SELECT 1 FROM ${tableOf('Core.SubmissionData')} WHERE question_name = value)`;
  const isAsked = sql`value COLLATE NOCASE IN (SELECT name FROM (${placedQuestions()}))`;
  return new Set(
    database.column<string>(sql`SELECT value FROM ${[...new Set(names)]} WHERE value != '' AND (${isAnswered} OR ${isAsked})`),
  );
}

/** SQL for the questions of every kind, each with its placement. */
const placedQuestions = () =>
  joined(
    allEntities().flatMap(kind => (kind.question ? sql`SELECT page_tile_id, name FROM ${tableOf(kind)}` : [])),
    ' UNION ALL ',
  );

/** A charted question, and a name under which it was answered. Where that is another one, `tile` is the page tile that asks so. */
export interface Asked {
  question: string;
  name: string;
  tile: number | null;
}

/** All names of these questions: another version of their document may have renamed one. A name that is charted too stands for itself. */
export function namesOf(database: Database, questions: readonly string[]): Asked[] {
  const renamed = database.all(sql`
    WITH asked AS (
      SELECT page_tile_id AS tile, coalesce(instance_id, page_tile_id) AS instance, name
      FROM (${placedQuestions()}) JOIN ${tableOf('Core.PageTile')} AS placement ON placement.id = page_tile_id)
    SELECT question, name, tile
    FROM (SELECT DISTINCT value AS question, instance FROM ${questions} JOIN asked ON name = value COLLATE NOCASE) JOIN asked USING (instance)
    WHERE name COLLATE NOCASE NOT IN ${questions}`);
  return [...questions.map(question => ({ question, name: question, tile: null })), ...(renamed as Asked[])];
}

/** SQL condition on the table of answers. Other questions may have the name that a renamed one has now. */
export const isAnswerTo = (asked: readonly Asked[]) => sql`(
  question_name IN ${asked.map(({ name }) => name)}
  AND (question_name IN ${asked.map(({ question }) => question)} OR page_tile_id IN ${asked.map(({ tile }) => tile)}))`;

/** How many submissions were finished in each period: all together, and for each of the busiest documents. */
export function documentCounts(database: Database, settings: Row) {
  const unit = unitNamed(settings.time_unit);
  const periods = lastPeriods(unit, settings.number_of_entries_displayed);
  const names = documentNames(database);
  const all = periods.map(() => 0);
  const series = new Map<string, number[]>();
  periods.forEach((period, index) => {
    for (const { area, count } of countsByArea(database, period)) {
      all[index] += count;
      const name = names.get(area);
      if (!name) continue;
      if (!series.has(name)) series.set(name, Array<number>(periods.length).fill(0));
      series.get(name)![index] += count;
    }
  });
  if (!sum(all)) return { labels: [], numbers: {}, title: 'All documents' };

  const busiest = [...series].sort(([, a], [, b]) => sum(b) - sum(a)).slice(0, mostSeries);
  const labels = periods.map(period => (unit === 'day' ? `${labelOf(period)} ${period.start.format('ddd')}` : labelOf(period)));
  return { labels, numbers: { '-1': all, ...Object.fromEntries(busiest.filter(([name]) => name !== '-1')) }, title: 'All documents' };
}

/** The metric of the numbers that were given as answers to the tile's questions, in each period. */
export function answerFigures(database: Database, settings: Row) {
  const metric = metrics.get(settings.metric);
  if (!metric) throw new Problem(400, `Unknown metric "${settings.metric}".`);
  const { known, unknown } = attributesOf(database, settings);
  const wordy = answeredInWords(database, known);
  const attributes = known.filter(name => !wordy.includes(name));
  const periods = attributes.length ? lastPeriods(unitNamed(settings.time_unit), settings.number_of_entries_displayed) : [];
  const labels = periods.map(labelOf);

  const asked = namesOf(database, attributes);
  const datasets = attributes.map((label, index) => {
    const isAnswer = isAnswerTo(asked.filter(({ question }) => question === label));
    const valueIn = (period: Pick<Period, 'from' | 'until'>) =>
      database.column<number | null>(metric.of(answersIn(period, isAnswer)))[0] ?? null;
    let running = settings.metric === cumulative && periods[0] ? valueIn({ from: '', until: periods[0].from }) : null;
    const data = periods.map(period => (running === null ? valueIn(period) : (running += valueIn(period)!)));
    return { label, data, fillColor: colourAt(index), strokeColor: colourAt(index) };
  });

  const { number_of_entries_displayed, time_unit, default_graph_type } = settings;
  return {
    data: { labels, datasets },
    square_chart_data_collection: datasets,
    round_chart_data_collection: labels.map((label, index) => ({ label, value: datasets[0]!.data[index], color: colourAt(index) })),
    default_graph_type,
    filters: {
      metric: settings.metric,
      metric_title: titleOf(metric.title, { charted: attributes, wordy, unknown }),
      number_of_entries_displayed,
      time_unit: String(time_unit),
      date_flag: String(time_unit),
      table: 'CoreSubmission',
      timeAttributeLabel: 'created',
      attributes,
      entities_or_attributes: attributes,
    },
  };
}

/** The questions that have answers, but none that is a number. */
function answeredInWords(database: Database, questions: readonly string[]) {
  const answers = sql`SELECT 1 FROM ${tableOf('Core.SubmissionData')} WHERE question_name = value`;
  return database.column<string>(sql`SELECT value FROM ${questions} WHERE EXISTS (${answers}) AND NOT EXISTS (${answers} AND ${isNumber})`);
}

function titleOf(metric: string, { charted, wordy, unknown }: { [state in 'charted' | 'wordy' | 'unknown']: readonly string[] }) {
  const quoted = (names: readonly string[]) => names.map(name => `"${name}"`).join(' or ');
  const sentences = [
    charted.length > 0 && `${metric}: ${charted.join(', ')}`,
    wordy.length > 0 && `Only numbers are charted, and no answer to ${quoted(wordy)} is one`,
    unknown.length > 0 && `No question is called ${quoted(unknown)}`,
  ];
  return sentences.filter(Boolean).join('. ') || 'Please choose what to chart';
}

/** The names of the documents, by the content areas of all their versions. A version keeps the name that its document had. */
export function documentNames(database: Database) {
  const documents = tableOf('Core.Document');
  const rows = database.all(sql`
    SELECT version.content_area_id AS area, document.name FROM ${documents} AS version
    JOIN ${documents} AS document ON document.id = coalesce(version.instance_id, version.id)`);
  return new Map<number, string>(rows.map(({ area, name }) => [area, name]));
}

const countsByArea = (database: Database, period: Period) =>
  database.all(sql`
    SELECT content_area_id AS area, count(*) AS count FROM ${tableOf('Core.Submission')}
    WHERE finished = 1 AND ${createdIn(period)} GROUP BY +content_area_id`);

const answersIn = (period: Pick<Period, 'from' | 'until'>, isAnswer: Sql) => sql`(
  SELECT ${numberAnswered} AS value
  FROM ${tableOf('Core.Submission')} AS submission CROSS JOIN ${tableOf('Core.SubmissionData')} ON submission_id = submission.id
  WHERE finished = 1 AND ${createdIn(period, 'submission.')} AND ${isAnswer} AND ${isNumber})`;

const colourAt = (index: number) => colours[index % colours.length];
const sum = (values: readonly number[]) => values.reduce((a, b) => a + b, 0);
