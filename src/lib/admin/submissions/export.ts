import { saveFile } from '../../../platform/download';
import { send } from '../../data';
import type { Id } from '../../entity';
import { csvLine } from '../../text';

/** Asks an `exportToCsv` address for the rows of some submissions of a form or a document, and hands them over as "<name>.csv". */
export async function exportSubmissions(path: string, { id, name }: { id: Id; name: string }, submissions: readonly Id[]) {
  const query = new URLSearchParams([['id', String(id)], ...submissions.map(one => ['submissionsId[]', String(one)])]);
  const rows = await send<unknown[][]>('GET', `${path}?${query}`, undefined, { headers: { 'Content-Type': 'application/json' } });
  // Without the mark, spreadsheets take the file for their country's old encoding.
  saveFile(new Blob(['\uFEFF', ...rows.map(csvLine)], { type: 'text/csv;charset=utf-8' }), `${name}.csv`);
}
