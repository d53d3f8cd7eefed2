/*
 * Runs the session against the project's test server, with the views replaced so that nothing
 * waits for a person. `signedInApp` logs a resident in as the app does and hands out what a test
 * needs to interfere: the server's database, the storage, the list of sent requests and a hook in
 * front of the server. A typical test spoils the token or the session, asks for something, and
 * then looks at what is left of the login, the storage and the messages.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { seedPassword, serverForTest } from '../../../server/testing';
import type { Outgoing } from '../../platform/http';
import { configure } from '../config';
import { Aborted, connect, recordOf, Refused, send } from '../data';
import { alert, confirm, mayLeavePage, showMessage } from '../views';
import { isSignedIn, logoutUser, refreshMember, session, sessionHeaders, setupUser, tellRefusal } from '.';
import { finishLogin, signInWithCredentials } from './account';
import { emptyStorage } from './testing/storage';

// By default each question is answered with yes, so a logout goes through unless a test sets
// another answer for one call.
vi.mock('../views', async original => ({
  ...(await original()),
  alert: vi.fn(async () => {}),
  confirm: vi.fn(async () => true),
  showMessage: vi.fn(),
  hideMessage: vi.fn(),
  mayLeavePage: vi.fn(async () => true),
}));

afterEach(() => {
  // Also gives back the clock that `nextDay` has moved.
  vi.useRealTimers();
  vi.clearAllMocks();
  // A logout leaves `sync` in the session, where it would hold up the next test.
  session.sync = undefined;
});

const refreshAddress = '/custom/core/core/generateToken';
/**
 * A different number makes a different address. A resident gets one row whatever the limit is, an
 * administrator more.
 */
const ask = (question = 0) => send<object[]>('GET', `/feature/core/coremember/api?limit=${question + 1}`);
const nextDay = () => vi.setSystemTime(Date.now() + 86_400_000);

async function signedInApp() {
  const { server } = serverForTest();
  const storage = emptyStorage();
  const sent: { address: string; headers: Outgoing['headers'] }[] = [];
  // Runs before the server is asked. A `Response` is used instead of the server's, a rejection
  // fails the request, a promise that never settles lets it hang, and anything else lets it
  // through.
  const line = { before: (_address: string): unknown => undefined };
  configure({ isApp: true, isSync: true, xhrHeaders: { 'X-Extra': 'yes' } });
  connect({
    async send(address, request) {
      sent.push({ address, headers: request.headers });
      const instead = await line.before(address);
      return instead instanceof Response ? instead : server.app.request(address, request);
    },
  });
  async function login(email: string) {
    const record = recordOf('Core.UserLogin', { email, password: seedPassword });
    // Puts the password and the code among the values to be kept, as if the server had sent them
    // back. The first test looks for them in the storage.
    await finishLogin(record, { ...record.toJSON(), sms_verify_code: '987654', ...(await signInWithCredentials(record)) });
  }
  setupUser();
  await login('resident@example.com');
  return { server, storage, sent, line, login, refreshes: () => sent.filter(({ address }) => address === refreshAddress) };
}

test('the person is there again at the next start, and the device holds no secret but the token pair', async () => {
  const { server, storage } = await signedInApp();
  // Puts a recognisable push token into the member's row, which `refreshMember` then fetches.
  server.database.run("UPDATE plugin_core_members SET token = 'of the push service'");
  // Plays the next start: the person has to come out of the storage.
  setupUser();
  expect(session.member.get('firstname')).toBe('Mia');
  await refreshMember();
  expect([...storage.keys()].sort()).toEqual(['VESKA.jwtToken', 'VESKA.refreshToken', 'VESKA.site', 'VESKA.user']);
  for (const secret of [seedPassword, '987654', 'of the push service', storage.get('VESKA.jwtToken'), storage.get('VESKA.refreshToken')]) {
    expect(storage.get('VESKA.user')).not.toContain(secret);
  }
});

test('only the app sends its token, and only one that it can read', async () => {
  const { storage } = await signedInApp();
  const usual = { 'X-Member': String(session.member.id), 'X-Extra': 'yes' };
  expect(sessionHeaders()).toEqual({ ...usual, Authorization: `Bearer ${storage.get('VESKA.jwtToken')}` });
  configure({ isApp: false });
  expect(sessionHeaders()).toEqual(usual);
  configure({ isApp: true });
  // A token that cannot be read is left out of the headers, and does not keep the request from
  // succeeding.
  storage.set('VESKA.jwtToken', 'rubbish');
  expect(sessionHeaders()).toEqual(usual);
  await expect(ask()).resolves.toHaveLength(1);
});

