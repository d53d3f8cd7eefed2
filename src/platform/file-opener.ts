import { FileOpener } from '@capacitor-community/file-opener';
import { Directory, Filesystem } from '@capacitor/filesystem';

const folder = { directory: Directory.Cache, path: 'opened' };

/** Writes the content of a base64 data URL into the app's cache, and hands that file to the phone. Only the latest one is kept. */
export async function openFile(name: string, dataUrl: string) {
  const [head, contentType] = /^data:([^;,]+)[^,]*;base64,/.exec(dataUrl) ?? [];
  if (!head) throw new Error('The content is no base64 data URL.');
  await Filesystem.rmdir({ ...folder, recursive: true }).catch(() => {}); // The first time there is no folder.
  const path = `${folder.path}/${fileNameOf(name) || `${Date.now()}.${fileNameOf(contentType!.split('/').at(-1)!)}`}`;
  const { uri } = await Filesystem.writeFile({ ...folder, path, data: dataUrl.slice(head.length), recursive: true });
  await FileOpener.open({ filePath: uri, contentType });
}

/** A name comes with a record, and must not lead out of the folder. */
const fileNameOf = (name: string) => name.replace(/[^\w.-]/g, '_').replace(/^\.+/, '');
