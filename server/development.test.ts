/*
 * Starts the development server on a free port with a new data folder, reports changed sources to
 * it and asks for the login page after each.
 */
import { mkdirSync, mkdtempSync, rmSync, statSync } from 'node:fs';
import { resolve } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { createServer } from 'vite';

test('the server of "npm run dev" answers on after a screen, a definition or a rule has changed, and keeps its data to itself', async () => {
  mkdirSync('.cache', { recursive: true });
  const parent = mkdtempSync('.cache/data (1) ');
  const folder = `${parent}/new`;
  vi.stubEnv('DATA', folder);
  vi.spyOn(console, 'log').mockReturnValue();
  const vite = await createServer({ logLevel: 'silent', server: { port: 0 }, optimizeDeps: { noDiscovery: true } });
  onTestFinished(async () => {
    await vite.close();
    rmSync(parent, { recursive: true });
  });
  await vite.listen();
  const ask = (path = 'login') => fetch(vite.resolvedUrls!.local[0] + path);
  await ask();

  for (const changed of ['corvanta/tiles/list/screens.ts', 'corvanta/entities/link.ts', '../server/corvanta/places/rules.ts']) {
    // Only the watcher's event is sent; the source files themselves stay untouched.
    vite.watcher.emit('change', resolve('src', changed));
    const page = await ask();
    expect([page.status, await page.text()], changed).toEqual([200, expect.stringContaining('corvanta_login_tile')]);
  }
  // The folder lies within the project, where Vite could otherwise serve its files.
  expect((await ask(`${folder}/site.db`)).status).toBe(403);
  // The mask keeps the rights of group and others: mode 0o700 gives 0, while 0o750 would give
  // 0o050.
  expect(statSync(folder).mode & 0o077, 'what other accounts of the machine may do there').toBe(0);
});
