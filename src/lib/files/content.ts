import { decodePart } from '../text';

/** The bytes of a base64 text without the prefix of a data URL. */
export function base64ToBlob(base64: string, contentType = ''): Blob {
  const bytes = Uint8Array.from(atob(base64), character => character.charCodeAt(0));
  return new Blob([bytes], { type: contentType });
}

export const typeOfDataUrl = (dataUrl: string) => /^data:([^;,]*)/.exec(dataUrl)?.[1] ?? '';

export const dataUrlToBlob = (dataUrl: string) => base64ToBlob(dataUrl.slice(dataUrl.indexOf(',') + 1), typeOfDataUrl(dataUrl));

/** How many bytes a data URL holds, told by its length: four characters stand for three bytes. */
export const sizeOfDataUrl = (dataUrl: string) => Math.floor((dataUrl.replace(/=+$/, '').length - dataUrl.indexOf(',') - 1) * 0.75);

/** Reads a file into a data URL. */
export function loadFileData(file: Blob): Promise<string> {
  return new Promise((resolve, reject) => {
    const reader = new FileReader();
    reader.addEventListener('load', () => resolve(String(reader.result)));
    reader.addEventListener('error', () => reject(reader.error));
    reader.readAsDataURL(file);
  });
}

/** Stored answers keep data URLs and strokes percent-encoded. Plain ones pass unchanged. */
export const decoded = (text: string) => (/^(%|data%3A)/i.test(text) ? decodePart(text) : text);
