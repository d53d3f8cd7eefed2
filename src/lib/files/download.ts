import { respond } from '../data';
import { saveFile } from '../../platform/download';

/** The file is fetched, not gone to: the app's login travels only in headers, and a refusal would take the place of the screen. */
export async function download(path: string) {
  const answer = await respond('GET', path);
  const [, name = 'download.csv'] = /filename="?([^";]+)/.exec(answer.headers.get('Content-Disposition') ?? '') ?? [];
  saveFile(await answer.blob(), name);
}
