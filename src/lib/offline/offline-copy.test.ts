/*
 * Tests the device's copy of the records against a server that runs in the same process. A new
 * server, with the administrator signed in, and a new device are set up before a test; records are
 * then changed through `recordOf` and `listOf`, as a screen would do it, or behind the device's
 * back through `onServer`. `synchronise` brings the two together, after which both ends and the
 * requests in between are compared. Tests that need a slow, odd or differently timed server
 * replace the sender with `connect`.
 */
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { serverForTest, type TestServer } from '../../../server/testing';
import type { Database } from '../../platform/database';
import { connect, keepRecordsOn, listOf, recordOf, vent, type Emitter } from '../data';
import { entityOf, type EntityName } from '../entity';
import { OfflineCopy } from './offline-copy';
import type { Tables } from './remote';
import { startDevice } from './testing/device';

let site: TestServer;
let copy: OfflineCopy;
let database: Database;

beforeEach(async () => {
  site = serverForTest();
  site.as('admin@example.com');
  ({ copy, database } = await startDevice());
});
// Otherwise the copy of a finished test would go on answering for records in the next.
afterEach(() => keepRecordsOn(undefined));

/** As they are seeded. */
const pageIds = { rules: 3, contact: 4 };
const pageAt = (slug: string) => recordOf('Core.Page').fetch({ where: { slug } });
const onServer = (name: EntityName) => site.server.records(name);
/**
 * `splice` empties the list as well, so a bare `sent()` discards the requests made so far. The
 * time in `last_sync` differs from run to run and is cut off.
 */
const sent = () => site.requests.splice(0).map(({ method, address }) => `${method} ${address.replace(/last_sync=\d+/, 'last_sync')}`);
const sentForPages = () => sent().filter(request => request.includes('/corepage/'));

/** Happens once, while the next answer is on its way. */
function meanwhile(happening: () => Promise<unknown>) {
  // Cleared before the first `await`, so that requests made by `happening` itself pass through
  // without starting it again. It runs after the server has composed its answer and before the
  // device receives it, which makes that answer out of date.
  let waiting: typeof happening | undefined = happening;
  connect({
    async send(address, request) {
      const happens = waiting;
      waiting = undefined;
      const answer = await site.server.app.request(address, request);
      await happens?.();
      return answer;
    },
  });
}

test.each([
  ['', '?expand=html'],
  ['', '?CorePage_parent_id=1&sort=name&direction=DESC&expand=parent_id'],
  ['', '?CorePage_parent_id=ISNULL&CorePage_show=1'],
  ['', '?CorePage_name=RULES'],
  ['', '?CorePage_name=Rooms|repairs'],
  ['', '?CorePage_slug=home|contact&expand=child'],
  ['', '?sort=id&page=2&per_page=4'],
  ['', '?sort=name&limit=2&CorePage_name=Home'],
  ['', '?action=count&CorePage_parent_id=1'],
  ['/0', '?CorePage_slug=home'],
  ['/0', '?CorePage_name=Hom'],
  ['/0', '?CorePage_slug='],
  ['/2', '?expand=html'],
])('the device answers what the server does: %s%s', async (path, search) => {
  // The names are chosen to tell rules apart. By character codes Rooms comes before repairs,
  // without regard to case after it; and Hom begins both Home and Homework, so a loose match would
  // show.
  for (const name of ['Homework', 'repairs', 'Rooms']) await recordOf('Core.Page', { name, slug: `our-${name}`, parent_id: 1 }).save();
  await copy.synchronise();
  const { body } = await site.request('GET', entityOf('Core.Page').urls.front + path + search);
  // Leaves out what may rightly differ: the device's own marks, and the `html` that it may hold
  // although the question did not ask for it.
  const told = (answer: unknown) =>
    JSON.parse(
      JSON.stringify(answer, (key, value) =>
        ['cid', 'dirty'].includes(key) || (key === 'html' && !search.includes('html')) ? undefined : value,
      ),
    );
  expect(told(await copy.read(entityOf('Core.Page'), path, search))).toEqual(told(body));
});

