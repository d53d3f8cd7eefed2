import type { Row } from '../../database';
import type { Server } from '../../server';
import { allOf, sql, tableOf, type Sql } from '../../sql';
import { attributesOf, cumulative, documentNames, isAnswerTo, isNumber, namesOf, plainAnswer, type Asked } from './charts';
import { createdIn, periodAt, unitNamed } from './periods';

const largestPage = 1000;
const isFinished = sql`finished = 1`;

/** Whether a request to the resource of documents is a chart's drill-down. */
export const isDrillDown = (query: URLSearchParams) =>
  query.has('CoreDocument_start_date') || (query.has('CoreDocument_created') && query.has('metric'));

/** One page of the submissions that a section of a chart has counted, the latest first. */
export function drillDown(server: Server, query: URLSearchParams) {
  const { where, questions } = query.has('CoreDocument_start_date') ? counted(query) : answered(server, query);
  const [page, size] = [wholeNumber(query.get('page'), 1), Math.min(wholeNumber(query.get('per_page'), 25), largestPage)];
  const [total] = server.database.column(sql`SELECT count(*) FROM ${tableOf('Core.Submission')} WHERE ${where}`);
  return { state: { total, page }, items: entries(server, where, questions, size, (page - 1) * size) };
}

/** Every finished submission, in batches. */
export function* allEntries(server: Server) {
  const ids = server.database.column(sql`SELECT id FROM ${tableOf('Core.Submission')} WHERE ${isFinished} ORDER BY created DESC, id DESC`);
  for (let start = 0; start < ids.length; start += largestPage) yield entries(server, sql`id IN ${ids.slice(start, start + largestPage)}`);
}

function counted(query: URLSearchParams) {
  const period = periodAt(query.get('CoreDocument_start_date')!, unitNamed(query.get('CoreDocument_time_unit')));
  return { where: allOf([isFinished, createdIn(period)]), questions: [] };
}

function answered(server: Server, query: URLSearchParams) {
  const [metric, unit] = [query.get('metric')!, unitNamed(query.get('date_flag'))];
  const period = periodAt(query.get('CoreDocument_created')!, unit);
  // The second chart of a tile does not say what it charts: the tiles of its metric and unit stand in for it.
  const alike = () =>
    server
      .records('Core.DocumentEntityTile')
      .list({ metric })
      .filter(tile => unitNamed(tile.time_unit) === unit);
  const named = query.get('flag') === 'graph' ? query.get('attribute') : query.get('entities_or_attributes');
  const questions = namesOf(server.database, named?.split('|') ?? alike().flatMap(tile => attributesOf(server.database, tile).known));
  // The plus keeps SQLite to the submission's own answers: looking up each name for each submission takes seconds.
  const hasAnswer = sql`EXISTS (
    SELECT 1 FROM ${tableOf('Core.SubmissionData')}
    WHERE submission_id = ${tableOf('Core.Submission')}.id AND +${isAnswerTo(questions)} AND ${isNumber})`;
  return { where: allOf([isFinished, createdIn(metric === cumulative ? { ...period, from: '' } : period), hasAnswer]), questions };
}

/** An entry is named by its document and its sender, and holds its answers to these questions. */
function entries({ database }: Server, where: Sql, questions: readonly Asked[] = [], limit = -1, offset = 0): Row[] {
  const names = documentNames(database);
  const rows = database.all(sql`
    SELECT id, created, content_area_id, (
      SELECT firstname || ' ' || lastname FROM ${tableOf('Core.Member')}
      WHERE id = (SELECT member_id FROM ${tableOf('Core.User')} WHERE id = ${tableOf('Core.Submission')}.user_id)) AS sender
    FROM ${tableOf('Core.Submission')} WHERE ${where} ORDER BY created DESC, id DESC LIMIT ${limit} OFFSET ${offset}`);
  // Under the name that the chart has for their question: names are compared without their case.
  const answers = database.all(sql`
    SELECT submission_id, asked, ${plainAnswer} AS value FROM ${tableOf('Core.SubmissionData')}
    JOIN (SELECT DISTINCT value ->> 'question' AS asked, value ->> 'name' AS name, value ->> 'tile' AS tile FROM ${questions})
      ON +question_name = name AND (tile IS NULL OR tile = page_tile_id)
    WHERE submission_id IN ${rows.map(({ id }) => id)} AND ${isNumber}`);
  const answersOf = new Map<number, Row>(rows.map(({ id }) => [id, {}]));
  for (const { submission_id, asked, value } of answers) {
    const given = answersOf.get(submission_id)!;
    given[asked] = Object.hasOwn(given, asked) ? `${given[asked]}, ${value}` : value; // Several questions may share the name.
  }
  return rows.map(({ id, created, content_area_id, sender }) => ({
    ...answersOf.get(id),
    id,
    name: [names.get(content_area_id) ?? 'Submission', sender].filter(Boolean).join(' from '),
    created,
  }));
}

const wholeNumber = (text: string | null, usual: number) => (/^[1-9]\d{0,8}$/.test(text ?? '') ? Number(text) : usual);
