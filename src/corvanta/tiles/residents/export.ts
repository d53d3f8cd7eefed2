import { respond } from '../../../lib/data';
import { saveFile } from '../../../platform/download';
import type { Property } from '../../places';

export type Export = 'export_students' | 'export_students2';

/** The file is fetched, not gone to: the app's login travels only in headers, and a refusal would take the place of the list. */
export async function exportCsv(kind: Export, properties: readonly Property[]) {
  const answer = await respond('GET', `/custom/corvanta/corvantastudent/${kind}/${properties.map(({ id }) => id).join('|')}`);
  const [, name = 'residents.csv'] = /filename="?([^";]+)/.exec(answer.headers.get('Content-Disposition') ?? '') ?? [];
  saveFile(await answer.blob(), name);
}
