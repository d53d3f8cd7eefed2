import { appSettings, config } from '../config';
import { Refused } from '../data';
import { base64ToBlob, loadFileData, sizeOfDataUrl, typeOfDataUrl } from './content';
import { defaultFileTypes, extensionOf, isAmong, type FileTypes } from './file-types';
import { isDrawnEverywhere, loadImage, resizeImage } from './images';
import { withoutNotes } from './photo-notes';

export interface PickOptions {
  /** Any image is taken, and nothing else. */
  requireImage?: boolean;
  /** Unless given, the site's accepted file types. */
  acceptedTypes?: FileTypes;
  /** A picture is not scaled: somebody else does it who knows how small it has to be. */
  asItIs?: boolean;
  /** Files of every type are taken as they are, also those that only claim to be pictures. */
  takesAll?: boolean;
}

/** What a file record holds from the pick until the record that it belongs to is saved. */
export interface Picked {
  id: 0;
  file: string;
  name: string;
  type: string;
  size: number;
  data: string;
}

/** Its message is for the person who picked the file. */
export class FileRefused extends Refused {
  constructor(
    message: string,
    override readonly cause?: unknown,
  ) {
    super(415, { message });
  }
}

export const validateFileSize = (bytes: number) => bytes <= appSettings.maxUpload;

export const validateFileType = (typeOrExtension: string, accepted = config.acceptedFileTypes ?? defaultFileTypes) =>
  isAmong(accepted, typeOrExtension);

/** Checks, reads and scales a file, or the base64 text of a camera's JPEG. Rejects with `FileRefused`. */
export async function readPicked(given: Blob | string, options: PickOptions = {}): Promise<Picked> {
  const content = typeof given === 'string' ? base64ToBlob(given, 'image/jpeg') : given;
  const refusal = refusalOf(content, options);
  if (refusal) throw new FileRefused(refusal);
  const data = await dataOf(content, options).catch(cause => {
    // Every photo of an iPhone is a HEIC, which hardly a browser draws: just another one would not do.
    throw new FileRefused(`This file could not be read. Please choose another one${isImage(content) ? ', a JPEG or PNG' : ''}.`, cause);
  });
  const type = typeOfDataUrl(data);
  const name = nameOf(content, type);
  // A scaled picture is written anew, and may be larger than its file.
  return { id: 0, file: name, name, type, size: sizeOfDataUrl(data), data };
}

/** Why a file may not be uploaded; nothing when it may. */
export function refusalOf(content: Blob, { requireImage, acceptedTypes, takesAll }: PickOptions) {
  if (!content.size) return 'This file is empty.';
  if (!validateFileSize(content.size)) {
    return `File is too big! Please make sure your file is smaller than: ${appSettings.maxUpload / 1_000_000}Mb`;
  }
  if (takesAll) return;
  if (requireImage && !isImage(content)) return 'Unaccepted file type! File should be an image.';
  // Systems do not agree on the types of files (a ZIP has three), so a known extension counts as well.
  const marks = [content.type, extensionOf(givenName(content))];
  const isChecked = !requireImage || acceptedTypes;
  if (isChecked && !marks.some(mark => validateFileType(mark, acceptedTypes))) return 'Unaccepted file type!';
}

const isImage = (content: Blob) => content.type.startsWith('image/');
const givenName = (content: Blob) => (content instanceof File ? content.name : '');

/** Types of pictures that hardly a browser draws. They are good as files. */
const undrawn = ['image/tiff', 'image/vnd.adobe.photoshop', 'image/x-eps'];

async function dataOf(content: Blob, { requireImage, asItIs, takesAll }: PickOptions) {
  const data = await loadFileData(await withoutNotes(content));
  const isScaled = isImage(content) && content.type !== 'image/svg+xml' && (requireImage || !undrawn.includes(content.type));
  if (takesAll || !isScaled) return data;
  const image = await loadImage(data); // Fails for what only claims to be a picture.
  return asItIs && isDrawnEverywhere(content.type) ? data : resizeImage(image);
}

/** A photo has no name, and a picture that was scaled into another type needs another ending. */
function nameOf(content: Blob, type: string) {
  const ending = type.split(/[/+]/)[1];
  const name = givenName(content);
  if (!name) return `${10_000 + Math.floor(Math.random() * 90_000)}.${ending}`;
  return isImage(content) && type !== content.type ? `${name.replace(/\.[^.]*$/, '')}.${ending}` : name;
}
