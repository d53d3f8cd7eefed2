/*
 * Pins how much one request may read, write or send back. Records are prepared through `seed` or a
 * first request, then a request goes over a bound or stays under it, and its status is compared:
 * 413 where the whole is too much, 422 where a single value or place is refused. Several tests
 * follow a refusal with a lighter request on the same records, which has to succeed, so a bound
 * that is set too low fails here as well as one that is missing.
 */
import { randomBytes } from 'node:crypto';
import { expect, test } from 'vitest';
import type { Batch } from '.';
import { ownMember, siteForTest } from '../session/testing';
import { serverForTest } from '../testing';

const submissions = '/feature/core/coresubmission/api';
const activities = '/feature/examples/examplesactivity/api';
const daily = (pattern: object) => ({
  _event_id: { start_date: '2040-01-01', is_recurring: 1, _recurring_pattern_id: { recurring_type: 'daily', ...pattern } },
});

function signedIn() {
  const site = siteForTest();
  site.as(site.user.email);
  return site;
}

// Thirty records that each link to all thirty give 900 linked records at one level, but 30 × 30 ×
// 30 × 30 = 810,000 at three.
test('an expand along a relation to itself is refused before it multiplies; one level of it is answered', async () => {
  const site = signedIn();
  const ids = Array.from({ length: 30 }, () => site.seed.insert('Core.Submission', { user_id: site.user.id }));
  // Links are saved in a second pass because each record names all the others and itself, so every
  // id has to exist first.
  for (const id of ids) site.seed.save('Core.Submission', { linked_submissions: ids }, id);
  const expanded = (depth: number) => site.request('GET', `${submissions}?expand=${Array(depth).fill('linked_submissions').join('.')}`);
  expect((await expanded(1)).body[29]._linked_submissions).toHaveLength(30);
  expect(await expanded(3)).toMatchObject({ status: 413, body: { message: expect.stringContaining('expand') } });
});

// What is sent is tiny, since each of the 70 entries holds only an id. Answering each with the
// whole record would take 70 × 990,000 = 69.3 million letters. The expand in the second request
// leads from each of the 70 parts back to the same large record.
test('a large record is not sent again and again: neither as the answer to a list of saves, nor inside each of its parts', async () => {
  const site = signedIn();
  const large = { slide_history: ['a'.repeat(990_000)], _submission_datas: Array(70).fill({}) };
  const { id } = (await site.request('POST', submissions, large)).body;
  expect((await site.request('PUT', submissions, Array(70).fill({ id }))).status).toBe(413);
  expect((await site.request('GET', `${submissions}/${id}?expand=submission_datas.submission_id`)).status).toBe(413);
});

test('a list of long texts is read a few records at a time, and comes whole', async () => {
  const site = signedIn();
  // Short texts come first and the long ones late, so a batch size that suits the first sixty
  // records would be wrong for those after them.
  const lengths = [...Array(60).fill(10), 4_000_000, 4_000_000, 9_000_000, 10];
  const ids = lengths.map(
    length => site.seed.save('Core.Submission', { user_id: site.user.id, _submission_datas: [{ data: 'a'.repeat(length) }] }).id,
  );
  for (const expand of ['submission_datas', 'plainhtml']) {
    const batches = [];
    const own = new URLSearchParams({ expand, ids: ids.join('|'), sort: 'id' });
    // A batch without `next` is the last one and ends the loop.
    for (let batch: Batch | undefined = site.server.records('Core.Submission').batches(own); batch; batch = batch.next?.())
      batches.push(batch.rows.map(({ id }) => id));
    // Comparing the ids in order shows that no record is lost, repeated or moved where one batch
    // ends and the next begins.
    expect(batches.flat()).toEqual(ids);
  }
  const { body } = await site.request('GET', `${submissions}?expand=submission_datas&sort=id`);
  expect(body.map(({ _submission_datas: [{ data }] }: any) => data.length)).toEqual(lengths);
});

// The 24 parts hold 23.76 million letters, and one more would make 24.75 million. Parts named by
// id alone add no text, so a document near the bound can still be saved, and read with everything
// expanded.
test('a document does not grow until nobody can read it', async () => {
  const site = signedIn();
  const long = { data: 'a'.repeat(990_000) };
  const { id, submission_datas } = site.seed.save('Core.Submission', { user_id: site.user.id, _submission_datas: Array(24).fill(long) });
  const known = submission_datas.map((part: number) => ({ id: part }));
  expect((await site.request('PUT', `${submissions}/${id}`, { _submission_datas: [...known, long] })).status).toBe(413);
  expect((await site.request('PUT', `${submissions}/${id}`, { _submission_datas: known })).status).toBe(200);
  expect((await site.request('GET', `${submissions}/${id}?expand=all|plainhtml`)).status).toBe(200);
});

// Expanding the links would read 72 × 990,000 = 71.28 million letters through one small record.
// Both ways to it are tried, by address and by filter. The plain list still answers with all 73:
// the 72 and the one that links to them.
test('long texts of many records are not read through one of them', async () => {
  const site = signedIn();
  const long = { user_id: site.user.id, slide_history: ['a'.repeat(990_000)] };
  const linked_submissions = Array.from({ length: 72 }, () => site.seed.insert('Core.Submission', long));
  const { id } = site.seed.save('Core.Submission', { user_id: site.user.id, linked_submissions });
  for (const query of [`/${id}?expand=linked_submissions`, `?ids=${id}&expand=linked_submissions`])
    expect((await site.request('GET', submissions + query)).status).toBe(413);
  expect((await site.request('GET', submissions)).body).toHaveLength(73);
});

