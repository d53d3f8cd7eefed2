/*
 * Drives `WebsocketClient` over a fake socket and a fake clock, without a network. Each `Line`
 * enters itself in `Line.all` and keeps what it was sent; a test answers with `say` and ends the
 * connection with `close`. The list is emptied before each test, so position 0 is the first
 * connection and position 1 the first reconnection.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { WebsocketClient } from './websocket-client';

/** The far end of each socket, moved by hand. */
class Line extends EventTarget {
  /**
   * The client compares `readyState` with `WebSocket.OPEN`, and that global is this class during a
   * test. Without the constant no line would count as open.
   */
  static readonly OPEN = 1;
  static all: Line[] = [];
  readyState = 1;
  sent: { message_id: string }[] = [];
  onmessage?: (event: object) => void;
  onclose?: (event: object) => void;

  constructor(readonly address: string) {
    super();
    Line.all.push(this);
  }
  send = (text: string) => this.sent.push(JSON.parse(text));
  say = (message: object) => this.onmessage!({ data: JSON.stringify(message) });
  close() {
    this.readyState = 3;
    // Closing is reported only after `close()` has returned, so `disconnect` can still add its
    // listener for the event it awaits.
    queueMicrotask(() => [this.onclose!({ code: 1000, reason: '' }), this.dispatchEvent(new Event('close'))]);
  }
}

beforeEach(() => {
  Line.all = [];
  vi.stubGlobal('WebSocket', Line).useFakeTimers();
});
afterEach(() => void vi.unstubAllGlobals().useRealTimers());

/**
 * The handshake is handled within `say`, so the client can send as soon as this returns.
 */
function connected(address?: string) {
  const client = new WebsocketClient('ws://home', 'site');
  void client.connect(address);
  Line.all[0]!.say({ is_connection_initiated: true, client_id: 'me' });
  return { client, line: Line.all[0]! };
}

test('requests wait for the handshake, and replies find them in any order', async () => {
  const client = new WebsocketClient('ws://home', 'site');
  void client.connect();
  const [line, replies] = [Line.all[0]!, Promise.all([client.send('one', [1]), client.send('two')])];
  expect(() => client.connect()).toThrow('Already connected.');
  line.say({ is_connection_initiated: true, client_id: 'me' });
  // `send` awaits the connection, so nothing is on the line until the pending promise callbacks
  // have run.
  await vi.advanceTimersByTimeAsync(0);
  expect(JSON.stringify(line.sent[0])).toMatch(/^{"client_id":"me","message_id":"[\w-]{36}","method":"one","data":\[1],"site":"site"}$/);
  // The second request is answered first, then the first one twice. The repeated reply finds no
  // waiting request and changes nothing.
  for (const place of [1, 0, 0]) line.say({ message_id: line.sent[place]!.message_id, place });
  expect(await replies).toMatchObject([{ place: 0 }, { place: 1 }]);
});

test('a handler hears an event as often as it stands in the list', () => {
  const [{ client, line }, handler] = [connected(), vi.fn()];
  const heard = () => {
    line.say({ is_event: true, event_name: 'news' });
    // Taking the calls out while counting them lets each `heard()` start from zero.
    return handler.mock.calls.splice(0).length;
  };
  for (let times = 3; times--;) client.addEventListener('news', handler);
  client.removeEventListener('news', handler);
  expect(heard()).toBe(2);
  client.removeEventListener('news');
  expect(heard()).toBe(0);
});

test('a lost connection rejects what waits, and is tried again at once and then every five seconds, until disconnect', async () => {
  const { client, line } = connected('ws://elsewhere');
  // The expectation is attached before the line closes, so the rejection never goes unhandled.
  const lost = expect(client.send('one')).rejects.toThrow('ended');
  line.close();
  await Promise.all([lost, vi.advanceTimersByTimeAsync(0)]);
  Line.all[1]!.close();
  // The first reconnection came at once because no attempt had been noted. It noted its own time,
  // so the next waits the full 5000 ms: at 4999 there are still two lines.
  await vi.advanceTimersByTimeAsync(4999);
  // The address given to `connect` served for that call only; a reconnection uses the one from the
  // constructor.
  expect(Line.all.map(({ address }) => address)).toEqual(['ws://elsewhere', 'ws://home']);
  await vi.advanceTimersByTimeAsync(1);
  await client.disconnect();
  await vi.advanceTimersByTimeAsync(60_000);
  // The third line came at 5000 ms, and a minute after `disconnect` there is no fourth.
  expect(Line.all).toHaveLength(3);
  await expect(client.disconnect()).rejects.toThrow('Not connected.');
});