test('a filter never becomes part of a statement', async () => {
  await expect(listOf('Core.Page').fetch({ params: { '1=1) OR (id': 1 } })).rejects.toThrow('Unknown filter');
  // The odd sort key must neither fail nor reach the database as a command. The list is empty
  // because no sync has filled the device yet.
  await expect(listOf('Core.Page').fetch({ params: { sort: 'id; DROP TABLE device' } })).resolves.toHaveLength(0);
});

test('a sync without changes takes one request for each kind, and tells only of what has come', async () => {
  const told = vi.fn();
  (vent as Emitter).on('trigger:app:sync:complete:Core.Model.Page', told);
  onTestFinished(() => void vent.off(undefined, told));
  // Puts the changes long before the first sync, so that the second has no page to bring.
  site.server.database.run(`UPDATE plugin_core_pages SET modified = '2020-01-01 00:00:00'`);
  await copy.synchronise();
  await copy.synchronise();
  expect(sentForPages()).toEqual(['GET /feature/core/corepage/api?expand=html', 'GET /feature/core/corepage/api?expand=html&last_sync']);
  expect([told.mock.calls.length, await copy.countNews()]).toEqual([1, 0]);
  onServer('Core.Page').remove([2]);
  expect(await copy.countNews()).toBe(2); // With the site map, which named it.
});

test("a resident's answers arrive as theirs, and stay the same answers when the open screen saves again", async () => {
  const { user } = site.as('resident@example.com')!;
  const submission = recordOf('Core.Submission', { content_area_id: 1, slide_history: [3, 4], _submission_datas: [{ data: 'Fine' }] });
  await submission.save();
  // Saving has made no request so far: the submission waits on the device, and `dirtyExists` can
  // be asked about single kinds.
  expect([copy.dirtyExists(), copy.dirtyExists([entityOf('Core.Page')]), sent()]).toEqual([true, false, []]);
  await copy.synchronise();
  const [first] = onServer('Core.SubmissionData').list();

  // The screen still holds the answer as it was before the server numbered it. Saving must find
  // the stored one again, or "Fine" would be there twice.
  submission.related('submission_datas')!.add({ data: 'Tired' });
  await submission.update({ finished: 1 });
  expect(await copy.synchronise()).toEqual({ unsent: {}, refused: [] });
  expect([submission.id, submission.get('finished')]).toEqual([first!.submission_id, 1]);
  expect(onServer('Core.Submission').list({ expand: 'submission_datas' })).toMatchObject([
    { user_id: user, finished: 1, slide_history: [3, 4], _submission_datas: [{ id: first!.id, data: 'Fine' }, { data: 'Tired' }] },
  ]);
});

test('the server gets its own present record, with the unsent fields laid over it', async () => {
  await copy.synchronise();
  await (await pageAt('contact')).save({ name: 'Mine' });
  // Both sides have changed the name, but only the server the description. The request must
  // therefore carry "Mine" with the server's description, and list `name` alone as changed.
  onServer('Core.Page').save({ name: 'Theirs', description: 'Theirs' }, pageIds.contact);
  await copy.synchronise();
  const { body } = site.requests.find(({ method }) => method === 'PUT')!;
  expect(body).toMatchObject({ id: pageIds.contact, name: 'Mine', description: 'Theirs', slug: 'contact', cid: expect.any(String) });
  expect(Object.keys(body.changes)).toEqual(['name']);
  expect(Object.keys(body).filter(key => ['html', 'dirty', 'unsent', 'destroyed', 'childs'].includes(key))).toEqual([]);
});

test('new records that point at each other both arrive, with their references', async () => {
  const onDevice = { remote: false };
  const layout = await Object.assign(recordOf('Core.Layout', { name: 'Wide' }), onDevice).save();
  const setting = await Object.assign(recordOf('Core.Setting', { site_name: 'Wattle', layout_id: layout.id }), onDevice).save();
  // Closes the circle: the setting names the layout and now the layout names the setting.
  // Whichever is sent first refers to a record that has no number on the server yet.
  await layout.save({ setting_id: setting.id });
  expect(await copy.synchronise()).toEqual({ unsent: {}, refused: [] });
  expect(onServer('Core.Layout').first({ name: 'Wide', expand: 'setting_id.layout_id' })).toMatchObject({
    _setting_id: { site_name: 'Wattle', _layout_id: { name: 'Wide' } },
  });
});

