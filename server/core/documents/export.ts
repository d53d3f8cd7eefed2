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
  const answers: ReturnType<typeof cellsOf>[] = [];
  // Not everybody is asked everything, so the first submission alone does not tell the order.
  const columns: ReturnType<typeof cellsOf> = new Map();
  for await (const { id, content_area_id } of takingTurns(submissions)) {
    const cells = cellsOf(await inTurn(() => answersTo(caller, id, questions.get(content_area_id)!)));
    for (const [column, cell] of cells) columns.set(column, cell);
    answers.push(cells);
  }
  const inOrder = [...columns].sort(([, one], [, other]) => one.place - other.place);
  const rows = submissions.map(({ id, created }, index) => [id, created, ...inOrder.map(([column]) => answers[index]!.get(column)?.text)]);
  return [['Id', 'Created', ...headingsFor(inOrder.map(([, { name }]) => name))], ...rows];
}

/** By their columns: a question has one, whichever version asked it, and a further one where it was called something else. */
const cellsOf = (answers: readonly ReadAnswer[]) =>
  new Map(
    answers.map(({ question, name, text, place, isAnswered }) => [`${question} ${name}`, { name, place, text: isAnswered ? text : null }]),
  );

/** Of questions that share a name, the later ones are numbered. */
function headingsFor(names: readonly string[]) {
  const namesakes = new Map<string, number>();
  return names.map(name => {
    const count = (namesakes.get(name) ?? 0) + 1;
    namesakes.set(name, count);
    return count > 1 ? `${name} (${count})` : name;
  });
}
