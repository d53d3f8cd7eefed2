import { largestUpload } from '../../files/store';
import { readCsv } from '../../http/csv';
import { isRecord } from '../../http/requests';
import { faultAt } from '../../problem';
import { longestLine } from '../../records';
import { headings, type Key } from './columns';

export type Cells = { [K in Key]?: string };
export interface Entry {
  line: number;
  cells: Cells;
  fault?: string;
}

const mostLines = 20_000;
/** The letters of a cell that are read: one more than a name may have, so that its line is refused. */
const mostCharacters = longestLine + 1;
const plain = (heading: string) =>
  heading
    .slice(0, mostCharacters)
    .toLowerCase()
    .replace(/[^a-z]/g, '');
/** Further headings, as other lists have them. */
const alsoCalled = [
  ['email', 'Email address'],
  ['phone', 'Phone number'],
  ['room_number', 'Room number'],
] as const satisfies [Key, string][];
/** A date such as "2/14/2005". Its neighbour "3/4/2027" would be read as the third of April, and nobody would notice. */
const monthFirst = /^\d{1,2}([-/.])(1[3-9]|2\d|3[01])\1\d{4}$/;
const keyOf = new Map([...Object.entries(headings), ...alsoCalled].map(([key, heading]) => [plain(heading), key as Key]));

/** The lines of an uploaded file, by their headings. Columns may stand in any order; those in `unread` are not known, and passed over. */
export function entriesOf(file: unknown, needed: readonly Key[]): { entries: Entry[]; unread: string[] } {
  const [first, ...lines] = linesOf(contentOf(file));
  const titles = first?.cells ?? [];
  const keys = titles.map(title => keyOf.get(plain(title)));
  const missing = needed.filter(key => !keys.includes(key)).map(key => `"${headings[key]}"`);
  if (missing.length) refuse(`The first line of the file must name the columns, as in the sample. Missing: ${missing.join(', ')}.`);
  if (!lines.length) refuse('There are no residents in this file.');

  const entries: Entry[] = lines.map(({ number, cells, isBroken }) => ({
    line: number,
    // Of two columns with one heading, such as "Phone" and "Phone 2", the first that is filled counts.
    cells: Object.fromEntries(
      cells.flatMap((cell, index) => (keys[index] && cell ? [[keys[index], cell.slice(0, mostCharacters)]] : [])).reverse(),
    ),
    fault: isBroken
      ? 'A quotation mark is not closed'
      : cells.slice(titles.length).some(Boolean)
        ? 'There are more values than columns. Put a value with a comma in quotation marks'
        : undefined,
  }));
  for (const { line, cells } of entries) {
    const date = Object.values(cells).find(cell => monthFirst.test(cell));
    if (date) refuse(`On line ${line} "${date}" begins with the month. Please write all dates of the file as DD-MM-YYYY.`);
  }
  return { entries, unread: titles.filter((title, index) => title && !keys[index]) };
}

/** Counted while they are read: a file of short lines would fill the memory. */
function linesOf(content: Buffer) {
  const lines = [];
  for (const line of readCsv(content)) {
    if (lines.push(line) > mostLines + 1) refuse(`A file may hold up to ${mostLines.toLocaleString('en')} residents. Please split it.`);
  }
  return lines;
}

function contentOf(file: unknown) {
  const data = isRecord(file) && typeof file.data === 'string' ? file.data : '';
  const start = /^data:[^,]*;base64,/.exec(data)?.[0];
  if (!start) refuse('Please choose a file.');
  const content = Buffer.from(data.slice(start.length), 'base64');
  if (content.length > largestUpload) refuse(`The file is larger than ${largestUpload / 1_000_000} MB.`);
  if (/^(PK\W|\xd0\xcf)/.test(content.toString('latin1', 0, 3))) refuse('This is a workbook. Please save it as a CSV file first.');
  return content;
}

function refuse(message: string): never {
  throw faultAt('file', message);
}