test.each<[string, (app: Awaited<ReturnType<typeof signedInApp>>) => unknown]>([
  ['has expired', nextDay],
  ['is refused by the server', ({ server }) => server.database.run('UPDATE sessions SET access_until = 0')],
])('ten requests whose token %s share one refresh', async (_, spoil) => {
  const app = await signedInApp();
  spoil(app);
  // One row for each of the ten requests: none was lost while they waited for the refresh.
  expect((await Promise.all(Array.from({ length: 10 }, (_, question) => ask(question)))).flat()).toHaveLength(10);
  expect(app.refreshes()).toHaveLength(1);
  // The refresh goes out without Authorization, X-Member and the configured X-Extra.
  expect(Object.keys(app.refreshes()[0]!.headers)).toEqual(['Accept', 'Content-Type']);
});

test.each([
  ['no network', () => Promise.reject(new Error('gone'))],
  ['a server that is down', () => new Response('', { status: 503 })],
  ["a hotel's login page", () => new Response('<h1>Welcome</h1>')],
  ['a balancer that has no server', () => new Response('<h1>Not Found</h1>', { status: 404 })],
])('a refresh that meets %s fails the request and keeps the session', async (_, answer) => {
  const { line } = await signedInApp();
  nextDay();
  // Meets every address, the one of the refresh included.
  line.before = answer;
  // `Aborted` is what requests get that are dropped along with the session, so it must not appear
  // here.
  await expect(ask()).rejects.toSatisfy(problem => problem instanceof Refused && !(problem instanceof Aborted));
  line.before = () => {};
  // The stored token pair has to be intact for this, since the token is still expired.
  await expect(ask()).resolves.toHaveLength(1);
  expect(alert).not.toHaveBeenCalled();
});

test('a refresh that hangs is given up, and what is asked next gets through', async () => {
  const { line } = await signedInApp();
  // The faked clock starts a day ahead, so the token has expired before the first request.
  vi.useFakeTimers({ now: Date.now() + 86_400_000 });
  line.before = () => new Promise(() => {});
  const asking = expect(ask()).rejects.toThrow('could not be reached');
  await vi.advanceTimersByTimeAsync(40_000);
  await asking;
  vi.useRealTimers();
  // Real timers have brought today back, and the token would be valid again. The clock moves on
  // once more, so that this request needs a refresh of its own and cannot wait for the one that
  // hangs.
  nextDay();
  line.before = () => {};
  await expect(ask()).resolves.toHaveLength(1);
});

test('a refused refresh drops the waiting requests, says so once and logs out, also during a sync', async () => {
  const { server, storage } = await signedInApp();
  // This sync has no `mayBeCutOff`, so it would stop a logout that the person asks for.
  session.sync = { isRunning: true, abort: vi.fn() };
  // With its session gone the server refuses the refresh itself, not only the access token.
  server.database.run('DELETE FROM sessions');
  nextDay();
  await Promise.all([0, 1, 2].map(question => expect(ask(question)).rejects.toBeInstanceOf(Aborted)));
  // The requests are rejected before the logout is through, so the end is polled for.
  await expect.poll(() => !isSignedIn()).toBeTruthy();
  expect(vi.mocked(alert).mock.calls).toEqual([['Your session has expired. Please login again', { title: 'Session Expired' }]]);
  expect(session.sync.abort).toHaveBeenCalled();
  expect(storage.size).toBe(0);
});

test('whoever keeps what they have typed when their session has ended is logged out once it is saved', async () => {
  const { server } = await signedInApp();
  server.database.run('DELETE FROM sessions');
  nextDay();
  // Holds for one call only: the first logout stops at the page, and the one that the second
  // request sets off goes through.
  vi.mocked(mayLeavePage).mockResolvedValueOnce(false);
  await expect(ask()).rejects.toBeInstanceOf(Aborted);
  // Gives a logout the time to happen, so that the next line proves that there was none.
  await new Promise(later => setTimeout(later));
  expect(isSignedIn()).toBe(true);
  await expect(ask()).rejects.toBeInstanceOf(Aborted);
  await expect.poll(() => !isSignedIn()).toBeTruthy();
});

test('what is asked in the background while somebody decides about their unsent messages repeats no question', async () => {
  const { server, storage } = await signedInApp();
  // Anything but '[]' counts as unsent, so the logout asks.
  storage.set('VESKA.unsent', '[{}]');
  server.database.run('DELETE FROM sessions');
  nextDay();
  let answer!: (yes: boolean) => void;
  // The question stays open until the test calls `answer`.
  vi.mocked(confirm).mockImplementationOnce(() => new Promise(done => (answer = done)));
  await expect(ask()).rejects.toBeInstanceOf(Aborted);
  await expect.poll(() => vi.mocked(confirm).mock.calls.length).toBe(1);
  await expect(ask(1)).rejects.toBeInstanceOf(Aborted);
  // Time enough for a second message or question to show up, if there were one.
  await new Promise(later => setTimeout(later, 20));
  expect([vi.mocked(alert).mock.calls.length, vi.mocked(confirm).mock.calls.length]).toEqual([1, 1]);
  answer(true);
  await expect.poll(() => !isSignedIn()).toBeTruthy();
});

