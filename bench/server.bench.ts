/*
 * Measures the server with large amounts of data: single requests for lists, what other requests
 * wait while a heavy one runs, and the start with an empty and a filled folder. Sites for the
 * lists are filled by SQL before any request is timed. Each list is also held against a bare
 * server that sends the same bytes, which shows what the sending alone costs.
 */
import { createServer, get } from 'node:http';
import type { AddressInfo } from 'node:net';
import { Site, test } from '../e2e/fixtures';
import { heavyRequests, type Ask } from '../server/testing/heavy-requests';
import { addResidents, siteWith, upTo, word } from './crowd';
import { medianOf, report, timed } from './measure';

/** Times a request to the last byte of its response, beside a server that only sends the same bytes. */
async function measure(site: Site, email: string, name: string, path: string) {
  const headers = { authorization: `Bearer ${(await site.login(email)).jwtToken}` };
  // The median of 15 requests. Nothing reads the body, so resume has to let it flow, or the end
  // would never come.
  const timeOf = (address: string) =>
    medianOf(15, () => timed(() => new Promise(done => get(address, { headers }, response => response.on('end', done).resume()))));
  const read = await site.request('GET', path, undefined, headers);
  // Built once, so the bare server does no work on it while it is timed.
  const answer = Buffer.from(JSON.stringify(read));
  const value = await timeOf(site.address + path);
  // Port 0 lets the system choose a free one, which can be asked for only once the server listens.
  const bare = createServer((_, response) => response.end(answer)).listen(0, '127.0.0.1');
  await new Promise(listening => bare.once('listening', listening));
  const baseline = await timeOf(`http://127.0.0.1:${(bare.address() as AddressInfo).port}`);
  // Closing alone would wait for connections that are kept alive.
  bare.close().closeAllConnections();

  // An answer in pages tells its total in its state; a plain list is counted itself.
  const count: number = read.state?.total ?? read.length;
  report(`${name} (${count.toLocaleString('en')})`, { value, unit: 'ms', baseline: ['sending alone', baseline], limit: 100 });
}

test('an administration of 100,000 records', async () => {
  const site = await siteWith(database => {
    database.script(`${upTo(100_000)} INSERT INTO plugin_corvanta_universitys (name) SELECT ${word} || ' University' FROM numbers`);
    addResidents(database, 100_000, 1);
  });
  // These are only the ends of addresses: the loop below puts the common beginning before them, so
  // that the first becomes /admin/corvanta/corvantauniversity/api.
  const [universities, residents] = ['university/api?expand=region&', 'student/api?expand=member_id|property&'];
  const lists = {
    'first page': `${universities}page=1`,
    'page 3,000, sorted backwards': `${universities}page=3000&sort=name&direction=DESC`,
    'search for a part of the name': `${universities}page=1&CorvantaUniversity_name=abc`,
    'residents, first page': `${residents}page=1`,
    'residents by last name': `${residents}page=40&sort=Member.lastname&direction=DESC`,
    'residents by a column without index': `${residents}page=1&sort=modified`,
    'residents by a part of the last name': `${residents}page=1&Member_lastname=abc`,
    'residents by a common letter': `${residents}page=1&Member_lastname=a`,
    'residents of one property': `${residents}page=1&CorvantaStudent_property_id=1`,
  };
  for (const [name, path] of Object.entries(lists)) await measure(site, 'admin@example.com', name, `/admin/corvanta/corvanta${path}`);
  await site.stop();
});

test('the residents of a member of staff', async ({ site: seeded }) => {
  const list = '/feature/corvanta/corvantastudent/api';
  // Asked of the seeded site, to learn how many residents this member of staff sees and in which
  // property more must be put.
  const theirs = await (await seeded.as('staff@example.com'))('GET', list);
  // With 60 seen already, 4,940 are added to the property of the first one.
  const site = await siteWith(database => addResidents(database, 5000 - theirs.length, theirs[0].property_id));
  await measure(site, 'staff@example.com', 'with member and property', `${list}?expand=member_id|property`);
  await measure(site, 'staff@example.com', 'one page of them', `${list}?expand=member_id|guardians&page=1`);
  await site.stop();
});