test('a refused change stays with what points at it while the others go on, until it is dropped', async () => {
  site.as('resident@example.com');
  await copy.synchronise();
  await (await pageAt('home')).save({ name: 'Mine' });
  const refused = await recordOf('Core.Submission', { user_id: 1 }).save();
  // Points at the submission that will be refused, so it cannot go either. That makes two unsent
  // submissions below, while "goes" gets through.
  await recordOf('Core.Submission', { filename: 'waits', linked_submissions: [refused.id!] }).save();
  await recordOf('Core.Submission', { filename: 'goes' }).save();

  const state = await copy.synchronise();
  expect(state.refused.map(({ problem }) => problem.message)).toEqual([
    'This user is not there. It may have been deleted.',
    'You may not change this page.',
  ]);
  expect(state.unsent).toEqual({ 'Core.Submission': 2, 'Core.Page': 1 });
  // Dropping the refused page brings back the server's name, and dropping the refused submission
  // frees the one that waited. It is sent last, hence the order "goes", "waits".
  for (const refusal of state.refused) await copy.drop(refusal);
  expect((await pageAt('home')).get('name')).toBe('Home');
  expect(await copy.synchronise()).toEqual({ unsent: {}, refused: [] });
  expect(
    onServer('Core.Submission')
      .list({ sort: 'id' })
      .map(({ filename }) => filename),
  ).toEqual(['goes', 'waits']);
});

test('a change of what is gone is refused, also where a server says "none" in place of a 404, and the others go on', async () => {
  await copy.synchronise();
  for (const slug of ['house-rules', 'contact']) await (await pageAt(slug)).save({ name: 'Mine' });
  // For this one page the sender answers with an empty list and status 200. The sync has to treat
  // that as a 404, or the change would seem to be stored.
  const isGone = (address: string) => address.includes(`/api/${pageIds.rules}?`);
  connect({ send: (address, request) => (isGone(address) ? Response.json([]) : site.server.app.request(address, request)) });
  const { refused, unsent } = await copy.synchronise();
  expect([refused.map(({ problem }) => problem.status), unsent]).toEqual([[404], { 'Core.Page': 1 }]);
});

test('what is read from the server is kept clean, with what came along, and takes nothing away', async () => {
  await copy.synchronise();
  await (await pageAt('home')).save({ name: 'Mine' });
  const pages = await listOf('Core.Page').fetch({ sort: 'id', expand: ['content_area_id'] }, { from: 'server' });
  // The unsent name is laid over the server's answer, and the content area that came along can be
  // named without another request.
  expect([pages.at(0)!.get('name'), pages.at(0)!.text('content_area_id')]).toEqual(['Mine', 'Home']);
  expect((await recordOf('Core.Page', { id: pageIds.rules }).fetch()).get('html')).toContain('Quiet hours');
  await listOf('Core.Member').fetch();
  await listOf('Core.Setting').fetch();
  sent();
  // Read from the device, to prove that the fetch above has stored the members; the empty list of
  // requests below confirms that the server was not asked again.
  expect(await listOf('Core.Member').fetch({}, { from: 'device' })).toHaveLength(2);
  expect([await copy.tables.unsent(), sent()]).toEqual([{ 'Core.Page': 1 }, []]);
  expect(database.rows(`SELECT name FROM sqlite_master WHERE sql LIKE '%password"%'`)).toEqual([]);
});

test('what comes from the server is shown before the device has stored it', async () => {
  // Storing never ends here, so the fetch would hang if it waited for that before handing over its
  // result.
  const busy = { mirror: () => new Promise(() => {}) } as unknown as Tables;
  keepRecordsOn(new OfflineCopy(busy));
  expect((await listOf('Core.Page').fetch({ where: { slug: 'home' } }, { from: 'server' })).at(0)!.get('name')).toBe('Home');
});

