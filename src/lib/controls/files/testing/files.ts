import { onTestFinished, vi } from 'vitest';

export async function pictureFile(name: string, width = 40, height = 30, type = 'image/png') {
  const canvas = new OffscreenCanvas(width, height);
  canvas.getContext('2d')!.fillRect(0, 0, width, height);
  return new File([await canvas.convertToBlob({ type })], name, { type });
}

export const pdfFile = (name: string, bytes = 10) => new File([new Uint8Array(bytes)], name, { type: 'application/pdf' });

/** As the browser's chooser does it. Without files, the chooser was left without a choice. */
export function pickIn({ el }: { el: HTMLElement }, ...files: File[]) {
  const input = el.querySelector<HTMLInputElement>('input[type=file]')!;
  const chosen = new DataTransfer();
  for (const file of files) chosen.items.add(file);
  input.files = chosen.files;
  input.dispatchEvent(new Event('change', { bubbles: true }));
}

/** Reading this file does not begin before the function that is answered is called. */
export function holdBack(slow: Blob) {
  const read = FileReader.prototype.readAsDataURL;
  let release!: () => void;
  const released = new Promise<void>(resolve => {
    release = resolve;
  });
  const spy = vi.spyOn(FileReader.prototype, 'readAsDataURL').mockImplementation(function (this: FileReader, file) {
    if (file === slow) void released.then(() => read.call(this, file));
    else read.call(this, file);
  });
  onTestFinished(() => spy.mockRestore());
  return release;
}
