/*
 * Drives `send`, `action` and a record's `save` over a connection that the test answers by hand,
 * and checks what the caller gets and what goes out. Requests are recorded in the order in which
 * they leave, so `line.call(n)` waits for the one at position n, counted from 0. The cases cover
 * failure messages, cancelling, urgent and patient requests, and the filling of paths. Each test
 * connects anew, which replaces the connection of the one before.
 */
import { expect, it, onTestFinished, vi } from 'vitest';
import { action } from './action';
import { patient } from './patience';
import { Refused } from './refused';
import { Library } from './testing/library';
import { openLine, type Call } from './testing/line';
import { connect, send } from './transport';
import { urgently } from './urgent';

// A row holds the name of the case, how the request is answered, and a piece of the expected
// message: `toThrow` with a string looks for that string anywhere in the message.
it.each<[string, (call: Call) => void, string]>([
  ['a message', call => call.answer({ message: 'Sold out' }, { status: 422 }), 'Sold out'],
  ['a message in markup', call => call.answer({ message: 'Tom&#039;s &quot;A&amp;B&quot;' }, { status: 422 }), 'Tom\'s "A&B"'],
  ['a page of a proxy', call => call.answer('<html>', { status: 502, statusText: 'Bad Gateway' }), 'Error (502): Bad Gateway'],
  ['a proxy that takes nothing so large', call => call.answer('<html>', { status: 413 }), 'too large to be sent'],
  ['a failure without words', call => call.answer('', { status: 500 }), 'An unknown error has occurred.'],
  ['an answer that was cut off', call => call.answer('{"id": 1, "ti'), 'could not be read'],
  ['an empty success', call => call.answer(''), 'could not be read'],
  ['a success without a record', call => call.answer({}), 'could not be read'],
  ['a refusal that has the status of a success', call => call.answer({ message: 'Sold out' }), 'Sold out'],
  ['nothing', call => call.drop(), 'could not be reached'],
])('a save that is answered with %s fails with a clear message', async (_, answer, message) => {
  const line = openLine();
  // Without an id there is no present record to ask for first, so request 0 is the POST itself.
  const saving = new Library.Book({ title: 'Emma' }).save();
  answer(await line.call(0));
  await expect(saving).rejects.toThrow(message);
});

it('whoever stops waiting is told at once, and the request ends', async () => {
  const line = openLine();
  const ask = (signal: AbortSignal) => send('GET', '/a', undefined, { signal }).catch(({ message }) => message);
  // A signal that was aborted beforehand lets nothing leave. So the request below is still number
  // 0, and one call is counted at the end.
  expect(await ask(AbortSignal.abort())).toBe('The request was cancelled.');
  const leaving = new AbortController();
  const asking = ask(leaving.signal);
  const { signal } = await line.call(0);
  leaving.abort();
  expect([await asking, signal!.aborted, line.calls.length]).toEqual(['The request was cancelled.', true, 1]);
});

it('reads make way for an urgent request, and are sent again after it; a save goes on', async () => {
  const line = openLine();
  const reads = ['/a', '/b'].map(path => send('GET', path));
  const saving = send('POST', '/c', {});
  // All three must be under way before the urgent one starts, or there would be no open read to
  // cut off.
  await line.call(2);
  const ask = (method: string) => send(method, '/me', undefined, { urgent: urgently });
  // The PUT is asked for as soon as the GET has ended, before the waiting reads get their turn.
  const calling = ask('GET').then(() => ask('PUT'));
  // This read is asked for while the urgent request is open, so it has to wait and is missing from
  // the list below.
  reads.push(send('GET', '/d'));
  await line.call(3);
  // Gives a request that should not have left the time to show up in `calls`.
  await new Promise(later => setTimeout(later));
  expect(line.calls.map(({ address, signal }) => [address, signal?.aborted])).toEqual([
    ['/a', true],
    ['/b', true],
    ['/c', undefined],
    ['/me', undefined],
  ]);
  line.calls[3]!.answer({ id: 1 });
  const save = await line.call(4);
  expect(save.method).toBe('PUT'); // No read comes between the two.
  save.answer({ id: 1 });
  await calling;
  // Position 7 is the eighth request: three at first, two urgent ones, then `/a` and `/b` again
  // and `/d`.
  await line.call(7);
  // Answering a request that is already settled has no effect, so all can be answered alike. Each
  // gets its own address back, which shows that no caller receives another's answer.
  for (const { address, answer } of line.calls) answer({ address });
  expect(await Promise.all([...reads, saving])).toEqual(['/a', '/b', '/d', '/c'].map(address => ({ address })));
});

it('an urgent request that a busy server turns away is sent again, and gives up in the end', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  // The first call fails while its session is renewed, then meets 429, then succeeds with 200. The
  // second uses up four times 503: one try before each of the three pauses and a last one.
  const statuses = [429, 200, 503, 503, 503, 503];
  const renewSession = vi
    .fn(() => ({}))
    .mockImplementationOnce(() => {
      throw new Refused(503);
    });
  connect({ session: { origin: () => '', headers: renewSession }, send: () => new Response('{}', { status: statuses.shift() }) });
  const call = () => send('PUT', '/help', {}, { urgent: urgently }).catch(({ status }) => status);
  const calls = call().then(async answer => [answer, await call()]);
  // The pauses come to 1500 + 3000 for the first call and 1500 + 3000 + 6000 for the second, 15
  // seconds before they are scattered.
  await vi.advanceTimersByTimeAsync(20_000);
  expect([await calls, statuses]).toEqual([[{}, 503], []]);
});

it('a patient request is waited for while its answer moves', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const line = openLine();
  // The expectation is attached before the clock moves, so that the rejection finds a handler when
  // it comes.
  const asking = expect(send('GET', '/a', undefined, patient())).rejects.toThrow('could not be reached');
  const { move, signal } = await line.call(0);
  await vi.advanceTimersByTimeAsync(20_000);
  move();
  await vi.advanceTimersByTimeAsync(20_000);
  expect(signal!.aborted).toBe(false);
  // Now 30 seconds have passed since the answer last moved, but 50 since the request began:
  // movement starts the wait afresh.
  await vi.advanceTimersByTimeAsync(10_000);
  expect(signal!.aborted).toBe(true);
  await asking;
});

it('whoever stops waiting is told at once also while the session is being renewed, and then nothing is sent', async () => {
  const line = openLine();
  let renewed!: (headers: {}) => void;
  // The headers stay pending until the test calls `renewed`, which holds the request just before
  // it would leave.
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
  // The slash in the id is encoded, so the value stays one segment of the path and cannot lead to
  // another address.
  void action<{ id: string; order: object }>({ path: '/pay/:id', isForm: true })({ id: '../5', order: { total: 10 } });
  const { address, body } = await line.call(0);
  expect([address, decodeURIComponent(String(body))]).toEqual(['/pay/..%2F5', 'order[total]=10']);
});
