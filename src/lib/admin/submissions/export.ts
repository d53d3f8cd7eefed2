import { saveFile } from '../../../platform/download';
import { send } from '../../data';
import type { Id } from '../../entity';

/** Asks an `exportToCsv` address for the rows of some submissions of a form or a document, and hands them over as "<name>.csv". */
export async function exportSubmissions(path: string, { id, name }: { id: Id; name: string }, submissions: readonly Id[]) {
  const query = new URLSearchParams([['id', String(id)], ...submissions.map(one => ['submissionsId[]', String(one)])]);
  const rows = await send<unknown[][]>('GET', `${path}?${query}`, undefined, { headers: { 'Content-Type': 'application/json' } });
  const text = rows.map(row => `${row.map(cellOf).join(',')}\r\n`).join('');
  saveFile(new Blob([text], { type: 'text/csv;charset=utf-8' }), `${name}.csv`);
}

/** An answer must neither shift the columns nor run as a formula. */
function cellOf(value: unknown) {
  const plain = String(value ?? '');
  const text = /^\s*[=+\-@]|^[\t\r]/.test(plain) && !Number.isFinite(Number(plain)) ? `'${plain}` : plain;
  return /[",\r\n]/.test(text) ? `"${text.replaceAll('"', '""')}"` : text;
}
