/*
 * Tests how submissions and their answers travel between a device's copy and a server that runs in
 * the same process. A record is usually saved on the device, `synchronise` carries it over, and
 * the test compares what the copy still holds as unsent or refused with what the server has
 * stored. Requests go through `connect`, which notes them in `sent`, translates them for a server
 * of another kind, and lets `meanwhile` step in between the server's work and its reply. Both are
 * emptied before each test.
 */
import { afterEach, beforeEach, describe, expect, test } from 'vitest';
import { openSession } from '../../../server/session';
import { serverForTest, type TestServer } from '../../../server/testing';
import { heardByStranger, saidByStranger } from '../../../server/testing/stranger';
import '../../core/late';
import { connect, keepRecordsOn, listOf, pagedListOf, recordOf, type RecordOf } from '../data';
import { entityOf } from '../entity';
import type { OfflineCopy } from './offline-copy';
import { startDevice } from './testing/device';

type Submission = RecordOf<'Core.Submission'>;

let site: TestServer;
let copy: OfflineCopy;
/** Happens once, when the server has done what the next request with this method asks. It may break the line. */
let meanwhile: { [method: string]: (() => unknown) | undefined };
/**
 * Holds the method and address of each request as the app asked for it, before the translation.
 */
const sent: string[] = [];

const submissions = () => site.server.records('Core.Submission');
const answers = () => site.server.records('Core.SubmissionData');
/**
 * Sorted by question, so that the order in which the answers were stored does not matter.
 */
const stored = () =>
  answers()
    .list({ sort: 'page_tile_id' })
    .map(({ data }) => data);
/**
 * Changes an answer behind the device's back. If the question has one already its id is passed
 * along and the answer is replaced; otherwise the id is undefined and a new one is made.
 */
const onWeb = (page_tile_id: number, data: string) =>
  answers().save({ submission_id: 1, page_tile_id, data }, answers().first({ page_tile_id })?.id);
const held = (submission: Submission) => submission.related('submission_datas')!;
/**
 * Numbers the questions from 1: `rows('A', 'B')` gives A to question 1 and B to question 2.
 */
const rows = (...texts: unknown[]) => texts.map((data, position) => ({ page_tile_id: position + 1, data }));
const opened = () => recordOf('Core.Submission', { id: 1 }).fetch({ expand: ['submission_datas'] }, { from: 'server' });
/**
 * What `synchronise` returns when nothing is left to send and nothing was refused.
 */
const inSync = { unsent: {}, refused: [] };

/**
 * Throws the kind of error that `fetch` gives when the network fails. As a `meanwhile` it runs
 * after the server has acted, so the change is stored but the device does not hear of it.
 */
function cutLine() {
  throw new TypeError('Failed to fetch');
}

// All of it against a server that knows no `cid`, tells no time, and writes its ids as texts.
beforeEach(async () => {
  site = serverForTest();
  const { user } = site.as('admin@example.com')!;
  const { jwtToken } = openSession(site.server.database, user);
  // `sent` is a constant, so it is emptied in place through its length.
  [meanwhile, sent.length] = [{}, 0];
  connect({
    async send(asked, { method, headers, body: text, signal }) {
      sent.push(`${method} ${asked}`);
      const { address, body } = heardByStranger({ address: asked, body: text as string });
      const answer = await site.server.app.request(address, { method, body, headers: { ...headers, authorization: `Bearer ${jwtToken}` } });
      const happens = meanwhile[method];
      // Cleared before it is run, so that it cannot go off twice, even if it throws or leads to
      // another request with the same method.
      meanwhile[method] = undefined;
      await happens?.();
      // The server has done its work by now: a request that was aborted meanwhile loses its reply,
      // not its effect.
      signal?.throwIfAborted();
      return new Response(saidByStranger(await answer.text()), { status: answer.status });
    },
  });
  ({ copy } = await startDevice());
});
afterEach(() => keepRecordsOn(undefined));