test('the documents of a kind are listed without their versions, as by the server', async () => {
  const checkIn = { name: 'Check-in', entity_name: 'RoomChange' };
  const { id } = await recordOf('Core.Document').save(checkIn);
  // The same document once more, pointing at the first. The list must show it under `versions` and
  // not as a second entry.
  await recordOf('Core.Document').save({ ...checkIn, instance_id: id! });
  async function listed(from: 'server' | 'device') {
    const { models } = await listOf('Core.Document').fetch({ where: { entity_name: 'RoomChange' }, expand: ['versions'] }, { from });
    return models.map(document => [document.id, document.related('versions')!.length]);
  }
  expect(await listed('server')).toEqual([[id, 1]]);
  database.value('UPDATE plugin_core_documents SET instance_id = 0 WHERE instance_id IS NULL'); // Some servers say 0 for none.
  expect(await listed('device')).toEqual([[id, 1]]);
});

test('an answer that comes after a sync does not undo what the sync has brought', async () => {
  await copy.synchronise();
  const page = await pageAt('home');
  // The answer under way still says "Home", while the page has become "New" on both sides in the
  // meantime. Stored as it comes, it would undo the newer name.
  meanwhile(() => page.save({ name: 'New' }).then(() => copy.synchronise()));
  expect((await recordOf('Core.Page', { id: page.id }).fetch({}, { from: 'server' })).get('name')).toBe('New');
});

test('a page that is deleted, or no longer shown to the person, leaves the device', async () => {
  site.as('resident@example.com');
  await copy.synchronise();
  onServer('Core.Page').remove([pageIds.rules]);
  // This page still exists, but the resident no longer gets to see it. The device has to drop it
  // just like the deleted one.
  onServer('Core.Page').save({ is_active: 0 }, pageIds.contact);
  await copy.synchronise();
  expect((await listOf('Core.Page').fetch()).models.map(page => page.get('slug'))).toEqual(['home', 'privacy', 'rooms', 'site-map']);
  await expect(recordOf('Core.Page', { id: pageIds.rules }).fetch()).rejects.toMatchObject({ status: 404 });
});

test('with another role pages come and go, although none of them has changed', async () => {
  onServer('Core.Page').save({ security_scheme: 'administrators' }, pageIds.contact);
  // No page counts as changed since the last sync, so a sync that asked for changes alone would
  // miss what another role may see.
  site.server.database.run(`UPDATE plugin_core_pages SET modified = '2020-01-01 00:00:00'`);
  for (const [role, isShown] of [
    ['admin', true],
    ['resident', false],
    ['admin', true],
  ] as const) {
    site.as(`${role}@example.com`);
    await copy.synchronise();
    expect(!!(await pageAt('contact')).id).toBe(isShown);
  }
  sent();
  await copy.synchronise();
  // With the role unchanged, a single request for pages is enough again.
  expect(sentForPages()).toHaveLength(1);
});

test('an open screen may change and remove answers that the server has not numbered yet', async () => {
  const submission = recordOf('Core.Submission', { _submission_datas: [{ data: 'Fine' }, { data: 'Tired' }] });
  await submission.save();
  const answers = submission.related('submission_datas')!;
  const [first, second] = answers.models;
  const stored = async () =>
    (await recordOf('Core.Submission', { id: submission.id }).fetch())
      .related('submission_datas')!
      .models.map(answer => answer.get('data'))
      .join(', ');

  // Two rounds, because the answer has no number from the server in either of them. A save that
  // did not recognise it would leave "Well" beside "Very well".
  for (const data of ['Well', 'Very well']) {
    first!.set({ data });
    await submission.save();
  }
  expect(await stored()).toBe('Very well, Tired');
  answers.remove(second!);
  await submission.update({ slide: 2 });
  expect(await stored()).toBe('Very well');

  await copy.synchronise();
  // This answer joins the list while the save is still under way. It was not part of what has just
  // been stored, so the result of the save must not sweep it away; the next save takes it along.
  copy.on('saved', () => answers.add({ data: 'Just in time' })); // Before the save has answered.
  await submission.save({ slide: 3 });
  copy.off('saved');
  first!.set({ data: 'Great' });
  await submission.save();
  await copy.synchronise();
  expect(onServer('Core.SubmissionData').list({ sort: 'id' })).toMatchObject([{ id: 1, data: 'Great' }, { data: 'Just in time' }]);

  // An empty list is a statement too: it removes the answers, whereas the update with `slide`
  // alone left them as they were.
  await submission.save({ _submission_datas: [] });
  expect(await stored()).toBe('');
});

