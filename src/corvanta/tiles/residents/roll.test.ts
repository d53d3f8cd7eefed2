/*
 * Runs the roll against a seeded test server and compares its totals, rows and number of requests
 * with what is stored there. Most cases change records behind the roll's back or break the
 * connection, then check that the list neither skips residents nor shows old rows as a new answer.
 * `rollOf` has already opened the first property's residents, so every test starts with one
 * request made and a first page loaded.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { logins, smallFirm } from '../../../../server/corvanta/testing/small-firm';
import { serverForTest } from '../../../../server/testing';
import { connect } from '../../../lib/data';
import { setUser } from '../../../lib/session/session';
import '../../model';
import { allPromise } from '../../state';
import { Roll } from './roll';

/** Beside Mia Reed, who is grown up and "Ok": so many residents who are late, every third a child. */
async function rollOf(count: number) {
  const site = serverForTest();
  const { near, far, add } = smallFirm(site.seed);
  // Numbers the emails and sets the ages: 0, 3, 6 and so on are born 16 years back, the others 25.
  // Nine residents thus include three minors.
  let people = 0;
  const moveIn = (lastname: string) =>
    add('Student', {
      member_id: site.seed.insert('Core.Member', { firstname: 'Sam', lastname, email: `sam${people}@example.org` }),
      property_id: near.Property,
      status: 'Late',
      dob: `${new Date().getFullYear() - (people++ % 3 ? 25 : 16)}-01-01`,
    });
  // Counting from 100 keeps the names at three digits, so that their alphabetical order is also
  // the order of `ids`.
  const ids = Array.from({ length: count }, (_, position) => moveIn(`Late ${100 + position}`));
  site.as(logins.staff);
  const roll = new Roll(() => [near.Property, far.Property]);
  await roll.open([near.Property], 'residents');
  return { site, roll, near, far, ids, moveIn, listed: () => roll.residents.models.map(resident => resident.id) };
}

test('the line under the list follows the pages, and a page is asked for once', async () => {
  const { site, roll } = await rollOf(59);
  expect(roll.loadText).toBe('Showing 25/60 residents. Scroll to load more residents.');
  await Promise.all([roll.loadMore(), roll.loadMore()]);
  // One request opened the list and one fetched page two; the second call to `loadMore` added
  // none.
  expect(site.requests).toHaveLength(2);
  await roll.residents.at(0)!.destroy();
  // Two pages of 25 less the deleted resident make 49, and 60 less one make 59, without another
  // count by the server.
  expect(roll.loadText).toBe('Showing 49/59 residents. Scroll to load more residents.');
  await roll.loadMore();
  expect(roll.loadText).toBe('Showing 59/59 residents. No more residents to load.');
  expect(roll.residents).toHaveLength(59);
});

// The number who are late stays at 40, so the total gives no hint of the change. With three gone
// and Aaron in front, page two alone would begin at `ids[27]`, and `ids[25]`, `ids[26]` and Aaron
// would be missing.
test('nobody who is late is missing after some were reset and as many have become late', async () => {
  const { roll, ids, moveIn, listed } = await rollOf(40);
  await roll.showStatus('Late');
  for (const resident of roll.residents.models.slice(0, 3)) await resident.update({ status: 'Ok' });
  const [first, ...last] = ['Aaron', 'Yates', 'Young'].map(moveIn);
  await roll.loadMore();
  expect(listed()).toEqual([first, ...ids.slice(3), ...last]);
});

// After the deletion `ids[25]` moves up to the 25th place, which belongs to page one. Reading page
// two alone would miss it, while the newcomer keeps the total unchanged.
test('in the middle of the list, whoever moved up in place of a deleted resident is not skipped', async () => {
  const { roll, ids, moveIn, listed } = await rollOf(80);
  await roll.residents.at(0)!.destroy();
  moveIn('Zzyzx');
  await roll.loadMore();
  expect(listed()).toEqual(ids.slice(1, 51));
});

test('status and filter narrow only the list that shows them', async () => {
  const { roll } = await rollOf(9);
  roll.filter.set({ over_18: 1 });
  await roll.showStatus('Ok');
  expect(roll.total).toBe(1);
  await roll.changeTab('sign in');
  // The three minors are counted although the filter asks for adults and the status for "Ok":
  // neither is sent for this list.
  expect(roll.total).toBe(3);
  await roll.changeTab('residents');
  expect(roll.total).toBe(1);
});

test('the filter starts at the property of the address; without one it lists all, until the next tab', async () => {
  const { site, roll } = await rollOf(9);
  site.as(logins.corporate);
  roll.filter.set({ under_18: 1 });
  await roll.applyFilter();
  // The property is not counted as a filter in use, because it is the one that the address names.
  expect([roll.total, roll.filtersInUse, roll.isWidened]).toEqual([3, 1, false]);
  await roll.clearFilter();
  // Ten residents here and one in the other property.
  expect([roll.total, roll.filtersInUse, roll.isWidened]).toEqual([11, 0, true]);
  await roll.changeTab('registration');
  expect([roll.total, roll.isWidened]).toEqual([10, false]);
});

