/*
 * Sends requests to servers built for one test and checks what the HTTP layer answers: which input
 * and which callers it refuses, where links in letters lead, who may read responses across
 * origins, and whether long answers let others be served. No server outlives its test, so the
 * order of the tests does not matter. Letters are read back from the server's outbox, and
 * `withTurns` measures the long answers by counting turns of the event loop.
 */
import { Hono, type Context } from 'hono';
import { expect, test } from 'vitest';
import { email, ownMember, siteForTest } from '../session/testing';
import { seedPassword, serverForTest } from '../testing';
import { laboratory, labEntity } from '../testing/laboratory';
import { originsIn, senderOf } from './address';
import { sendCsv } from './csv';

test('a NUL, or a value that cannot be read as a text, is refused wherever it stands', async () => {
  const site = siteForTest();
  // The NUL becomes %00 here, so no zero byte stands in the body itself. Only the decoded fields
  // show it, which is why `bodyOf` checks them after parsing.
  const form = new URLSearchParams({ email: `${email}\0a`, password: seedPassword }).toString();
  site.as('admin@example.com');
  const answers = [
    await site.login({ email: `${email}\0a` }),
    await site.request('POST', '/feature/core/core/login/local', form, { 'content-type': 'application/x-www-form-urlencoded' }),
    await site.request('GET', `${ownMember}?email=${email}%00a`),
    await site.request('PUT', `${ownMember}/1`, { firstname: '\0Jun' }),
    await site.request('PUT', `${ownMember}/1`, { dob: { toString: 1 }, image: [{ toString: 1 }] }),
  ];
  expect(answers.map(({ status }) => status)).toEqual([400, 400, 400, 400, 400]);
});

// An IPv6 address is cut to its first four groups, after "::" is filled up with zeros: 2001:db8::1
// has three groups, gets five zeros, and counts as 2001:db8:0:0. One with dots holds an IPv4
// address and stays whole, or all of those would count as one sender.
test.each([
  ['203.0.113.7', '203.0.113.7'],
  ['::ffff:203.0.113.7', '::ffff:203.0.113.7'],
  ['2001:db8:0:7:a:b:c:d', '2001:db8:0:7'],
  ['2001:db8::1', '2001:db8:0:0'],
  ['::1', '0:0:0:0'],
])('a request from %s is counted for %s', (remoteAddress, sender) => {
  expect(senderOf({ env: { incoming: { socket: { remoteAddress } } } } as unknown as Context)).toBe(sender);
});

test('on loopback neither a foreign name nor a proxy is answered, and beyond it no link leads to the host that a request claims', async () => {
  expect((await serverForTest().request('GET', 'http://evil.example/outbox')).status).toBe(421);
  const passedOn = { 'x-forwarded-for': '203.0.113.7' };
  // The name is right this time, so it is the forwarding header alone that leads to the refusal.
  expect((await serverForTest().request('GET', 'http://localhost/outbox', undefined, passedOn)).status).toBe(421);

  const { server, request } = serverForTest({ isExposed: true });
  async function linkOfLetter() {
    await request('PUT', 'http://evil.example/feature/users/api/0', { email });
    // The outbox lists the newest first, so this is the letter that the request above has caused.
    return new URL(/http\S+/.exec(server.outbox.list()[0]!.body)![0]).origin;
  }
  // `ownAddress` falls back to localhost and port 80 where a request has no socket, and an origin
  // leaves out port 80.
  expect(await linkOfLetter()).toBe('http://localhost');
  server.records('Core.Setting').save({ site_url: 'https://pelbrook.example/' }, server.settings().id);
  expect(await linkOfLetter()).toBe('https://pelbrook.example');
});

test('on loopback a letter leads to where the server answers, whatever the address of the site', async () => {
  const { server, request } = serverForTest();
  server.records('Core.Setting').save({ site_url: 'https://pelbrook.example/' }, server.settings().id);
  await request('PUT', '/feature/users/api/0', { email });
  expect(server.outbox.list()[0]!.body).toContain('http://localhost/reset_password?');
});

/** How often others could have been served while a response was made and read. */
async function withTurns<Result>(work: () => Promise<Result>) {
  let [turns, isRunning] = [0, true];
  // An immediate that is set while immediates run waits for the next round of the event loop, so
  // this counts rounds. Work that never lets go would leave the count at the 1 of the first call.
  const takeTurn = () => isRunning && (turns++, setImmediate(takeTurn));
  takeTurn();
  const result = await work();
  isRunning = false;
  return { result, turns };
}

test('only the named origins of packed apps may read responses, refusals included, and none with a cookie', async () => {
  const shell = 'capacitor://localhost';
  // The slashes at the end are there on purpose: browsers send an origin without one, and
  // `originsIn` has to take them off for the two to match.
  const [open, closed] = [serverForTest({ appOrigins: originsIn(`http://localhost:4000/, ${shell}/`) }), serverForTest()];
  const allowedBy = async ({ request }: typeof open, origin: string) =>
    Object.fromEntries((await request('GET', '/admin/users/api', undefined, { origin })).headers);

  const headers = await allowedBy(open, shell);
  expect(headers).toMatchObject({ 'access-control-allow-origin': shell, 'access-control-expose-headers': expect.stringContaining('Date') });
  expect(headers).not.toHaveProperty('access-control-allow-credentials');
  expect(await allowedBy(open, 'https://evil.example')).not.toHaveProperty('access-control-allow-origin');
  expect(await allowedBy(closed, shell)).not.toHaveProperty('access-control-allow-origin');
});

test('a long list leaves room for other requests', async () => {
  const site = laboratory();
  for (let count = 0; count < 2000; count++) site.seed.insert(labEntity('Note'), { text: 'a' });
  const { result, turns } = await withTurns(() => site.request('GET', '/feature/lab/labnote/api'));
  expect(result.body).toHaveLength(2000);
  expect(turns).toBeGreaterThan(5);
});

test('so does a long export', async () => {
  const batches = Array.from({ length: 20 }, (_, id) => [{ id }]);
  const app = new Hono().get('/', c => sendCsv(c, 'notes', { Id: row => row.id }, batches));
  // The text is read within the measured work, because the pieces are made only as the body is
  // read.
  const { result, turns } = await withTurns(async () => (await app.request('/')).text());
  // The heading and 20 batches of one row each.
  expect(result.trim().split('\r\n')).toHaveLength(21);
  expect(turns).toBeGreaterThan(15);
});