describe.each(['on the device', 'on the web'])('%s', place => {
  // Without a copy the records deal with the server directly, so the tests below have to hold both
  // ways. This hook runs after the outer one, which has started the device.
  beforeEach(() => void (place === 'on the web' && keepRecordsOn(undefined)));

  test('answers are merged one by one, and of the same answer the unsent one wins', async () => {
    submissions().save({ _submission_datas: rows('A', 'B', 'both', 'removed here', 'removed there', 'wanted here') });
    const submission = await opened();
    // The gaps skip positions, so these are the answers to questions 1, 3, 4 and 6.
    const [a, , both, unwanted, , wanted] = held(submission).models;
    for (const answer of [a!, both!, wanted!]) answer.set({ data: `${answer.get('data')} (mine)` });
    held(submission).remove(unwanted!);
    held(submission).add({ page_tile_id: 8, data: 'added by both (mine)' });
    // Questions 2 and 3 have an answer already, which is overwritten. Questions 7 and 8 get a new
    // one, and 8 was also added here.
    for (const [question, data] of [
      [2, 'B (theirs)'],
      [3, 'both (theirs)'],
      [7, 'C'],
      [8, 'theirs'],
    ] as const)
      onWeb(question, data);
    // These ids belong to questions 5 and 6, as the answers were numbered in the order of `rows`.
    // Nobody touched 5 here, so it stays away; 6 was changed here, so it comes back.
    answers().remove([5, 6]);
    await submission.save();

    // In the order of the questions 1, 2, 3, 6, 7 and 8, as `stored` returns them. The
    // submission's own list is compared sorted by text instead.
    const merged = ['A (mine)', 'B (theirs)', 'both (mine)', 'wanted here (mine)', 'C', 'added by both (mine)'];
    expect(
      held(await opened())
        .models.map(answer => answer.get('data'))
        .sort(),
    ).toEqual(merged.toSorted());
    expect(await copy.synchronise()).toEqual(inSync);
    expect(stored()).toEqual(merged);
  });

  test('what is done to the answers while they travel is kept', async () => {
    const submission = recordOf('Core.Submission', { _submission_datas: [{ data: 'changed' }, { data: 'removed' }, { data: 'left' }] });
    const [changed, removed] = held(submission).models;
    // Runs when the server has stored all three answers but its reply is still on the way. On the
    // web that is during the first `save`, on the device during the first `synchronise`.
    meanwhile.POST = () => {
      changed!.set({ data: 'changed again' });
      held(submission).remove(removed!).add({ data: 'added' });
    };
    await submission.save();
    await copy.synchronise();
    await Object.assign(submission, { remote: true }).save();
    await copy.synchronise();
    // The answer with id 2 is gone. The added one is checked without its id.
    expect(answers().list({ sort: 'id' })).toMatchObject([{ id: 1, data: 'changed again' }, { id: 3, data: 'left' }, { data: 'added' }]);
  });

  test('a submission that came without its answers does not lose them', async () => {
    const content_area_id = site.seed.insert('Core.ContentArea', {});
    submissions().save({ content_area_id, _submission_datas: rows('A') });
    // Fetched without expanding the answers, so the submission knows nothing about them: the
    // relation is null, which is not the same as an empty list. Saving must not turn that into "no
    // answers".
    await listOf('Core.Submission').fetch({}, { from: 'server' });
    const submission = await recordOf('Core.Submission').fetch({ where: { content_area_id } });
    expect(submission.related('submission_datas')).toBeNull();
    await submission.save({ finished: 1 });
    await copy.synchronise();
    expect([stored(), submissions().get(1).finished]).toEqual([['A'], 1]);
  });
});

test('an answer is any value, and comes with its question, which it outlives', async () => {
  const values = ['5', '<b>', false, { chosen: ['a', null] }, [], null];
  await recordOf('Core.Submission', { entity_id: 12, _submission_datas: rows(...values).map(row => ({ ...row, tile_type_id: 1 })) }).save();
  await copy.synchronise();
  expect(await listOf('Core.Submission').fetch({ where: { entity_id: 12 } })).toHaveLength(1);
  const submission = await recordOf('Core.Submission', { id: 1 }).fetch({ params: { expand: 'all|plainhtml' } }, { from: 'server' });
  const first = held(submission).at(0)!;
  expect([first.related('page_tile_id')!.id, first.related('tile_type_id')!.id, stored()]).toEqual([1, 1, values]);
  expect(submission.get('plainhtml')).toContain('&lt;b&gt;');
  // Removes the question itself. The answer has to keep pointing to its id.
  site.server.records('Core.PageTile').remove([1]);
  expect(answers().get(1).page_tile_id).toBe(1);
});

test("a list from the server is the server's, with what is unsent laid over it", async () => {
  // These get the ids 1 to 25, so the first page of ten, sorted downwards, starts at 25.
  for (let count = 0; count < 25; count++) submissions().save({ entity_id: 7, filename: 'theirs' });
  const list = pagedListOf('Core.Submission', { pageSize: 10 });
  const query = { where: { entity_id: 7 }, sort: 'CoreSubmission.id', direction: 'DESC' } as const;
  await list.fetch(query, { from: 'server' });
  await list.get(25)!.save({ filename: 'mine' });
  await list.get(24)!.destroy();
  const made = await recordOf('Core.Submission', { entity_id: 7 }).save();
  // Belongs to another entity, so it must not be laid over the list.
  await recordOf('Core.Submission', { entity_id: 8 }).save();
  submissions().remove([23]);

  await list.fetch(query, { from: 'server' });
  expect(list.models.slice(0, 3).map(({ id }) => id)).toEqual([made.id, 25, 22]);
  // The server has 24 left after losing 23. The deletion of 24 takes one off and the new
  // submission adds one, which makes 24 again.
  expect([list.get(25)!.get('filename'), list.state.totalRecords, list.hasNextPage()]).toEqual(['mine', 24, true]);
  // The server's first two pages hold 25 down to 5 without 23, which is twenty rows, so 4 to 1
  // remain for the third.
  expect((await list.getPage(3, { from: 'server' })).models.map(({ id }) => id)).toEqual([4, 3, 2, 1]);

  // Written straight into the device's table, so the server does not know this date. The fetch
  // below does not name the server and has to sort by what the device holds.
  await copy.tables.runSql(`UPDATE plugin_core_submissions SET created = '2999-01-01 00:00:00' WHERE id = 2`);
  expect((await list.fetch({ ...query, sort: 'CoreSubmission.created' })).at(0)!.id).toBe(2);
});

