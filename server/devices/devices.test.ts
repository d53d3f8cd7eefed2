/*
 * Plays devices that send and fetch submissions, and checks whose changes count, what a later sync
 * tells and how an uploaded database is passed on. Each test gets a new server, a signed-in
 * resident and a new `cid`, the id under which a device knows its record. `site.as` switches the
 * person between requests, so the order of the lines decides who is asking.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { send } from '../../src/lib/data';
import { generateUuid } from '../../src/lib/entity';
import { serverForTest, type TestServer } from '../testing';

const submissions = '/feature/core/coresubmission/api';
let site: TestServer;
let cid: string;

beforeEach(() => {
  site = serverForTest();
  site.seed.login({ email: 'other@example.com', firstname: 'Noah', lastname: 'Larsen' });
  site.as('resident@example.com');
  cid = generateUuid();
});
afterEach(() => vi.unstubAllEnvs());

test("a submission is nobody else's business, whatever a device sends", async () => {
  const {
    body: { id },
  } = await site.request('POST', submissions, { filename: 'Mine', cid, changes: { filename: 1 } });
  site.as('other@example.com');
  const answers = [
    await site.request('PUT', `${submissions}/${id}`, { filename: 'Taken', cid, changes: { filename: 2 } }),
    await site.request('DELETE', `${submissions}/${id}?cid=${cid}&change=3`),
    await site.request('POST', submissions, { user_id: 2, cid, changes: { user_id: 4 } }),
    await site.request('PUT', `${submissions}/999`, { filename: 'Under an id of my choice', cid, changes: { filename: 5 } }),
    await site.request('POST', submissions, { cid: 'mine', changes: { filename: 6 } }),
  ];
  // In the order sent: three requests that touch another person's record, an id that does not
  // exist, and a `cid` that is no UUID.
  expect(answers.map(({ status }) => status)).toEqual([403, 403, 403, 404, 400]);
  expect((await site.request('PUT', `${submissions}/${id}`, { cid, changes: { filename: 0 } })).body).not.toHaveProperty('filename');

  site.server.records('Core.Submission').remove([id]);
  // Still asked as the other person, who must not even learn that there was something to delete.
  // The owner gets its id below.
  expect((await site.request('GET', `${submissions}?last_sync=1`)).body).toEqual([]);
  expect((await site.request('PUT', `${submissions}/${id}`, { cid, changes: { filename: 7 } })).status).toBe(404);
  site.as('resident@example.com');
  expect((await site.request('GET', `${submissions}?last_sync=1`)).body).toEqual([{ id, destroyed: expect.any(String) }]);
  site.as();
  expect((await site.request('POST', submissions, { cid, changes: { filename: 8 } })).status).toBe(401);
});

test('of a whole record only the changes that are new count', async () => {
  const {
    body: { id },
  } = await site.request('POST', submissions, { filename: 'First', slide: 1, cid, changes: { filename: 1, slide: 1 } });
  site.server.records('Core.Submission').save({ filename: 'From the office', score: 7 }, id);
  // The `cid` leads back to the same record. Change 1 of the filename has counted already, so the
  // office's name stays; slide 2 is newer than 1 and is taken; the score is not among the changes,
  // so its null is ignored.
  const again = { filename: 'First', slide: 2, score: null, cid, changes: { filename: 1, slide: 2 } };
  expect((await site.request('POST', submissions, again)).body).toMatchObject({ id, cid, filename: 'From the office', slide: 2, score: 7 });
});

test('a device hears of what was changed after the clocks went back', async () => {
  vi.stubEnv('TZ', 'Australia/Sydney');
  const { user: user_id } = site.as('resident@example.com')!;
  const id = site.seed.insert('Core.Submission', { user_id, modified: '2027-04-04 02:10:00' });
  // On this night 03:00 became 02:00 again, so 02:10 came twice. The second one was 20 minutes
  // after this sync, although its text sorts before 02:50.
  const lastSync = Date.parse('2027-04-04T02:50+11:00');
  expect((await site.request('GET', `${submissions}?last_sync=${lastSync}`)).body).toMatchObject([{ id }]);
});

test('a change that was stored is not refused, even when its record is too long to be answered', async () => {
  const long = { slide_history: ['a'.repeat(990_000)] };
  // Expanded, these 50 records come to some 49.5 million characters.
  const linked_submissions = Array.from({ length: 50 }, () => site.seed.insert('Core.Submission', long));
  const { id } = (await site.request('POST', submissions, {})).body;
  site.seed.save('Core.Submission', { linked_submissions }, id);
  const sent = { filename: 'Mine', cid, changes: { filename: 1 } };
  expect(await site.request('PUT', `${submissions}/${id}?expand=linked_submissions`, sent)).toMatchObject({ status: 200, body: { id } });
  expect((await site.request('GET', `${submissions}/${id}`)).body.filename).toBe('Mine');
});

test("a database goes to support in the name of who is signed in, under a name of the server's making", async () => {
  function upload(content: string) {
    const form = new FormData();
    form.set('file', new Blob([content]), '../../site.db');
    form.set('info', JSON.stringify({ reasonForUpload: 'Slow\nFrom: the boss', user: { email: 'admin@example.com' } }));
    return send('POST', '/feature/core/core/uploadMobileAppDatabase', form);
  }
  await expect(upload('<script>')).rejects.toThrow('This is no database.');
  expect(await upload('SQLite format 3\0 and so on')).toEqual({ to: 'support@example.com' });
  const [from, reason, link] = site.server.outbox.list({ to: 'support@example.com' })[0]!.body.split('\n');
  // The line break in the reason has become a space, so it cannot pass for a line of its own, and
  // the sender is the signed-in resident, not the user named in the form.
  expect([from, reason]).toEqual([expect.stringContaining('resident@example.com'), 'Reason: Slow From: the boss']);
  expect(link).toMatch(/\/mobileAppDatabase\/site-[0-9a-f]{24}\.sqlite$/);

  // Even the resident who sent the database may not fetch it; the admin may.
  expect((await site.request('GET', link!)).status).toBe(403);
  site.as('admin@example.com');
  expect((await site.request('GET', link!)).body).toContain('and so on');
  site.as();
  await expect(upload('SQLite format 3\0')).rejects.toMatchObject({ status: 401 });
});
