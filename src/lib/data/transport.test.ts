import { expect, it } from 'vitest';
import { action } from './action';
import { Library } from './testing/library';
import { openLine, type Call } from './testing/line';
import { connect, send } from './transport';

it.each<[string, (call: Call) => void, string]>([
  ['a message', call => call.answer({ message: 'Sold out' }, { status: 422 }), 'Sold out'],
  ['a message in markup', call => call.answer({ message: 'Tom&#039;s &quot;A&amp;B&quot;' }, { status: 422 }), 'Tom\'s "A&B"'],
  ['a page of a proxy', call => call.answer('<html>', { status: 502, statusText: 'Bad Gateway' }), 'Error (502): Bad Gateway'],
  ['a failure without words', call => call.answer('', { status: 500 }), 'An unknown error has occurred.'],
  ['an answer that was cut off', call => call.answer('{"id": 1, "ti'), 'could not be read'],
  ['an empty success', call => call.answer(''), 'could not be read'],
  ['a success without a record', call => call.answer({}), 'could not be read'],
  ['a refusal that has the status of a success', call => call.answer({ message: 'Sold out' }), 'Sold out'],
  ['nothing', call => call.drop(), 'could not be reached'],
])('a save that is answered with %s fails with a clear message', async (_, answer, message) => {
  const line = openLine();
  const saving = new Library.Book({ title: 'Emma' }).save();
  answer(await line.call(0));
  await expect(saving).rejects.toThrow(message);
});

it('the same question is asked once, unless something was saved in between', async () => {
  const line = openLine();
  const twice = Promise.all([send<object>('GET', '/a'), send<object>('GET', '/a')]);
  await line.call(0);
  void send('POST', '/b');
  await line.call(1);
  void send('GET', '/a');
  await line.call(2);
  expect(line.calls.map(({ method, address }) => method + address)).toEqual(['GET/a', 'POST/b', 'GET/a']);

  line.calls[0]!.answer({ id: 1 });
  const [first, second] = await twice;
  expect(first).toEqual(second);
  expect(first).not.toBe(second);
});

it('whoever stops waiting is told at once, and the request ends when nobody waits for it', async () => {
  const line = openLine();
  const ask = (signal: AbortSignal) => send('GET', '/a', undefined, { signal }).catch(({ message }) => message);
  expect(await ask(AbortSignal.abort())).toBe('The request was cancelled.');
  const waiting = [new AbortController(), new AbortController(), new AbortController()];
  const [first, second, late] = waiting.map(({ signal }) => signal) as [AbortSignal, AbortSignal, AbortSignal];
  const asking = [ask(first), ask(second)];
  const { signal } = await line.call(0);
  const ends: unknown[] = [];
  for (const [position, one] of waiting.entries()) {
    one.abort();
    ends.push(await asking[position], signal!.aborted);
    if (!position) asking.push(ask(late)); // Shares what the second still waits for.
  }
  const cancelled = 'The request was cancelled.';
  expect([...ends, line.calls.length]).toEqual([cancelled, false, cancelled, false, cancelled, true, 1]);
});

it('all who wait for the same answer hear that it moves, and nobody who has stopped waiting', async () => {
  const line = openLine();
  const heard: string[] = [];
  const leaving = new AbortController();
  const ask = (name: string, signal?: AbortSignal) => send('GET', '/a', undefined, { signal, onProgress: () => heard.push(name) });
  const [first, second] = [ask('first', leaving.signal), ask('second')];
  const { move, answer } = await line.call(0);
  move();
  leaving.abort();
  await expect(first).rejects.toThrow('cancelled');
  move();
  answer({});
  await second;
  expect([...heard, line.calls.length]).toEqual(['first', 'second', 'second', 1]);
});

it('whoever stops waiting is told at once also while the session is being renewed, and then nothing is sent', async () => {
  const line = openLine();
  let renewed!: (headers: {}) => void;
  connect({ session: { origin: () => '', headers: () => new Promise(resolve => (renewed = resolve)) } });
  const leaving = new AbortController();
  const saving = send('POST', '/a', {}, { signal: leaving.signal });
  leaving.abort();
  await expect(saving).rejects.toThrow('cancelled');
  renewed({});
  await new Promise(later => setTimeout(later));
  expect(line.calls).toEqual([]);
});

it('an action fills its path and sends the rest', async () => {
  const line = openLine();
  void action<{ id: string; order: object }>({ path: '/pay/:id', isForm: true })({ id: '../5', order: { total: 10 } });
  const { address, body } = await line.call(0);
  expect([address, decodeURIComponent(String(body))]).toEqual(['/pay/..%2F5', 'order[total]=10']);
});
