import type { Row } from '../../database';
import type { Caller } from '../../records';
import type { Server } from '../../server';
import { inTurn, takingTurns } from '../../turns';
import { questionsIn } from '../questions';
import { answersTo, type ReadAnswer } from './plain-html';

/** The submissions of a document are those of all its versions. */
export function serveExport(server: Server) {
  server.app.get('/feature/core/coredocument/exportToCsv', async c => {
    const caller = server.callerOf(c);
    const document = caller.records('Core.Document').get(c.req.query('id'), 'all');
    const areas = (document._versions ?? [document]).map((version: Row) => version.content_area_id);
    return c.json(await exportedRows(caller, areas, c.req.queries('submissionsId[]') ?? []));
  });
}

/** The table of an `exportToCsv` address: a header, and a row for each of these submissions that the caller may read. */
export async function exportedRows(caller: Caller, areas: readonly number[], ids: readonly string[]) {
  const wanted = [...new Set(ids.map(Number))].filter(Boolean);
  const found = wanted.length && areas.length ? caller.records('Core.Submission').list({ id: wanted, content_area_id: areas }) : [];
  const submissions = wanted.flatMap(id => found.filter(submission => submission.id === id));
  const questions = new Map([...new Set(submissions.map(one => one.content_area_id))].map(area => [area, questionsIn(caller, area)]));
  const answers: ReturnType<typeof columnsOf>[] = [];
  // Not everybody is asked everything, so the first submission alone does not tell the order.
  const places = new Map<string, number>();
  for await (const { id, content_area_id } of takingTurns(submissions)) {
    const given = await inTurn(() => answersTo(caller, id, questions.get(content_area_id)!));
    const columns = columnsOf(given);
    for (const [heading, { place }] of columns) places.set(heading, place);
    answers.push(columns);
  }
  const headings = [...places.keys()].sort((one, other) => places.get(one)! - places.get(other)!);
  const rows = submissions.map(({ id, created }, index) => [id, created, ...headings.map(heading => answers[index]!.get(heading)?.text)]);
  return [['Id', 'Created', ...headings], ...rows];
}

/** By the name of their question; of questions that share a name, the later ones are numbered. */
function columnsOf(answers: readonly ReadAnswer[]) {
  const columns = new Map<string, { text: string | null; place: number }>();
  const namesakes = new Map<string, number>();
  for (const { name, text, place, isAnswered } of answers) {
    const count = (namesakes.get(name) ?? 0) + 1;
    namesakes.set(name, count);
    columns.set(count > 1 ? `${name} (${count})` : name, { text: isAnswered ? text : null, place });
  }
  return columns;
}
