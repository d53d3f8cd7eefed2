/*
 * Checks how a question's choices move between the server, the store on the device and the lists
 * on screen. The tests spy on the store's `remember`, some stub its `recall`, and they play the
 * server by hand through `openLine`, whose calls are answered by position. `fetchAhead` fills the
 * store, while `choicesOf` gives a list that changes as the device and then the server supply
 * records.
 */
import { afterEach, expect, onTestFinished, test, vi } from 'vitest';
import '../../entities';
import { keepInMemory } from '../../gallery/memory';
import { References } from '../../lib/admin';
import { ChipsView } from '../../lib/controls';
import { keepRecordsOn, localStore, vent } from '../../lib/data';
import { openLine } from '../../lib/data/testing/line';
import { entityOf } from '../../lib/entity';
import { choicesOf, fetchAhead, hasChoices } from './records';

const question = { feature: 'Core', entity: 'country' };
const hour = 3_600_000;

afterEach(() => {
  keepRecordsOn(undefined);
  vent.trigger('trigger:logout:after');
});

async function deviceThatRemembers() {
  keepInMemory({});
  return vi.spyOn((await localStore())!, 'remember');
}

test('the choices on the device are renewed while the app stays open, which a phone keeps for days', async () => {
  const remember = await deviceThatRemembers();
  const line = openLine();
  const now = vi.spyOn(Date, 'now');
  onTestFinished(() => now.mockRestore());
  for (const [position, name] of ['Kenya', 'Japan'].entries()) {
    // Both calls settle before anything is answered, and together they may make one request only:
    // `line.calls` must hold 1 after the first round and 2 after the second.
    await Promise.all([fetchAhead(question), fetchAhead(question)]);
    (await line.call(position)).answer([{ id: 1, name }]);
    await expect.poll(() => remember.mock.lastCall?.[1]).toContain(name);
    await fetchAhead(question);
    expect(line.calls).toHaveLength(position + 1);
    // The argument is read before the new value takes effect, so the second round sees a clock one
    // hour on. Only then may the same question cause another request.
    now.mockReturnValue(Date.now() + hour);
  }
});

test('records that are closed to the person leave the device, where a required question then has nothing to choose either', async () => {
  const remember = await deviceThatRemembers();
  const line = openLine();
  void fetchAhead(question);
  // A 403 with a JSON message overwrites the stored choices with an empty list. The plain text 403
  // in the proxy test below must write nothing.
  (await line.call(0)).answer({ message: 'These are closed to you.' }, { status: 403 });
  await expect.poll(() => remember.mock.lastCall?.[1]).toBe('[]');
  vi.spyOn((await localStore())!, 'recall').mockResolvedValue('[]');
  const { options } = choicesOf(new References({}), entityOf('Core.Country'));
  await expect.poll(() => hasChoices(options)).toBe(false);
  (await line.call(1)).answer('Bad gateway', { status: 502 });
  await expect.poll(() => hasChoices(options)).toBe(false);
});

test('a question offers what the device has for as long as the server does not answer, and then what that says', async () => {
  await deviceThatRemembers();
  const line = openLine();
  vi.spyOn((await localStore())!, 'recall').mockResolvedValue(JSON.stringify([{ id: 1, name: 'Kenya' }]));
  const { options } = choicesOf(new References({}), entityOf('Core.Country'));
  const offered = () => options.models.map(record => record.get('name'));
  await expect.poll(offered).toEqual(['Kenya']);
  (await line.call(0)).answer([{ id: 2, name: 'Japan' }]);
  await expect.poll(offered).toEqual(['Japan']);
});

test('a name that the device does not have yet is looked for on the server, not saved a second time', async () => {
  await deviceThatRemembers();
  const line = openLine();
  vi.spyOn((await localStore())!, 'recall').mockResolvedValue(JSON.stringify([{ id: 1, name: 'Kenya' }]));
  const { options: collection } = choicesOf(new References({}), entityOf('Core.Country'));
  await expect.poll(() => collection.length).toBe(1);
  const chips = new ChipsView({ collection });
  chips.text = 'Japan';
  const settled = chips.settle();
  // `settle` is awaited only after both requests have been answered, because it waits for the
  // lookup of the typed name. The expected value is the id 2 that the server gave for Japan, and
  // no request other than a GET may have been made.
  for (const position of [0, 1]) (await line.call(position)).answer([{ id: 2, name: 'Japan' }]);
  await settled;
  expect([chips.value, ...line.calls.map(({ method }) => method)]).toEqual([[2], 'GET', 'GET']);
});

test('a proxy that refuses the request takes no choices from the device, and they are asked for again', async () => {
  const remember = await deviceThatRemembers();
  const line = openLine();
  void fetchAhead(question);
  (await line.call(0)).answer('Forbidden', { status: 403 });
  await pause();
  void fetchAhead(question);
  (await line.call(1)).answer([{ id: 1, name: 'Kenya' }]);
  await expect.poll(() => remember.mock.calls).toEqual([[expect.any(String), expect.stringContaining('Kenya')]]);
});

test('choices that arrive after their person has signed out are not kept, and without tables none are fetched', async () => {
  const remember = await deviceThatRemembers();
  const line = openLine();
  void fetchAhead(question);
  // The answer is held back until after the sign-out, so the request is already open when its
  // person leaves.
  const { answer } = await line.call(0);
  keepRecordsOn(undefined);
  vent.trigger('trigger:logout:after');
  answer([{ id: 1, name: 'Kenya' }]);
  await pause();
  await fetchAhead(question);
  await pause();
  expect([remember.mock.calls, line.calls.length]).toEqual([[], 1]);
});

/**
 * Polling cannot show that something did not happen, so the tests that expect no write or request
 * wait these 50 ms. The constant can stand last because the tests run after the whole module has
 * been evaluated.
 */
const pause = () => new Promise(resolve => setTimeout(resolve, 50));
