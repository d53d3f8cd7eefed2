import { Readable } from 'node:stream';
import type { Context } from 'hono';
import { csvLine, csvText, searchable, withoutMarks } from '../../src/lib/entity';
import type { Row } from '../database';
import { refuseEndlessTurn, takingTurns } from '../turns';

/** The columns of a file, by heading, in their order. */
export type Columns = { readonly [heading: string]: (row: Row) => unknown };

/** `number` is the line of the file on which it begins, as an editor counts. */
export interface Line {
  number: number;
  cells: string[];
  isBroken: boolean;
}

/** A file to download. Each batch of rows is asked for only when the one before has left. */
export function sendCsv(c: Context, name: string, columns: Columns, batches: Iterable<readonly Row[]>) {
  const fileName = searchable(name).replace(/[^a-z0-9]+/g, '-');
  const pieces = Readable.from(takingTurns(piecesOf(columns, batches)), { objectMode: false });
  return c.body(Readable.toWeb(pieces) as ReadableStream, 200, {
    // Node's stream is the web's under another type.
    'content-type': 'text/csv; charset=utf-8',
    'content-disposition': `attachment; filename="${fileName}.csv"`,
  });
}

/** The lines that hold anything, of a file as spreadsheets write it in any country. */
export function* readCsv(content: Uint8Array): Generator<Line> {
  const text = withoutMarks(decoded(content));
  const separator = /[,;\t]/.exec(text)?.[0] ?? ',';
  // Without a limit, millions of quotation marks overflow the regular expression's stack.
  const cell = new RegExp(` *(?:"([^"]*(?:""[^"]*){0,9999})" *|([^${separator}\\r\\n]*))(${separator}|\\r\\n?|\\n|$)`, 'y');
  for (let number = 1; cell.lastIndex < text.length;) {
    const line: Line = { number, cells: [], isBroken: false };
    for (let ending = separator; ending === separator;) {
      refuseEndlessTurn();
      const [whole, quoted, plain = '', next] = cell.exec(text)!;
      // A quotation that never ends spoils its own line only.
      line.isBroken ||= plain.startsWith('"') || whole.includes('\0');
      line.cells.push(csvText((quoted?.replaceAll('""', '"').replace(lineBreak, '\n') ?? plain).trim()));
      number += whole.match(lineBreak)?.length ?? 0;
      ending = next!;
    }
    if (line.cells.some(Boolean)) yield line;
  }
}

const lineBreak = /\r\n?|\n/g;

function* piecesOf(columns: Columns, batches: Iterable<readonly Row[]>) {
  const readers = Object.values(columns);
  // Without the mark, spreadsheets take the file for their country's old encoding.
  yield `\uFEFF${csvLine(Object.keys(columns))}`;
  for (const rows of batches) yield rows.map(row => csvLine(readers.map(read => read(row)))).join('');
}

function decoded(content: Uint8Array) {
  if (content[0] === 0xff && content[1] === 0xfe) return new TextDecoder('utf-16le').decode(content);
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(content);
  } catch {
    // Read at one go, Node 20 takes it for Latin-1, which lacks the apostrophe of "O’Brien" and letters as "š".
    return new TextDecoder('windows-1252').decode(content, { stream: true });
  }
}
