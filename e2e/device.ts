import type { Page } from '@playwright/test';

/** Whether the text stands anywhere in the files of the device's databases. Poll it: a file that is being written cannot be read. */
export const filesHold = (page: Page, text: string) =>
  page.evaluate(async wanted => {
    const holds = async (entry: any): Promise<boolean> =>
      entry.kind === 'file' // The types lack the listing of a folder.
        ? (await (await entry.getFile()).text()).includes(wanted)
        : (await Promise.all((await (Array as any).fromAsync(entry.values())).map(holds))).includes(true);
    return holds(await navigator.storage.getDirectory()).catch(() => 'in use');
  }, text);

/** Opens a page of the site, and waits until the device has its copy. */
export async function synced(page: Page, open: () => Promise<unknown>) {
  await page.addInitScript(`addEventListener('DOMContentLoaded', function listen() {
    if (!window.VESKA) return setTimeout(listen);
    VESKA.vent.on('trigger:app:sync:complete', () => { window.isSynced = true; });
  })`);
  await open();
  await page.waitForFunction('window.isSynced');
}