test('10,000 submissions of a document', async ({ site: seeded }) => {
  const [{ content_area_id: area }] = await (
    await seeded.as('admin@example.com')
  )('GET', '/admin/core/coredocument/api?CoreDocument_name=Room check-in');
  const site = await siteWith(database => {
    // The first submission found is the pattern: its answers are copied for every new one.
    const [seed] = database.column(`SELECT id FROM plugin_core_submissions WHERE content_area_id = ${area}`);
    const answer = 'content_area_id, data, page_tile_id, tile_type_id, slide_id, question_name';
    // Both statements count 1000 + n, which ties each copied set of answers to its submission.
    // With the seeded one, 9,999 copies make 10,000.
    database.script(`
      ${upTo(9999)} INSERT INTO plugin_core_submissions (id, content_area_id, finished, created)
      SELECT 1000 + n, ${area}, 1, datetime('now', -(abs(random()) % 500000) || ' minutes') FROM numbers;
      ${upTo(9999)} INSERT INTO plugin_core_submission_datas (submission_id, ${answer})
      SELECT 1000 + n, ${answer} FROM numbers, plugin_core_submission_datas WHERE submission_id = ${seed}`);
  });
  const list = `/admin/core/coresubmission/api?expand=all&CoreSubmission_content_area_id=${area}|999&`;
  const lists = {
    'first page': 'page=1&sort=CoreSubmission.id&direction=DESC',
    'page 300, sorted by time': 'page=300&sort=CoreSubmission.created',
    'search by id': 'page=1&CoreSubmission_id=7000',
  };
  for (const [name, query] of Object.entries(lists)) await measure(site, 'admin@example.com', name, list + query);
  await site.stop();
});

test('how long a heavy request makes others wait', async ({ site }) => {
  for (const [name, { email, prepare, send, status }] of Object.entries(heavyRequests)) {
    // Without an email the request goes out with no login at all.
    const session: { [name: string]: string } = email ? { authorization: `Bearer ${(await site.login(email)).jwtToken}` } : {};
    const ask: Ask = async (method, address, sent, more) => {
      const headers = { 'content-type': 'application/json', ...session, ...more };
      // Text is sent as it is, so that a case can send a body of its own making; everything else
      // becomes JSON.
      const body = typeof sent === 'string' ? sent : JSON.stringify(sent);
      const response = await fetch(site.address + address, { method, headers, body });
      // A body that is no JSON becomes undefined, because a rejection here would end the whole
      // test.
      return { status: response.status, body: await response.json().catch(() => undefined) };
    };
    // Awaited before the heavy request starts, so the preparation is in no one's waiting time.
    const prepared = await prepare?.(ask);
    let [longest, isRunning] = [0, true];
    // Not awaited here: it has to run while the loop below asks for the settings. The flag falls
    // on failure too, or the loop would never end.
    const heavy = send(ask, prepared).finally(() => (isRunning = false));
    // One small request after another. If they take 40, 1,200 and 90 ms, the result is 1,200.
    while (isRunning) longest = Math.max(longest, await timed(() => ask('GET', '/custom/core/core/settings')));
    const answer = await heavy;
    // A case that names a status of its own is not taken for a stopped one, even if it ends in
    // 413.
    const isStopped = !status && answer.status === 413; // By the server itself, after 3 s of the processor's time.
    report(isStopped ? `${name} (stopped)` : name, { value: longest, unit: 'ms', limit: isStopped ? 4000 : 3000 });
  }
});

test('the first start', async () => {
  const timeOf = async (folder: string) => {
    const start = performance.now();
    // Resolves when the site has started, so the time ends there and stopping it is left out.
    const site = await Site.start({ DATA: folder });
    const time = performance.now() - start;
    await site.stop();
    return time;
  };
  // The second start waits for the first to be measured and stopped, so they don't slow each
  // other.
  const [first, later] = [await timeOf(Site.emptyFolder()), await timeOf(Site.copyOfData())];
  report('starting and seeding', { value: first, unit: 'ms', baseline: ['a later start', later] });
});