test('three drawings on photos fit into one document, and can be read with their markup', async () => {
  const site = signedIn();
  // Random bytes matter here: "+" and "/", about 2 in 64 letters, become three letters each in
  // `encodeURIComponent`. That makes some 7.3 million per drawing and 22 million for three,
  // whereas a repeated "a" would not grow at all.
  const picture = randomBytes(5.175e6).toString('base64'); // 6.9 million letters, some of which are encoded once more.
  const data = { toUrl: encodeURIComponent(`<img src="data:image/png;base64,${picture}"/>`) };
  const answers = Array.from({ length: 40 }, (_, index) => ({ data: index < 3 ? data : 'An answer' }));
  const { status, body } = await site.request('POST', submissions, { _submission_datas: answers });
  expect([status, (await site.request('GET', `${submissions}/${body.id}?expand=all|plainhtml`)).status]).toEqual([200, 200]);
});

// All 2000 entries name the same stored part of 900,000 letters, so a short request causes long
// work. The new filename travels with them and must be gone afterwards, which shows that nothing
// is kept of a refused save.
test('a request that works for too long is refused, and takes back all that it did', async () => {
  const site = signedIn();
  const { body } = await site.request('POST', submissions, { _submission_datas: [{ data: { file: 'a'.repeat(900_000) } }] });
  const sent = { filename: 'Changed', _submission_datas: Array(2000).fill({ id: body.submission_datas[0] }) };
  expect((await site.request('PUT', `${submissions}/${body.id}`, sent)).status).toBe(413);
  expect((await site.request('GET', `${submissions}/${body.id}`)).body.filename).toBeNull();
});

// Looked through once for each entry, it would take minutes.
test('a list that names one record over and over is saved at once', async () => {
  const site = signedIn();
  const id = site.seed.insert('Core.Submission', { user_id: site.user.id });
  // Both ways of naming links are sent together, as ids and as records. The answer holds `id` once
  // and nothing of `id + 1`.
  const body = { linked_submissions: Array(20_000).fill(id), _linked_submissions: Array(20_000).fill({ id: id + 1 }) };
  expect((await site.request('PUT', `${submissions}/${id}`, body)).body.linked_submissions).toEqual([id]);
});

// Each row gives a title, an address, a body and the expected status. The body is a function
// because the member's id is known only once the test has its site. Large content alone is no
// reason to refuse: millions of letters in one answer pass, while 200 password changes are too
// much work and a name of 10,001 letters is a fault of that field. 2 ** 53 is one above the
// largest safe integer.
test.each<[string, string, (member: number) => unknown, number]>([
  ['many passwords', ownMember, id => Array(200).fill({ id, password: 'twelve letters', confirm_password: 'twelve letters' }), 413],
  ['an interval beyond the safe numbers', activities, () => [daily({ interval: 2 ** 53 })], 200],
  [
    'a plan that was drawn in a text, with 100,000 commas',
    submissions,
    () => [{ _submission_datas: [{ data: 'L10,20'.repeat(100_000) }] }],
    200,
  ],
  ['a long name', ownMember, id => [{ id, lastname: 'a'.repeat(10_001) }], 422],
  [
    'an answer that holds a file',
    submissions,
    () => [{ _submission_datas: [{ data: [{ file: 'a.png', data: `data%3Aimage%2Fpng%3Bbase64%2C${'a'.repeat(6e6)}` }] }] }],
    200,
  ],
  [
    'a drawing on a photo',
    submissions,
    () => [{ _submission_datas: [{ data: { toUrl: encodeURIComponent(`<img src="data:image/png;base64,${'a'.repeat(4e6)}"/>`) } }] }],
    200,
  ],
])('saving %s', async (_, address, body, status) => {
  const site = signedIn();
  expect((await site.request('PUT', address, body(site.user.member_id))).status).toBe(status);
});

// The chain has 300 links, `ids[1]` at its top and `ids[300]` at its bottom. Deleting from the top
// is refused, as is adding a level below the last. From `ids[150]` down there are 151 links, few
// enough to delete.
test('links that stand too deep in one another are neither made nor deleted: a full stack would break the database', async () => {
  const { as, request, seed } = serverForTest();
  as('admin@example.com');
  const links = '/admin/core/coresupermenulink/api';
  const ids = [0];
  // The leading 0 keeps index and depth equal, and `|| null` turns it into no parent for the first
  // link.
  for (let depth = 0; depth < 300; depth++) ids.push(seed.insert('Core.SupermenuLink', { name: 'Deep', parent_id: ids.at(-1) || null }));
  const tries = [await request('DELETE', `${links}/${ids[1]}`), await request('POST', links, { name: 'Deeper', parent_id: ids.at(-1) })];
  expect(tries.map(({ status }) => status)).toEqual([413, 422]);
  expect((await request('DELETE', `${links}/${ids[150]}`)).status).toBe(200);
});
