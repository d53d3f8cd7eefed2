import { Refused, respond } from '../data';
import { saveFile } from '../../platform/download';

/** The file is fetched, not gone to: the app's login travels only in headers, and a refusal would take the place of the screen. */
export async function download(path: string) {
  const answer = await respond('GET', path, undefined, { asBlob: true });
  const content = await answer.blob();
  if (isPage(await content.slice(0, 100).text()))
    throw new Refused(200, { message: 'The server has sent a page in place of the file. You may have to log in again.' });
  const [, name = 'download.csv'] = /filename="?([^";]+)/.exec(answer.headers.get('Content-Disposition') ?? '') ?? [];
  saveFile(content, name);
}

/** Whether a text is a web page, by how it begins: its type does not tell, since many servers send their files with that of a page. */
const isPage = (start: string) => /^\s*<(!doctype|html)\b/i.test(start);
