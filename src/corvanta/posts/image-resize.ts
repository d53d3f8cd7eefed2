import type { RecordOf } from '../../lib/data';
import { loadImage, scaledSize, sizeOfDataUrl, type Size } from '../../lib/files';
import { largestFeatureImage } from '../values';

/** Below this, fewer pixels look better than a coarser encoding. */
const lowestQuality = 0.4;
/** No screen shows a feature image larger, and phones refuse a canvas the size of their own photos. */
const largestSize = { width: 2048, height: 2048 };

/** Makes the feature image that was picked for a post or an event small enough to be stored. */
export async function shrinkFeatureImage(record: { related(key: 'feature_image'): RecordOf<'Core.Image'> | null | undefined }) {
  const image = record.related('feature_image');
  if (image) await imageResize(image);
}

/** Makes a picked picture that is larger than `limit` bytes a JPEG that is not. A stored picture is left alone. */
export async function imageResize(image: RecordOf<'Core.Image'>, limit = largestFeatureImage) {
  const [source, size] = [image.get('data'), image.get('size') ?? 0];
  if (!source || size <= limit) return image;

  const picture = await loadImage(source);
  let quality = Math.max(lowestQuality, Math.sqrt(limit / size));
  let dimensions = scaledSize({ width: picture.naturalWidth, height: picture.naturalHeight }, largestSize);
  let data = asJpeg(picture, dimensions, quality);
  // The server measures what arrives.
  while (sizeOfDataUrl(data) > limit && dimensions.width * dimensions.height > 1) {
    if (quality > lowestQuality) quality = Math.max(lowestQuality, quality - 0.15);
    else dimensions = scaledSize(dimensions, { width: Math.floor(dimensions.width * 0.8), height: Math.floor(dimensions.height * 0.8) });
    data = asJpeg(picture, dimensions, quality);
  }
  return image.set({ data, size: limit, type: 'image/jpeg' });
}

function asJpeg(picture: HTMLImageElement, size: Size, quality: number) {
  const canvas = Object.assign(document.createElement('canvas'), size);
  const context = canvas.getContext('2d')!;
  context.fillStyle = 'white'; // What was transparent would turn black.
  context.fillRect(0, 0, size.width, size.height);
  context.imageSmoothingQuality = 'high';
  context.drawImage(picture, 0, 0, size.width, size.height);
  return canvas.toDataURL('image/jpeg', quality);
}
