/*
 * Draws pictures on a canvas in the browser, so that journeys need no image files, and answers
 * them in the form that setInputFiles takes. The bytes leave the page as base64, since evaluate
 * hands back only what can be serialised.
 */
import type { Page } from '@playwright/test';

/** A JPEG for a file input. */
export async function photo(page: Page, name: string, width: number, height: number) {
  const base64 = await page.evaluate(
    size => {
      const canvas = Object.assign(document.createElement('canvas'), size);
      Object.assign(canvas.getContext('2d')!, { fillStyle: 'teal' }).fillRect(0, 0, size.width, size.height);
      return canvas.toDataURL('image/jpeg').split(',')[1]!;
    },
    { width, height },
  );
  return { name, mimeType: 'image/jpeg', buffer: Buffer.from(base64, 'base64') };
}

/** Noise, which no encoding makes small: half a megabyte. */
export async function largePicture(page: Page) {
  const data = await page.evaluate(() => {
    const canvas = Object.assign(document.createElement('canvas'), { width: 400, height: 400 });
    const pixels = new ImageData(400, 400);
    // Each pixel has four bytes, and every fourth (positions 3, 7, 11) is its opacity, kept at
    // 255; the other three are random.
    pixels.data.forEach((_, position) => (pixels.data[position] = position % 4 === 3 ? 255 : Math.random() * 256));
    canvas.getContext('2d')!.putImageData(pixels, 0, 0);
    return canvas.toDataURL().split(',')[1]!;
  });
  return { name: 'noise.png', mimeType: 'image/png', buffer: Buffer.from(data, 'base64') };
}
