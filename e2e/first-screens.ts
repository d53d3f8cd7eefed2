import { gzipSync } from 'node:zlib';
import type { Page } from '@playwright/test';
import { plainApp } from './fixtures';

declare global {
  interface Window {
    scriptsBefore?: string[];
  }
}

const resident = 'resident@example.com';

/** The screens with which people begin, and what stands on each once it is drawn. */
export const firstScreens = [
  ['portal sign-in', 'portal', null, '/login', 'main input', {}],
  ['list of residents', 'portal', 'staff@example.com', '/residents', '.veska-super-list-list-row', {}],
  ['app sign-in', 'app', null, 'corvanta_login_tile', 'main input', {}],
  ["visitor's home", 'app', null, undefined, 'main h1', {}],
  ["resident's home", 'app', resident, undefined, 'main h1', {}],
  ['plain app, a page', 'app', resident, undefined, 'main .veska-tile', plainApp.hosted],
  ['plain app, sign-in', 'app', null, undefined, 'main input', plainApp.hosted],
] as const;

/** Opens a page and weighs the scripts that it fetches before `shown` is there, in compressed KB. */
export async function scriptBefore(page: Page, shown: string, open: () => Promise<unknown>) {
  await page.addInitScript(noteScriptsBefore, shown);
  await open();
  const scripts = (await (await page.waitForFunction(() => window.scriptsBefore)).jsonValue())!;
  const sizes = await Promise.all(scripts.map(async address => gzipSync(await (await page.request.get(address)).body()).length));
  return { count: sizes.length, size: sizes.reduce((sum, size) => sum + size) / 1000 };
}

/** Runs in the page. What is fetched in the background from half a second on does not count, however slow the machine is. */
function noteScriptsBefore(selector: string) {
  const { setTimeout } = window;
  Object.assign(window, { setTimeout: (work: () => void, delay = 0) => setTimeout(work, delay < 500 ? delay : 60_000) });
  new MutationObserver(() => {
    if (!document.querySelector(selector)) return;
    window.scriptsBefore ??= performance
      .getEntriesByType('resource')
      .map(({ name }) => name)
      .filter(name => name.endsWith('.js'));
  }).observe(document, { childList: true, subtree: true });
}