test.each(['while the refusal is on its way', 'while its message stands'])(
  'a login in another tab, which ends the session of this one, stays: %s',
  async moment => {
    const { server, storage, line } = await signedInApp();
    server.database.run('DELETE FROM sessions');
    nextDay();
    // Writes straight to the storage, which the tabs share, so this tab is not told.
    const logInThere = () => void storage.set('VESKA.refreshToken', 'its own').set('VESKA.jwtToken', 'its own');
    if (moment.includes('message')) vi.mocked(alert).mockImplementationOnce(async () => logInThere());
    else line.before = address => address === refreshAddress && logInThere();
    await expect(ask()).rejects.toBeInstanceOf(Aborted);
    await new Promise(later => setTimeout(later));
    expect([isSignedIn(), storage.get('VESKA.jwtToken')]).toEqual([true, 'its own']);
  },
);

test('a refresh that comes back after the next person has logged in changes nothing of theirs', async () => {
  const { line, login, storage } = await signedInApp();
  nextDay();
  // The second login happens while the refresh of the first person is held back. Its own requests
  // have other addresses and pass.
  line.before = address => address === refreshAddress && login('admin@example.com');
  await expect(ask()).rejects.toBeInstanceOf(Aborted);
  expect(JSON.parse(storage.get('VESKA.user')!).email).toBe('admin@example.com');
  // More than one row can only come with the administrator's token; the resident's would give one.
  expect((await ask(5)).length).toBeGreaterThan(1);
  expect(alert).not.toHaveBeenCalled();
});

// `evenWhileSyncing` skips the questions about the page and the sync, but not the one about
// messages.
test.each([{}, { evenWhileSyncing: true }])('a logout that would lose messages asks first: %j', async options => {
  const { storage } = await signedInApp();
  storage.set('VESKA.unsent', '[{}]');
  vi.mocked(confirm).mockResolvedValueOnce(false);
  await logoutUser(options);
  expect(isSignedIn()).toBe(true);
  await logoutUser(options);
  expect([isSignedIn(), storage.has('VESKA.unsent')]).toEqual([false, false]);
});

test('a logout waits for a sync, and then leaves nothing but the site id', async () => {
  const { server, storage } = await signedInApp();
  storage.set('VESKA.site_id', '7').set('VESKA.demo', '1').set('VESKA.validPlugins', '[]');
  session.sync = { isRunning: true, abort() {} };
  await logoutUser();
  expect(alert).toHaveBeenCalledWith('Please wait for syncing to finish before you log out.');
  expect(isSignedIn()).toBe(true);

  session.sync = undefined;
  await logoutUser();
  expect([[...storage.keys()], session.user.id, session.member.id]).toEqual([['VESKA.site_id'], 0, 0]);
  // The app does not wait for the server before it forgets the person, so the row may go a little
  // later.
  await expect.poll(() => !server.database.get('SELECT 1 FROM sessions')).toBeTruthy();
});

test.each([
  ['with an error', () => new Response('<h1>Bad Gateway</h1>', { status: 502 })],
  ['never', () => new Promise(() => {})],
])('whoever signs out of the portal where a proxy answers %s stays, and reads so', async (_, answer) => {
  const { line } = await signedInApp();
  configure({ isApp: false });
  // Only the timeouts are faked, enough to pass 40 seconds at once; the date and the other timers
  // stay real.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  line.before = answer;
  const leaving = logoutUser();
  await vi.advanceTimersByTimeAsync(40_000);
  await leaving;
  vi.useRealTimers();
  expect(isSignedIn()).toBe(true);
  expect(showMessage).toHaveBeenCalledExactlyOnceWith('alert', expect.stringMatching(/^You have not been logged out/), 0);

  line.before = () => new Response('', { status: 401 }); // The session has ended before.
  await logoutUser();
  expect(isSignedIn()).toBe(false);
});

test('a server may lead from the logout to its login page', async () => {
  const { line, login } = await signedInApp();
  // For other addresses this gives false, which lets them through to the server.
  line.before = address => address.endsWith('/logout') && new Response('<h1>Login</h1>');
  await login('admin@example.com');
  expect(session.user.get('email')).toBe('admin@example.com');
  configure({ isApp: false });
  await logoutUser();
  expect(isSignedIn()).toBe(false);
});

// Without a third value nothing may be shown, as for 403 and 0. Field errors are joined to one
// line per field, and an answer without a message gets a general text.
test.each([
  [403, { message: 'No.' }, undefined],
  [0, { message: 'Not reached.' }, undefined],
  [422, { message: 'No.', errors: { name: ['Too long.', 'Taken.'] } }, 'No.\n-Validation-\nname: Too long. Taken.'],
  [502, {}, 'Communication error! Failed to fetch data.'],
])('a failure that nobody has reported: %i %j', (status, answer, shown) => {
  tellRefusal(new Refused(status, answer, 'Some status'));
  expect(vi.mocked(showMessage).mock.calls).toEqual(shown ? [['error', shown]] : []);
});