test('a phone whose clock is a day ahead misses nothing', async () => {
  const now = Date.now();
  vi.useFakeTimers({ toFake: ['Date'], now: now + 86_400_000 });
  onTestFinished(() => void vi.useRealTimers());
  atTheServersTime(now);
  await copy.synchronise();
  // One second after the first sync by the server's clock, yet almost a day before it by the
  // phone's. If the phone asked for changes since its own time, this one would be passed over.
  vi.setSystemTime(now + 1000);
  onServer('Core.Page').save({ name: 'Changed' }, 1);
  vi.setSystemTime(now + 86_400_000);
  await copy.synchronise();
  expect((await pageAt('home')).get('name')).toBe('Changed');
});

/**
 * Phone and server share one faked clock, so it is turned back while the server handles a request
 * and set to the phone's time afterwards, also when the request fails.
 */
function atTheServersTime(now: number) {
  connect({
    async send(address, request) {
      const phoneTime = Date.now();
      vi.setSystemTime(now);
      return Promise.resolve(site.server.app.request(address, request)).finally(() => vi.setSystemTime(phoneTime));
    },
  });
}

test('a full disk refuses a change, says why, and keeps all that was there', async () => {
  const page = await recordOf('Core.Page', { name: 'Rules', slug: 'house' }).save();
  // The file may not grow beyond its present number of pages. Small changes still fit into the
  // room inside it, as the renaming below shows; the long description does not.
  database.rows(`PRAGMA max_page_count = ${database.value('PRAGMA page_count')}`);
  await expect(recordOf('Core.Page', { name: 'Long', slug: 'long', description: 'x'.repeat(100_000) }).save()).rejects.toThrow(
    'There is no room left on this device.',
  );
  await page.save({ name: 'House rules' });
  expect((await listOf('Core.Page').fetch()).models.map(one => one.get('name'))).toEqual(['House rules']);

  onServer('Core.Page').save({ description: 'x'.repeat(100_000) }, 1);
  // A sync that runs out of room reports the problem in its result and does not throw. What the
  // device had to send has gone out all the same.
  expect(await copy.synchronise()).toMatchObject({ unsent: {}, problem: { message: 'There is no room left on this device.' } });
  database.rows('PRAGMA max_page_count = 100000');
  await copy.synchronise();
  expect(await listOf('Core.Page').fetch()).toHaveLength(8);
});

test('changes leave a full disk, each of them once, also where the answers have no room there', async () => {
  await copy.synchronise();
  for (const slug of ['house-rules', 'contact']) await (await pageAt(slug)).save({ name: 'Mine' });
  // These are the pages changed on the device, now too long for it. The server accepts the
  // changes, but its answers cannot be stored.
  for (const id of Object.values(pageIds)) onServer('Core.Page').save({ description: 'x'.repeat(100_000) }, id);
  database.rows(`PRAGMA max_page_count = ${database.value('PRAGMA page_count')}`);
  sent();
  // The second round would send both changes again if the device had forgotten, for lack of room,
  // that they had arrived. Two PUT requests in total prove that it has not.
  for (let time = 0; time < 2; time++) await copy.synchronise({ isPushOnly: true });
  expect(sentForPages().filter(request => request.startsWith('PUT'))).toHaveLength(2);
  expect(copy.state.unsent).toEqual({});
});

