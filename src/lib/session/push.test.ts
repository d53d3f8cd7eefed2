/*
 * Checks how a device is registered for push messages and what an arriving one leads to. The
 * platform's plugin is replaced: `installPlugin` decides how it answers and keeps its listeners,
 * so that a test can later report a registration or a notification through them. Addresses that
 * are sent end up in `requests`. `SNS` keeps its state between tests, so each one has to leave it
 * unregistered.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import '../../entities';
import { device } from '../../platform/device';
import { pushService, type PushListeners, type PushPayload } from '../../platform/push';
import { configure } from '../config';
import { connect, vent, type Emitter } from '../data';
import { alert, confirm } from '../views';
import { SNS } from './push';
import { restoreUser, setUser } from './session';
import { emptyStorage } from './testing/storage';

vi.mock('../../platform/push');
vi.mock('../views', async original => ({ ...(await original()), alert: vi.fn(async () => {}), confirm: vi.fn(async () => true) }));

const push = { finish: vi.fn(), showLocally: vi.fn(async () => {}), unregister: async () => {} };
const openApp = vi.fn(async () => true);
const requests: string[] = [];
let plugin: PushListeners;

function installPlugin(answer: (listeners: PushListeners) => void) {
  vi.mocked(pushService).mockResolvedValue(async listeners => {
    // The answer comes before the start has returned, so `SNS.Push` is still unset when the
    // registration is reported.
    answer((plugin = listeners));
    return push;
  });
}
const registers = ({ registration }: PushListeners) => registration({ registrationId: 'a:b' });

beforeEach(() => {
  Object.assign(device, { isNative: true, openApp });
  configure({ server_tld: '.example.com' });
  // `push` returns the new length, which makes a valid JSON body: one expression both records and
  // answers.
  connect({ send: address => Response.json(requests.push(address)) });
});

afterEach(() => {
  // Without this the next `register` would find the old id and never start the plugin.
  SNS.unregister();
  setUser();
  requests.length = 0;
  vi.useRealTimers();
  // Only the recorded calls go. What the mocks answer stays until a test sets something else.
  vi.clearAllMocks();
});

test('the device is registered once, and tied only to whoever is logged in', async () => {
  installPlugin(registers);
  await SNS.register();
  await SNS.registerEndpoint(5, 'My Site');
  expect(requests).toEqual(['https://mysite.example.com/custom/core/core/registerPushEndpoint/5?token=a%3Ab']);
  expect(pushService).toHaveBeenCalledOnce();

  SNS.unregister();
  setUser({ id: 2, _member: { id: 6 } });
  // The late report goes to member 6, who is signed in now, and not to member 5 of the earlier
  // call.
  registers(plugin);
  await expect.poll(() => requests.length > 1).toBeTruthy();
  expect(requests.slice(1)).toEqual(['/custom/core/core/registerPushEndpoint/6?token=a%3Ab']);
});

test('a phone that the server did not take is told to it again, and does not pass for registered meanwhile', async () => {
  vi.useFakeTimers();
  let answer = () => new Response('', { status: 503 });
  connect({ send: address => (requests.push(address), answer()) });
  installPlugin(registers);
  await SNS.register();
  await expect(SNS.registerEndpoint(5)).rejects.toThrow(); // The login goes on without.
  // The id is known by now, so this only tells the server again. That fails too, and its timer
  // replaces the first one, which is why a single request follows below.
  expect(await SNS.register()).toBe(false);

  answer = () => new Response(''); // What a server says to it is its own affair.
  requests.length = 0;
  await vi.advanceTimersByTimeAsync(600_000);
  expect(requests).toEqual(['/custom/core/core/registerPushEndpoint/5?token=a%3Ab']);
  expect(await SNS.register()).toBe(true);
});

const unsupported = 'does not support push notifications';

test.each<[string, () => void, string]>([
  ['without permission', () => installPlugin(({ error }) => error(new DOMException('', 'NotAllowedError'))), 'turned off in the settings'],
  ['when the plugin fails', () => installPlugin(({ error }) => error({ error: 'SERVICE_NOT_AVAILABLE' })), unsupported],
  ['when the plugin never answers', () => installPlugin(() => {}), unsupported],
  ['without a plugin', () => vi.mocked(pushService).mockResolvedValue(undefined), unsupported],
])('%s the person is told why, once, and nothing waits for ever', async (_, prepare, reason) => {
  vi.useFakeTimers();
  prepare();
  // Attached before the clock moves, so that the rejection finds a handler when it comes.
  const ended = expect(SNS.registerEndpoint(5)).rejects.toThrow();
  // Well beyond the 3000 ms after which a plugin that says nothing is given up.
  await vi.advanceTimersByTimeAsync(10_000);
  await ended;
  expect(vi.mocked(alert).mock.calls).toEqual([[expect.stringContaining(reason), { title: 'Notice' }]]);
  expect(requests).toEqual([]);
});

const url = 'https://example.com/a';
const plain = (additionalData: PushPayload['additionalData']) => ({ title: 'Hello', message: 'News', additionalData });
/**
 * Has no `message` but a `default`, which sends `notificationOf` to the packed JSON.
 */
const packed = (text: string) => ({ default: '', 'default.GCM': text, additionalData: {} });

// The last value names the effects in the order raised, asked, opened, shown; an empty one means
// that nothing happens.
test.each<[string, PushPayload, string]>([
  ['android', plain({ trigger: 'trigger:app:post:4', url }), 'raised'],
  ['android', plain({ url, foreground: true }), 'asked opened'],
  ['android', plain({ url, foreground: false, coldstart: false }), 'opened'],
  ['ios', plain({ url, foreground: false, coldstart: false }), 'asked opened'],
  ['ios', plain({ url, foreground: false, coldstart: true }), 'opened'],
  ['ios', plain({ url: 'javascript:alert(1)' }), ''],
  ['ios', plain({ foreground: true }), 'shown'],
  ['android', plain({ foreground: true }), ''],
  ['android', packed(JSON.stringify({ data: { message: 'News', url } })), 'opened'],
  ['android', packed('{'), ''],
])('on %s, %j: %s', async (platform, payload, expected) => {
  const raised = vi.fn();
  (vent as Emitter).off('trigger:app:post:4').on('trigger:app:post:4', raised);
  device.info.platform = platform;
  installPlugin(registers);
  await SNS.register();
  // `register` may answer before the started plugin has been stored, and without it `finish` would
  // not be called.
  await expect.poll(() => SNS.Push).toBeTruthy();
  plugin.notification(payload);
  // Opening and asking go on after an await, so the pending promises get their turn first.
  await new Promise(setImmediate);
  const effects = Object.entries({ raised, asked: vi.mocked(confirm), opened: openApp, shown: push.showLocally });
  expect(
    effects
      .filter(([, effect]) => effect.mock.calls.length)
      .map(([name]) => name)
      .join(' '),
  ).toBe(expected);
  expect(push.finish).toHaveBeenCalledOnce();
});

test('after a restart the endpoint still goes to the host that was typed at the login', async () => {
  emptyStorage().set('VESKA.user', '{ "id": 2, "_member": { "id": 6 } }').set('VESKA.site', 'halls.example.org');
  configure({ isApp: true });
  restoreUser();
  installPlugin(registers);
  await SNS.register();
  // The set-up still holds '.example.com', which would have made halls.example.com. The stored
  // host has to win.
  expect(requests).toEqual(['https://halls.example.org/custom/core/core/registerPushEndpoint/6?token=a%3Ab']);
});
