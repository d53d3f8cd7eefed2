/*
 * Runs the shared state against a small seeded firm whose server answers inside the test. `start`
 * signs a role in and puts itself between the state and the server, so that each request is
 * written down and can be held back, refused or let through. `allPromise` then fills the state,
 * and the tests compare `shared` with the ids of the seed. `shared` is replaced when the person
 * changes, so it is read anew after each wait, while a list or record taken out of it earlier
 * shows whether a refresh works in place.
 */
import { afterEach, expect, onTestFinished, test, vi } from 'vitest';
import { at, minutesAgo } from '../../../server/corvanta/seed/clock';
import { firmForTest, logins, type Role } from '../../../server/corvanta/testing/small-firm';
import { configure } from '../../lib/config';
import { Aborted, vent, type AnyList } from '../../lib/data';
import { store, stored } from '../../lib/session';
import { setUser } from '../../lib/session/session';
import {
  allPromise,
  fetchStudentProperty,
  followPerson,
  memberPicture,
  narrowToPortfolio,
  NoRole,
  refreshOnReturn,
  refreshSharedState,
  shared,
} from '.';
import { fetchPropertyEvents, fetchPropertyPosts } from '../staff-lists';

// `vent` is one object for the whole file, so a listener left on it would still be called in later
// tests.
afterEach(() => vent.off('trigger:corvanta:ready'));

const idsIn = (list: AnyList) => list.models.map(({ id }) => id);

/**
 * Someone signs in only after the spy is in place and `followPerson` has run, so no request for
 * them escapes the count.
 */
function start(role: Role, { isApp = true } = {}) {
  const firm = firmForTest(role);
  const { app } = firm.site.server;
  // Bound before the spy replaces `request`: otherwise `answer` would call the spy again without
  // end.
  const answer = app.request.bind(app);
  /** A round ends with its first answer. */
  const rounds: string[][] = [];
  // What `before` gives back decides the request: a `Response` stands in for the server's answer,
  // anything else, such as `undefined` or `false`, lets the request through, and a promise holds
  // it until it settles.
  const line = { isRoundOpen: false, before: (_address: string): unknown => undefined };
  // Requests made before the first answer share a round. If a and b are asked together and c after
  // the answer to a, `rounds` is [[a, b], [c]], so its length tells how many answers had to be
  // waited for in turn.
  vi.spyOn(app, 'request').mockImplementation(async (address, request) => {
    if (!line.isRoundOpen) rounds.push([]);
    line.isRoundOpen = true;
    rounds.at(-1)!.push(String(address));
    // Even the quickest answer waits for a timer, so that requests made in the same turn can still
    // join the round.
    await new Promise(later => setTimeout(later));
    const instead = await line.before(String(address));
    line.isRoundOpen = false;
    return instead instanceof Response ? instead : answer(address, request);
  });
  function signIn(other: Role) {
    const person = firm.site.as(logins[other]);
    setUser(person && { id: person.user, _member: { id: person.member } });
  }
  configure({ isApp });
  setUser({ id: -1 }); // Whoever the last test left behind is gone.
  followPerson();
  signIn(role);
  return { ...firm, rounds, line, signIn };
}

// The number is how many rounds the start takes. A signed-in person costs one more than a visitor,
// and a request that needlessly waited for another would raise it.
test.each([
  ['resident', 'Student', 2],
  ['staff', 'PelbrookStaff', 2],
  ['corporate', 'CorporateManager', 2],
  ['visitor', undefined, 1],
] as const)('%s is found in few rounds, with no request twice, however many wait', async (role, type, roundCount) => {
  const { rounds } = start(role);
  const announced = vi.fn();
  vent.on('trigger:corvanta:ready', announced);
  // Two waits together and one after them have to share a single filling; a second one would
  // repeat addresses and announce itself again.
  await Promise.all([allPromise(), allPromise()]);
  await allPromise();
  expect(shared.currentUserType).toBe(type);
  expect(rounds).toHaveLength(roundCount);
  // The set drops repeated addresses, so the two sides are equal only if each was asked for once.
  expect(rounds.flat()).toEqual([...new Set(rounds.flat())]);
  expect(announced).toHaveBeenCalledOnce();
});

