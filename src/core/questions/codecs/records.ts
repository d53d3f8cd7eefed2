// Answers that are records of the entity that the question names, stored as they were when it was answered.
import { allEntities, isOn, type Row } from '../../../lib/entity';
import { cellOf, codec, rowsIn } from './codec';

const lettersOf = (name: unknown) => String(name).replace(/[\W_]/g, '').toLowerCase();

/** The entity that a question names, as "check_in_form", "check in form" or "CheckInForm". */
export const entityNamedBy = ({ feature, entity }: Row) =>
  allEntities().find(({ featureName, entityName }) => featureName === feature && lettersOf(entityName) === lettersOf(entity));

function namesOf(rows: readonly Row[], question: Row) {
  const { display = 'name', label = '' } = entityNamedBy(question) ?? {};
  return rows.map(row => String(row[display] ?? '') || `${label} ${row.id ?? ''}`.trim());
}

export const severalRecords = codec<Row[]>({
  getData: rowsIn,
  setData: rows => rows,
  getDisplayData: (stored, question) => cellOf(namesOf(rowsIn(stored), question).join(', ')),
  checkAnswered: stored => rowsIn(stored).length > 0,
});

export const oneRecord = { ...severalRecords, setData: ([row]: Row[]) => row ?? {} };

export const newRecords = {
  ...severalRecords,
  /** A list that was emptied reads as nothing. */
  getDisplayData: (stored: unknown, question: Row) =>
    Array.isArray(stored) && !stored.length ? { text: '' } : severalRecords.getDisplayData(stored, question),
  validate: (rows: Row[], { name, required }: Row) => isOn(required) && !rows.length && `Please add at least one ${name}`,
  // No editor offers such a rule on this kind; one that is stored has always passed.
  checkIncludes: () => true,
};
