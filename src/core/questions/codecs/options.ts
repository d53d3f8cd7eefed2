// Answers that are options of the question, stored whole.
import { compareIds, structureIn, type Row } from '../../../lib/entity';
import { cellOf, codec, demand, rowsIn } from './codec';

export const optionsOf = (question: Row) => rowsIn(question._question_options);

/** The options or records that a control names by their ids, be it one or several. */
export function rowsWith(ids: unknown, rows: readonly Row[]) {
  const named = [ids].flat().map(String);
  return rows.filter(({ id }) => named.includes(String(id)));
}

const withId = (id: unknown, question: Row) => optionsOf(question).find(option => compareIds(option.id, id));

/** A renamed option is found by its id, one that was made anew by its text. One that is gone stays as it was stored. */
function presentForm(stored: Row, question: Row) {
  const hasItsText = ({ option }: Row) => !!stored.option && String(option) === String(stored.option);
  return withId(stored.id, question) ?? optionsOf(question).findLast(hasItsText) ?? stored;
}

/** The chosen options, be it one or several. */
const chosen = codec<Row[]>({
  getData: (stored, question) => [...new Set(rowsIn(stored).map(option => presentForm(option, question)))],
  setData: options => options,
  setScore: options => options.reduce((sum, { score }) => sum + (Number(score) || 0), 0) || null,
  // A question that was left without options cannot be answered, and would hold everybody up.
  validate: (options, question) => optionsOf(question).length > 0 && !options.some(({ id }) => withId(id, question)) && demand(question),
  getDisplayData: stored =>
    cellOf(
      rowsIn(stored)
        .map(({ option }) => option)
        .join(', '),
    ),
  checkAnswered: stored => rowsIn(stored).length > 0,
  checkIncludes(stored, wanted) {
    const ids = structureIn(wanted);
    return Array.isArray(ids) && rowsIn(stored).some(option => ids.some(id => compareIds(id, option.id)));
  },
});

export const severalOptions = chosen;
export const oneOption = { ...chosen, setData: ([option]: Row[]) => option ?? null };