test('a resident gets their own property with all that hangs on it, in the colour of the brand when it has none', async () => {
  const { near, site, line } = start('resident');
  const { currentProperty, currentPortfolio, currentEvents, currentPosts, alertMessages } = await allPromise();
  expect([currentProperty.id, currentPortfolio.id, currentProperty.related('links')?.length]).toEqual([near.Property, near.Portfolio, 1]);
  expect([currentEvents, currentPosts, alertMessages].map(idsIn)).toEqual([[near.Event], [near.Post], [near.AlertSettings]]);
  expect(currentEvents.at(0)!.related('has_images')!.at(0)!.related('image')!.get('file')).toMatch(/poster/);
  expect([currentProperty.get('colour'), shared.currentColourClass]).toEqual(['#e21836', 'branding-red']);

  // Kept from before the refresh: the new room number has to arrive in this same record, since a
  // screen may still hold it.
  const { resident } = shared;
  site.seed.save('Corvanta.Property', { colour: '#55077d' }, near.Property);
  site.seed.save('Corvanta.Student', { room_number: 'B2' }, near.Student);
  const asked: string[] = [];
  // Takes the word in front of "/api", so that an address ending in "corvantaevent/api?…" is noted
  // as "corvantaevent".
  line.before = address => void asked.push(/(\w+)\/api/.exec(address)![1]!);
  await refreshSharedState();
  expect([shared.currentColourClass, resident!.get('room_number')]).toEqual(['branding-purple', 'B2']);
  const shown = ['alertsettings', 'event', 'event', 'post', 'property', 'student', 'university'].map(name => `corvanta${name}`);
  // Sorted, as the order of the requests does not matter; their number does, so a further request
  // for a name already listed would fail here.
  expect(asked.sort()).toEqual(['coremember', ...shown].sort()); // Thousands of phones wake together.
  // Taking the colour away has to bring back the brand's, not leave the purple of the last
  // refresh.
  site.seed.save('Corvanta.Property', { colour: null }, near.Property);
  await refreshSharedState();
  expect(shared.currentColourClass).toBe('branding-red');
});

test.each([
  ['corporate', 'CorporateManager'],
  ['staff', 'PelbrookStaff'],
] as const)('whoever is %s and lives here is a resident in the app, until they move out', async (login, type) => {
  const { add, site, near } = start(login);
  // The same member now has two roles. The record has to exist before the first wait, which looks
  // for the roles.
  const resident = add('Student', { member_id: site.as(logins[login])!.member, property_id: near.Property });
  await allPromise();
  expect([shared.currentUserType, ...idsIn(shared.currentEvents)]).toEqual(['Student', near.Event]);
  // The person stays the same, so it is the refresh alone that has to work out the role again.
  configure({ isApp: false });
  await refreshSharedState();
  expect([shared.currentUserType, shared.resident]).toEqual([type, undefined]);
  configure({ isApp: true });
  site.seed.save('Corvanta.Student', { lease_end: at(-1) }, resident);
  await refreshSharedState();
  expect(shared.currentUserType).toBe(type);
});

test('a visitor sees an event until an hour after its end', async () => {
  const { add, near } = start('visitor');
  // Both events began before they ended, so only the end tells them apart: 30 minutes ago is
  // within the hour, 120 is not.
  const ended = (minutes: number) =>
    add('Event', { name: 'Over', is_published: 1, propertys: [near.Property], start: at(-1), end: minutesAgo(minutes) });
  const [lately, earlier] = [ended(30), ended(120)];
  await allPromise();
  expect([lately, earlier].map(id => !!shared.currentEvents.get(id))).toEqual([true, false]);
});

test('a member without a role is refused in the app, and is nobody in particular on the portal', async () => {
  start('member');
  // The refusal is not kept: the next `allPromise` looks again and succeeds under the other
  // setting.
  await expect(allPromise()).rejects.toThrow(NoRole);
  configure({ isApp: false });
  expect((await allPromise()).currentUser).toBeUndefined();
});

// A role that could not be looked up must not count as a role that the person lacks, so the error
// keeps its status 500 and does not turn into `NoRole`.
test.each([
  ['corvantacorporatemanager', false],
  ['corvantastudent', true],
])('a failure of %s is a failure, and the next wait tries again', async (failing, isApp) => {
  const { line } = start('resident', { isApp });
  line.before = address => address.includes(failing) && new Response('', { status: 500 });
  await expect(allPromise()).rejects.toMatchObject({ status: 500 });
  line.before = () => undefined;
  expect((await allPromise()).currentPosts.length).toBe(1);
});

