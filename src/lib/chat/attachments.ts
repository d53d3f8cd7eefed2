import { timestampOf } from '../entity';
import { FileRefused, loadFileData, loadImage, refusalOf, typeOfDataUrl, validateFileSize } from '../files';
import { hideSpinner, showMessage, showSpinner } from '../views';

/** Reads files of any type into the values of file records. Those that cannot be read are named, and keep back no others. */
export async function readAttachments(files: readonly File[], { arePasted = false } = {}) {
  showSpinner();
  const outcomes = await Promise.allSettled(files.map(file => read(file, arePasted)));
  hideSpinner();
  const complaints = outcomes.flatMap((outcome, position) => {
    if (outcome.status === 'fulfilled') return [];
    return `${files[position]!.name}: ${outcome.reason instanceof FileRefused ? outcome.reason.message : 'This file could not be read.'}`;
  });
  if (complaints.length) showMessage('alert', complaints.join('\n'));
  return outcomes.flatMap(outcome => (outcome.status === 'fulfilled' ? outcome.value : []));
}

async function read(content: File, isPasted: boolean) {
  if (!validateFileSize(content.size)) throw new FileRefused(refusalOf(content, {}));
  if (!content.size) throw new FileRefused('This file is empty.');
  const data = await loadFileData(content);
  const type = content.type || typeOfDataUrl(data);
  const ending = type.split('/').at(-1)!.toLowerCase();
  const picture = isPasted && type.startsWith('image/') ? await loadImage(data) : undefined;
  const name = picture
    ? `Pasted Image ${timestampOf()}.${ending}`
    : content.name || `${10_000 + Math.floor(Math.random() * 90_000)}.${ending}`;
  return { id: 0, file: name, name, type, size: content.size, data, ...(picture && { width: picture.width, height: picture.height }) };
}