test('what has waited for a database that does not open goes to the server', async () => {
  let giveUp!: (nothing: undefined) => void;
  keepRecordsOn(
    new Promise(resolve => {
      giveUp = resolve;
    }),
  );
  // Neither call is awaited here, because both wait for the database and the test would stand
  // still. The members below are answered meanwhile.
  const [saving, reading] = [recordOf('Core.Submission', { filename: 'kept' }).save(), pageAt('home')];
  expect(await listOf('Core.Member').fetch()).toHaveLength(2);
  giveUp(undefined);
  // The number 1 comes from the server, which shows that the submission was sent there once the
  // wait had ended without a copy.
  expect([(await saving).id, (await reading).get('name')]).toEqual([1, 'Home']);
});

test('an upgrade that fails half way leaves no trace, and is done once when it can be', async () => {
  // Starts with the same database, as an app of the given model version would.
  const core = (modelVersion: number, upgradeScripts = {}) => ({ database, features: [{ name: 'Core', modelVersion, upgradeScripts }] });
  const mark = (sign: string) => `UPDATE plugin_core_pages SET menu = concat(menu, '${sign}')`;
  const menus = () => database.rows('SELECT DISTINCT menu FROM plugin_core_pages').map(({ menu }) => menu);
  await (await startDevice(core(12))).copy.synchronise();
  await (await pageAt('home')).save({ name: 'Mine' });
  database.rows('ALTER TABLE plugin_core_pages DROP COLUMN meta_title'); // As an older app has left it.
  database.rows(`DELETE FROM device WHERE name LIKE 'layout %'`);

  // A step is a statement or a function that returns further ones. The marks record their order in
  // `menu`, so a step done twice would leave its letter twice.
  const first = ['ALTER TABLE plugin_core_pages ADD COLUMN meta_title TEXT', async () => [mark('a'), mark('b')], mark('c')];
  await expect(startDevice(core(14, { 13: first, 14: [mark('d'), 'UPDATE pagges SET menu = 1'] }))).rejects.toThrow('no such table');
  // Version 13 was completed and stays, with "abc". The mark "d" belongs to version 14, whose
  // second statement failed, and was undone with it.
  expect(menus()).toEqual(['abc']);
  // The first start takes up version 14 alone and the second finds nothing to do, so the result is
  // "abcd" on all pages.
  for (let start = 0; start < 2; start++) ({ copy } = await startDevice(core(14, { 13: first, 14: [mark('d')] })));
  // The new column has no values yet, so everything is fetched again.
  expect([menus(), copy.state.unsent, await copy.tables.lastSync('Core.Page')]).toEqual([['abcd'], { 'Core.Page': 1 }, undefined]);
});

test('another person never gets at unsent work, and it is lost only when they agree', async () => {
  await copy.synchronise();
  await recordOf('Core.Submission', { filename: 'A private matter' }).save();
  await copy.remember('residents', 'Mia Reed');
  await copy.tables.empty({ keepsUnsent: true });
  // What was remembered under a name goes with the emptying, although the unsent submission is
  // kept.
  expect(await copy.recall('residents')).toBeUndefined();
  const mayDrop = vi.fn(() => false);
  // Refusing to drop the work means that the second person gets no copy, and that the first finds
  // the submission again below.
  expect((await startDevice({ database, owner: 2, mayDrop })).copy).toBeUndefined();
  expect(mayDrop).toHaveBeenCalledWith('1 submission');
  expect((await startDevice({ database, owner: 1 })).copy.state.unsent).toEqual({ 'Core.Submission': 1 });

  // With consent the same start succeeds, and neither the unsent change nor the submission is
  // left.
  ({ copy } = await startDevice({ database, owner: 2, mayDrop: () => true }));
  expect([copy.state.unsent, (await listOf('Core.Submission').fetch()).length]).toEqual([{}, 0]);
});

test('a record that no sync fetches may still be written on the device, and goes with the next one', async () => {
  const name = 'Core.StepInstanceApprovalStatementEntity';
  await recordOf(name, { rejected: 1, rejected_reason: 'Too late' }).save();
  // Still empty, so the save was kept on the device until the sync sent it.
  expect(onServer(name).list({})).toEqual([]);
  await copy.synchronise();
  expect(onServer(name).list({})).toMatchObject([{ rejected: 1, rejected_reason: 'Too late' }]);
});
