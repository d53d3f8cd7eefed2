/*
 * Checks `imageResize` on real canvas pixels: a picture at its limit keeps its data, and a larger
 * one becomes a JPEG whose decoded bytes fit.
 */
import { expect, test } from 'vitest';
import { recordOf } from '../../lib/data';
import { dataUrlToBlob } from '../../lib/files';
import '../model';
import { imageResize } from './image-resize';

/** Noise is what JPEG packs worst. */
function noise(side: number) {
  const canvas = Object.assign(document.createElement('canvas'), { width: side, height: side });
  const pixels = new ImageData(side, side);
  // Every fourth byte is the alpha value; at 255 the noise is fully opaque.
  for (let position = 0; position < pixels.data.length; position++) pixels.data[position] = position % 4 === 3 ? 255 : Math.random() * 256;
  canvas.getContext('2d')!.putImageData(pixels, 0, 0);
  const data = canvas.toDataURL();
  return recordOf('Core.Image', { data, size: dataUrlToBlob(data).size, type: 'image/png' });
}

test('a picture at the limit is left as it is', async () => {
  const image = noise(100);
  const data = image.get('data');
  expect((await imageResize(image, image.get('size')!)).get('data')).toBe(data);
});

test('a larger one really ends within the limit, and not far below it', async () => {
  const image = await imageResize(noise(1200));
  const { size, type } = dataUrlToBlob(image.get('data')!);
  // The record's `size` is set to the limit and not measured, so the real size is taken from the
  // decoded blob.
  expect([type, image.get('type'), image.get('size')]).toEqual(['image/jpeg', 'image/jpeg', 102_400]);
  expect(size).toBeLessThanOrEqual(102_400);
  expect(size).toBeGreaterThan(40_000);
});
