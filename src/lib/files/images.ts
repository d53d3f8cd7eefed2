import { config } from '../config';
import { dataUrlToBlob, loadFileData, typeOfDataUrl } from './content';

export interface Size {
  width: number;
  height: number;
}

/** Only the longer side is held to its limit, and nothing is ever enlarged. */
export function scaledSize({ width, height }: Size, limits: Size): Size {
  const [side, limit] = width > height ? [width, limits.width] : [height, limits.height];
  if (side <= limit) return { width, height };
  const scaled = (length: number) => Math.max(1, Math.floor((length * limit) / side));
  return { width: scaled(width), height: scaled(height) };
}

/** Only Safari draws an iPhone's HEIC, and TIFF. Whoever sees the picture in another browser would see none. */
export const isDrawnEverywhere = (type: string) => !/^image\/(hei[cf]|tiff)/.test(type);

/** The loaded image of a data URL, scaled down to the limits, as a data URL of the same type where the browser can write that type. */
export function resizeImage(image: HTMLImageElement, maxWidth?: number, maxHeight?: number): string {
  const usual = config.isApp ? { width: 800, height: 600 } : { width: config.maxImageWidth, height: config.maxImageHeight };
  const original = { width: image.naturalWidth, height: image.naturalHeight };
  const size = scaledSize(original, { width: maxWidth ?? usual.width, height: maxHeight ?? usual.height });
  const canvas = Object.assign(document.createElement('canvas'), size);
  const context = canvas.getContext('2d')!;
  context.imageSmoothingQuality = 'high';
  context.drawImage(image, 0, 0, size.width, size.height);

  const given = typeOfDataUrl(image.src);
  const type = isDrawnEverywhere(given) ? given : 'image/jpeg';
  const drawn = canvas.toDataURL(type, 1);
  // A canvas writes a GIF as a still PNG: that price is paid only to make it smaller.
  return typeOfDataUrl(drawn) !== type && size.width === original.width ? image.src : drawn;
}

/** Rejects when there is no image at the address. */
export function loadImage(source: string): Promise<HTMLImageElement> {
  return new Promise((resolve, reject) => {
    const image = new Image();
    image.crossOrigin = 'anonymous'; // The app's pictures come from the site's origin, and would lock a canvas that they are drawn on.
    image.addEventListener('load', () => resolve(image));
    image.addEventListener('error', () => reject(new Error('The image could not be loaded')));
    image.src = source;
  });
}

export const fileToImageTag = async (file: Blob) => loadImage(await loadFileData(file));

export async function resizeFileAndReturnBlob(file: Blob, maxWidth?: number, maxHeight?: number) {
  return dataUrlToBlob(resizeImage(await fileToImageTag(file), maxWidth, maxHeight));
}
