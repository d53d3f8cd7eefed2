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
