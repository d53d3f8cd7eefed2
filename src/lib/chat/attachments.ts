import { timestampOf } from '../entity';
import { FileRefused, loadImage, readPicked } from '../files';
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

/** A pasted picture gets a name and its measures. One that this browser cannot draw is a file like any other. */
async function read(content: File, isPasted: boolean) {
  const picked = await readPicked(content, { takesAll: true });
  const picture = isPasted && picked.type.startsWith('image/') && (await loadImage(picked.data).catch(() => undefined));
  if (!picture) return picked;
  const name = `Pasted Image ${timestampOf()}.${picked.type.split('/')[1]}`;
  return { ...picked, file: name, name, width: picture.width, height: picture.height };
}