test('over and under 18 together are everybody; a search goes along unsent and outlasts a look elsewhere, but not another place', async () => {
  const { site, roll, near, far } = await rollOf(9);
  site.as(logins.corporate);
  roll.filter.set({ over_18: 1, under_18: 1 });
  await roll.applyFilter();
  expect(roll.total).toBe(10);
  // Set without asking the server; the following `showStatus` takes the text along. It matches
  // Late 100 to 108, none of whom is "Ok".
  roll.searchOf('residents').set({ query: 'late 10' });
  await roll.showStatus('Ok');
  expect(roll.total).toBe(0);
  await roll.showStatus('Show All');
  await roll.open([near.Property], 'residents');
  expect(roll.total).toBe(9);
  await roll.open([far.Property], 'residents');
  expect([roll.total, roll.searchOf('residents').text('query')]).toEqual([1, '']);
});

test('a portfolio without properties has no residents, and nobody is asked', async () => {
  const { roll, site } = await rollOf(2);
  await roll.open([], 'residents');
  await roll.residents.sortBy('room_number');
  // The one request is that of `rollOf`. Neither opening without properties nor sorting adds to
  // it.
  expect(site.requests).toHaveLength(1);
  expect(roll.loadText).toBe('Showing 0/0 residents. No more residents to load.');
});

test('a page that comes after another search is dropped', async () => {
  const { roll, near, listed } = await rollOf(40);
  await Promise.all([roll.loadMore(), roll.searchFor('reed')]);
  expect(listed()).toEqual([near.Student]);
});

// `pin` returns the function that lets the row go, and calling it removes the row at once if the
// current answer does not include it.
test('an open row outlasts a search that misses it, until it is closed', async () => {
  const { roll, near, ids, listed } = await rollOf(3);
  const close = roll.residents.pin(roll.residents.get(ids[1])!);
  await roll.searchFor('reed');
  expect(listed()).toEqual([ids[1], near.Student]);
  close();
  expect(listed()).toEqual([near.Student]);
});

test('an open row tells of a call for help, also under another status', async () => {
  const { site, roll, ids } = await rollOf(3);
  await roll.showStatus('Late');
  const resident = roll.residents.get(ids[1])!;
  roll.residents.pin(resident);
  site.server.records('Corvanta.Student').save({ status: 'Welfare Alert' }, ids[1]);
  await roll.catchUp();
  // `catchUp` does not wait for the separate fetch of a pinned resident who has dropped out of the
  // list, hence the polling.
  await vi.waitFor(() => expect(resident.get('status')).toBe('Welfare Alert'));
});

test('without a connection what was loaded stays, but does not pass for the answer to another question', async () => {
  const { site, roll, near, ids, listed } = await rollOf(60);
  connect({ send: () => Promise.reject(new TypeError('Failed to fetch')) });
  await expect(roll.loadMore()).rejects.toThrow();
  // The failed page belonged to the same query, so the rows still answer it. The change of status
  // below makes a new query, and they are cleared.
  expect(listed()).toHaveLength(25);
  await expect(roll.showStatus('Ok')).rejects.toThrow();
  expect(listed()).toEqual([]);

  // Signing in on the test server also replaces the broken connection.
  site.as(logins.staff);
  await roll.catchUp();
  expect(listed()).toEqual([near.Student]);

  await roll.showStatus('Show All');
  connect({ send: () => Promise.reject(new TypeError('Failed to fetch')) });
  await expect(roll.catchUp()).rejects.toThrow();
  site.server.records('Corvanta.Student').save({ status: 'Welfare Alert' }, ids[0]);
  site.as(logins.staff);
  // After a failure this reads page one again along with page two, which is how the changed status
  // of `ids[0]` arrives.
  await roll.loadMore();
  expect(listed()).toHaveLength(50);
  expect(roll.residents.get(ids[0])!.get('status')).toBe('Welfare Alert');
});

test('the shared lists are fetched once, however often a tile asks', async () => {
  const { site, roll } = await rollOf(1);
  const { user, member } = site.as(logins.staff)!;
  setUser({ id: user, _member: { id: member } });
  onTestFinished(() => setUser({ id: -1 }));
  const { currentUniversities } = await allPromise();
  currentUniversities.reset();
  // Empties the log in place, so that the count below covers just the three shared lists.
  site.requests.length = 0;
  await Promise.all([roll.loadResidentData(), roll.loadResidentData()]);
  await roll.loadResidentData();
  expect(site.requests).toHaveLength(3);
  expect(currentUniversities.length).toBeGreaterThan(0);
  expect(roll.isAnswered).toBe(true); // The next page is one of the same residents.
});

test('behind a line that hangs, the list says so, and looks for calls for help again', async () => {
  const { site, roll, ids } = await rollOf(2);
  connect({ send: () => new Promise(() => {}) });
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  // The expectation is attached before the clock moves, so the rejection is already handled when
  // it comes.
  const reading = expect(roll.catchUp()).rejects.toThrow('The server could not be reached.');
  await vi.advanceTimersByTimeAsync(50_000);
  vi.useRealTimers();
  await reading;
  site.server.records('Corvanta.Student').save({ status: 'Welfare Alert' }, ids[0]);
  site.as(logins.staff);
  const nextTry = roll.catchUp();
  // Checked before the answer is awaited: starting another try does not clear the problem, an
  // answer does.
  expect(roll.problem).toBeTruthy();
  await nextTry;
  expect(roll.problem).toBeUndefined();
  expect(roll.residents.get(ids[0])!.get('status')).toBe('Welfare Alert');
});