// The last value is the number of events at the end. The visitor has 0 because the list of events
// is the very one that fails.
test.each([
  ['resident', 'region', 1],
  ['resident', 'post', 1],
  ['staff', 'university', 0],
  ['visitor', 'event', 0],
] as const)('%s is kept from nothing else where the list of %s does not come', async (role, failing, events) => {
  const { line } = start(role);
  const announced = vi.fn();
  vent.on('trigger:corvanta:ready', announced);
  // The "?" confines the failure to requests for a list; one for a single record has an id there.
  line.before = address => address.includes(`corvanta${failing}/api?`) && new Response('', { status: 500 });
  const { currentPortfolios, currentEvents } = await allPromise();
  expect(announced).toHaveBeenCalledOnce();
  // Polled, because a list may still be on its way when the wait is over.
  await expect.poll(() => [currentPortfolios.length > 0, currentEvents.length]).toEqual([true, events]);
});

const hangings = ['corvantarole/api?', 'coremember/api', 'corvantaproperty/api'];
test.each(hangings)('where %s hangs, a resident waits for five seconds, in the colour of their house', async hanging => {
  // Only `setTimeout` is faked, and it also moves with real time: the timers in `start` still fire
  // by themselves, while the test can jump over the five seconds.
  vi.useFakeTimers({ toFake: ['setTimeout'], shouldAdvanceTime: true });
  onTestFinished(() => void vi.useRealTimers());
  const classList = { add() {}, remove() {} };
  // Takes the changes of colour without doing anything; the result is read from the stored colour
  // instead.
  vi.stubGlobal('document', { body: { classList }, documentElement: { style: { setProperty() {} } } });
  onTestFinished(() => void vi.unstubAllGlobals());
  const { line, site, near } = start('resident');
  site.seed.save('Corvanta.Property', { colour: '#55077d' }, near.Property);
  store('colour', 'branding-purple'); // In the last run.
  // This promise never settles, so nothing but the time limit can end the wait.
  line.before = address => address.includes(hanging) && new Promise(() => {});
  // Listens before `memberPicture` sets things going, or the event could pass unheard.
  const known = new Promise(resolve => vent.once('trigger:corvanta:person', resolve));
  const opening = memberPicture(); // As the ID card does.
  await known;
  // Only the picture depends on the member, so the state has to be ready before the clock is moved
  // on.
  if (hanging.includes('member')) await allPromise();
  await vi.advanceTimersByTimeAsync(5000);
  await opening;
  expect(shared.resident).toBeDefined();
  expect(stored('colour')).toBe('branding-purple');
});

test('a refresh tells of a list that does not come, and brings the others', async () => {
  const { line, site, near } = start('resident');
  await allPromise();
  site.seed.save('Corvanta.Property', { name: 'Wattle Court' }, near.Property);
  line.before = address => address.includes('corvantapost/api?') && new Response('', { status: 500 });
  // Unlike the first filling, which goes on without the list of posts, a refresh rejects. The new
  // name still arrives, and the old post stays.
  await expect(refreshSharedState()).rejects.toMatchObject({ status: 500 });
  await expect.poll(() => [shared.currentProperty.get('name'), shared.currentPosts.length]).toEqual(['Wattle Court', 1]);
});

test.each(['at once', 'later'])('what failed %s at the start is asked for again by the first screen that shows it', async when => {
  vi.useFakeTimers({ toFake: ['setTimeout'], shouldAdvanceTime: true });
  onTestFinished(() => void vi.useRealTimers());
  const { line } = start('resident');
  let fail = () => {};
  // The executor runs at once, so `fail` is already the real one when it is first called below.
  const failure = new Promise<Response>(resolve => (fail = () => resolve(new Response('', { status: 500 }))));
  line.before = address => address.includes('corvantaproperty/api') && failure;
  if (when === 'at once') fail();
  const known = new Promise(resolve => vent.once('trigger:corvanta:person', resolve));
  const filling = allPromise();
  await known;
  // After five seconds the filling ends without the property; its failure comes only afterwards
  // and has to be noticed all the same.
  if (when === 'later') await vi.advanceTimersByTimeAsync(5000);
  await filling;
  fail();
  await vi.advanceTimersByTimeAsync(100);
  const refresh = vi.fn(async () => {});
  refreshOnReturn('home', refresh);
  expect(refresh).toHaveBeenCalledOnce();
});

