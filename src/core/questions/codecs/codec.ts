import { isOn, type Codec, type Row } from '../../../lib/entity';
import { decodePart } from '../../../lib/text';

export const noData = { text: 'No data available' };

type Own<Answer> = Pick<Codec<Answer>, 'getData' | 'setData' | 'checkAnswered'> & Partial<Codec<Answer>>;

/** A codec from what is particular to it. Unless said, an answer scores 0, passes no comparison, and must be there when it is required. */
export const codec = <Answer>(own: Own<Answer>): Codec<Answer> => ({
  setScore: () => 0,
  validate: (answer, question) => !own.checkAnswered(own.setData(answer, question)) && demand(question),
  getDisplayData: () => noData,
  getAttachments: () => [],
  checkContains: () => false,
  checkIncludes: () => false,
  ...own,
});

/** The message for a missing answer; false where none is asked for. */
export const demand = ({ required, name }: Row) => isOn(required) && `${name || 'An answer'} is required`;

export const cellOf = (text: unknown) => (text === undefined || text === null || text === '' ? noData : { text: String(text) });

/** The records in a stored answer, be it one or a list. A server may answer an empty object as an empty list. */
export const rowsIn = (stored: unknown): Row[] =>
  [stored].flat().filter((row): row is Row => !!row && typeof row === 'object' && Object.keys(row).length > 0);

export const encoded = (text: unknown) => (text && typeof text === 'string' ? encodeURIComponent(text) : undefined);

export const decoded = (stored: unknown) => (stored && typeof stored === 'string' ? decodePart(stored) : undefined);
