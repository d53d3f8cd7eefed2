/*
 * Checks the built server from outside: its pages and headers through the fixtures, and its
 * starts, refusals and stops through servers that a test runs itself. `Site.start` rejects with
 * what the server wrote to stderr, which is how the refusals are read. `stop` deletes the data
 * folder unless told to keep it, but a refused start leaves the folder to the test.
 */
import { once } from 'node:events';
import { cpSync, rmSync, truncateSync, writeFileSync } from 'node:fs';
import { createServer, type AddressInfo } from 'node:net';
import { networkInterfaces } from 'node:os';
import { join } from 'node:path';
import { expect, Site, test } from './fixtures';

test('the portal bar leads through the pages, to the sign-in and out again', async ({ portal }) => {
  const page = await portal(null);
  await page.getByRole('link', { name: 'House rules' }).click();
  await expect(page.getByRole('heading', { name: 'Quiet hours' })).toBeVisible();
  await expect(page.getByRole('link', { name: 'Sign in' })).toBeVisible();

  // The steps below go on with the page of the first call, so this call has to sign in on that
  // same page.
  await portal('admin@example.com', '/no-such-page');
  await expect(page.getByRole('heading', { name: 'Page not found' })).toBeVisible();
  await page.getByRole('button', { name: 'Jun Sato' }).click();
  await page.getByRole('button', { name: 'Sign out' }).click();
  await expect(page.getByRole('button', { name: 'Jun Sato' })).toBeHidden();
  // `page.request` shares the page's cookies, so the 401 shows that the session itself has ended
  // and not just its button.
  expect((await page.request.get('/admin/users/api')).status()).toBe(401);
});

test('scripts are packed and kept for good, and nothing beside them is handed out', async ({ request }) => {
  const [script] = /\/assets\/[\w-]+\.js/.exec(await (await request.get('/app/')).text())!;
  expect((await request.get(script)).headers()).toMatchObject({
    'content-encoding': 'gzip',
    'cache-control': expect.stringContaining('immutable'),
  });
  // An encoded slash keeps the dots inside one path segment, so the client does not resolve them
  // before it sends the path.
  for (const path of ['/assets/..%2f..%2fserver%2fmain.js', '/site/img/..%2fsite.db', '/site/files/%2e%2e%2fsite.db', '/%00']) {
    expect((await request.get(path)).status(), path).toBe(404);
  }
});

test('packed pages and records keep the headers that protect them', async ({ request }) => {
  for (const path of ['/app/', '/', '/feature/core/corepage/api', '/custom/core/core/settings']) {
    expect((await request.get(path, { headers: { 'accept-encoding': 'gzip' } })).headers(), path).toMatchObject({
      'cache-control': 'no-store',
      'x-content-type-options': 'nosniff',
      'x-frame-options': 'SAMEORIGIN',
    });
  }
});

test('what was saved outlives a server that is killed, and a second server on the same data is turned away', async () => {
  const first = await Site.start();
  const { id } = await (await first.as('admin@example.com'))('POST', '/admin/core/corecurrency/api', { code: 'NZD', name: 'Kiwi dollar' });
  // This has to happen while the first server runs. SIGKILL then gives that server no chance to
  // tidy up, so the next start must cope with what it left in the folder.
  await expect(Site.start({ DATA: first.folder })).rejects.toThrow(/in use by process.*delete \S+site\.db\.pid/);
  await first.stop({ signal: 'SIGKILL', keepsData: true });

  const second = await Site.start({ DATA: first.folder });
  const saved = await (await second.as('admin@example.com'))('GET', `/admin/core/corecurrency/api/${id}`).finally(() => second.stop());
  expect(saved.name).toBe('Kiwi dollar');
});

test('a server that cannot start says in one sentence what to do', async () => {
  const running = await Site.start();
  const [folder, port] = [Site.emptyFolder(), new URL(running.address).port];
  const file = join(folder, 'site.db');
  writeFileSync(file, 'No database, but a text that is as long as the head of one. '.repeat(20));
  try {
    // Each case overrides one setting. In the first four, DATA is still the folder with the
    // unreadable site.db, so their complaints also show that port and host are checked before the
    // database. The fifth asks for a folder below a plain file.
    for (const [environment, way] of [
      [{ PORT: 'http' }, /PORT must be a number/],
      [{ PORT: '70000' }, /PORT must be a number/],
      [{ PORT: port }, /name another port/],
      [{ HOST: '192.0.2.1' }, /Leave HOST out/],
      [{ DATA: join(file, 'data') }, /name another one with DATA/],
      [{ DATA: folder }, /Replace the whole folder with a backup/],
    ] as const) {
      const complaint = await Site.start({ DATA: folder, ...environment }).catch(({ message }) => message);
      // A dot matches no line break, so exactly one line may follow the first; a stack trace would
      // fail here.
      expect(complaint).toMatch(/^The server ended with code 1:\n.+\n$/);
      expect(complaint).toMatch(way);
    }
  } finally {
    await running.stop();
    rmSync(folder, { recursive: true });
  }
});

test('a server does not start where browsers would find another program as "localhost"', async () => {
  const addresses = Object.values(networkInterfaces()).flatMap(found => found?.map(({ address }) => address));
  test.skip(!addresses.includes('::1'), 'This machine has no IPv6.');
  // Only the IPv6 loopback is taken, so the same port may still be free on 127.0.0.1. The empty
  // HOST below replaces the address that `Site.start` would set.
  const other = createServer().listen(0, '::1');
  await once(other, 'listening');
  const folder = Site.emptyFolder();
  const { port } = other.address() as AddressInfo;
  try {
    await expect(Site.start({ HOST: '', PORT: String(port), DATA: folder })).rejects.toThrow(/name another port/);
  } finally {
    other.close();
    rmSync(folder, { recursive: true });
  }
});

test("the copy of a running server's folder has a server of its own, unless it was copied in the middle of a change", async () => {
  const running = await Site.start();
  const [copy, half] = [Site.emptyFolder(), Site.emptyFolder()];
  for (const folder of [copy, half]) cpSync(running.folder, folder, { recursive: true });
  // This cuts only while the seeded database is larger than 2,000,000 bytes; a smaller file would
  // be padded instead.
  truncateSync(join(half, 'site.db'), 2_000_000);
  try {
    await (await Site.start({ DATA: copy })).stop();
    // The second try shows that the first refusal has not changed the folder into one that starts.
    for (const _ of [1, 2]) await expect(Site.start({ DATA: half })).rejects.toThrow(/Replace the whole folder with a backup/);
  } finally {
    await running.stop();
    rmSync(half, { recursive: true });
  }
});