test('a property that does not come keeps what is known of it, and takes nothing over from the one before', async () => {
  const { line, site, near, far } = start('resident');
  const { currentProperty } = await allPromise();
  site.seed.save('Corvanta.Property', { name: 'Wattle Court' }, near.Property);
  await fetchStudentProperty();
  line.before = address => address.includes('corvantaproperty/api') && new Response('', { status: 500 });
  await expect(fetchStudentProperty()).rejects.toMatchObject({ status: 500 });
  expect([currentProperty.get('name'), currentProperty.related('links')?.length]).toEqual(['Wattle Court', 1]);
  // The resident moves while the property still cannot be fetched. The name may change to the new
  // house, but the links of the old one have to go.
  site.seed.save('Corvanta.Student', { property_id: far.Property }, near.Student);
  await expect(refreshSharedState()).rejects.toMatchObject({ status: 500 });
  expect([currentProperty.get('name'), currentProperty.related('links')?.length]).toEqual(['Far House', undefined]);
});

test('a manager is one also where the server refuses to look for them among the residents', async () => {
  const { line } = start('corporate');
  // A 403 here means "not a resident", whereas a 500 for the same records stops the start.
  line.before = address => address.includes('corvantastudent/api/0') && new Response('', { status: 403 });
  expect((await allPromise()).currentUserType).toBe('CorporateManager');
});

test('nothing of the first person reaches the second, not even an answer that comes late', async () => {
  const { line, signIn, near } = start('corporate');
  let release!: () => void;
  // Goes on only when the manager's request for properties is held, so the change of person surely
  // falls in the middle of a filling.
  await new Promise<void>(isHeld => {
    line.before = address =>
      address.includes('corvantaproperty/api?') &&
      new Promise<void>(go => {
        release = go;
        isHeld();
      });
    // This call only sets the filling going. Its rejection is swallowed here and checked on
    // `first`, which waits for the same filling.
    allPromise().catch(() => undefined);
  });
  const first = allPromise();
  signIn('resident');
  await allPromise();
  // The manager's answer is let go only once the resident's state is full, the moment at which it
  // could do harm.
  release();
  await expect(first).rejects.toThrow(Aborted);
  expect([shared.currentUser?.id, shared.currentUserType, shared.currentProperties.length]).toEqual([near.Student, 'Student', 0]);
});

test('the library joins the events and the posts of each place, and its events are asked for until they have come once', async () => {
  const { add, near, far, line, rounds } = start('corporate', { isApp: false });
  const [libraryEvent, libraryPost] = [
    add('Event', { name: 'Template', is_library: 1 }),
    add('Post', { title: 'Template', is_library: 1 }),
  ];
  const week = [at(0).slice(0, 10), at(7).slice(0, 10)] as const;
  await allPromise();
  line.before = () => new Response('', { status: 500 });
  await expect(fetchPropertyEvents(near.Property, ...week)).rejects.toThrow();
  line.before = () => undefined;

  await fetchPropertyEvents(near.Property, ...week);
  expect(idsIn(shared.currentEvents)).toEqual([near.Event, libraryEvent]);
  await fetchPropertyEvents(null, ...week);
  expect(idsIn(shared.currentEvents).toSorted()).toEqual([near.Event, far.Event, libraryEvent]);
  // The failed request is one and the first success the other; the call for all places asks for
  // the library no more.
  expect(rounds.flat().filter(address => address.includes('CorvantaEvent_is_library=1'))).toHaveLength(2);

  await fetchPropertyPosts(far.Property);
  expect(idsIn(shared.currentPosts)).toEqual([far.Post, libraryPost]);
  // The library's failure is held until the place's posts have come and, through the timer, the
  // other listeners have run. The library post has to survive even then.
  const postsHaveCome = new Promise(done => shared.currentPosts.on('sync', () => setTimeout(done)));
  line.before = address => address.includes('is_library=1') && postsHaveCome.then(() => new Response('', { status: 500 }));
  await expect(fetchPropertyPosts(far.Property)).rejects.toThrow();
  expect(idsIn(shared.currentPosts)).toEqual([far.Post, libraryPost]);
});

test("a portfolio that is not the person's leaves none in scope", async () => {
  const { near, far } = start('staff', { isApp: false });
  await allPromise();
  narrowToPortfolio(near.Portfolio);
  expect([shared.currentPortfolio.id, idsIn(shared.currentFilteredProperties)]).toEqual([near.Portfolio, [near.Property]]);
  // Comes after a valid choice on purpose: the earlier portfolio and its property have to be
  // cleared, not kept.
  narrowToPortfolio(far.Portfolio);
  expect([shared.currentPortfolio.isNew(), idsIn(shared.currentFilteredProperties)]).toEqual([true, []]);
});