test('a change for the server never overtakes an unsent one', async () => {
  const submission = await recordOf('Core.Submission', { filename: 'first' }).save();
  // Meant for the server at once, while the first save is still unsent. A single record named
  // 'second' shows that it was neither sent as another submission nor overwritten by the older
  // change.
  await Object.assign(submission, { remote: true }).save({ filename: 'second' });
  await copy.synchronise();
  expect(submissions().list()).toMatchObject([{ filename: 'second' }]);
});

test('an added answer whose receipt was lost is not added twice', async () => {
  submissions().save({ _submission_datas: rows('A') });
  const submission = await opened();
  held(submission).add({ page_tile_id: 2, data: 'B' });
  await submission.save();
  // The server has stored B, but the device must take it for unsent and settle the matter in the
  // next sync.
  meanwhile.PUT = cutLine;
  await copy.synchronise();
  expect([await copy.synchronise(), stored()]).toEqual([inSync, ['A', 'B']]);
});

test('a sync that is cut off lets the change arrive that is on its way, and sends no further one', async () => {
  for (const filename of ['one', 'two']) await recordOf('Core.Submission', { filename }).save();
  // Aborts while the first submission is on its way. It counts as delivered, so one and not two
  // remain unsent.
  meanwhile.POST = () => copy.abort();
  await copy.synchronise();
  const names = () =>
    submissions()
      .list({ sort: 'id' })
      .map(({ filename }) => filename);
  expect([names(), copy.state.unsent]).toEqual([['one'], { 'Core.Submission': 1 }]);
  expect([await copy.synchronise(), names()]).toEqual([inSync, ['one', 'two']]);
});

test('what was never numbered is never deleted as id 0', async () => {
  // Made and deleted between two syncs, so the server need not hear of it at all.
  await (await recordOf('Core.Submission').save()).destroy();
  expect([copy.state.unsent, sent]).toEqual([{}, []]);

  const unanswered = await recordOf('Core.Submission').save();
  // Here the server has the submission, but the device never got its id. The deletion still has to
  // reach it, with an id that does not begin with 0.
  meanwhile.POST = cutLine;
  await copy.synchronise();
  await unanswered.destroy();
  expect(await copy.synchronise()).toEqual(inSync);
  expect(sent.filter(line => line.startsWith('DELETE'))).toEqual([expect.stringMatching(/api\/[1-9]/)]);
});

test("without the server's time a sync still asks only for what is new", async () => {
  await copy.synchronise();
  await copy.synchronise();
  // Each sync makes a single request here, and the second one carries the time of the last sync.
  expect(sent.map(line => line.includes('last_sync'))).toEqual([false, true]);
});

// These statuses speak of the server's state at the moment and not of the change, so both changes
// stay unsent and the second is not even tried.
test.each([408, 429, 502, 503, 504])('a push that meets %i stops, and lists nothing as refused', async status => {
  for (const filename of ['one', 'two']) await recordOf('Core.Submission', { filename }).save();
  let requests = 0;
  connect({ send: () => Response.json({ message: `Try ${++requests}` }, { status }) });
  const state = await copy.synchronise({ entities: [entityOf('Core.Submission')] });
  expect([state, requests]).toMatchObject([{ unsent: { 'Core.Submission': 2 }, refused: [], problem: { status } }, 1]);
});

test('a change that is refused with the status of a success holds up no other', async () => {
  for (const filename of ['one', 'two']) await recordOf('Core.Submission', { filename }).save();
  // The status is 200, so only the body tells that the change was refused. Both changes end up as
  // refused, which shows that the first did not stop the second.
  connect({ send: () => Response.json({ message: 'This form is closed', errors: {} }) });
  const { refused } = await copy.synchronise({ entities: [entityOf('Core.Submission')] });
  expect(refused.map(({ problem }) => problem.message)).toEqual(['This form is closed', 'This form is closed']);
});

test('a record that says when it was made keeps that time on the device, also through later changes', async () => {
  const created = '2020-03-04 05:06:07';
  const made = await recordOf('Core.Submission', { created }).save();
  await made.update({ filename: 'Later' });
  expect((await recordOf('Core.Submission', { id: made.id }).fetch()).get('created')).toBe(created);
});
