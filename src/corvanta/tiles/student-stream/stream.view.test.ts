/*
 * Checks two things about opening the board: which events the cards of a Stream let through for
 * each kind of person, and how long a visitor waits for lists that do not come.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { show } from '../../../gallery/testing';
import { Emitter, recordOf } from '../../../lib/data';
import { openLine } from '../../../lib/data/testing/line';
import type { TileApplication } from '../../../lib/shell';
import { initialiseGlobals } from '../../state';
import board from './screens';
import { Stream } from './stream';

test.each([
  ['residents see', 1, 'Corvanta.Student'],
  ['visitors see', 1, undefined],
  ['staff, who have all events of their calendar, see', 0, 'Corvanta.PelbrookStaff'],
] as const)('of an event that by the clock of their phone is not out yet, %s %i', (_, count, role) => {
  const state = initialiseGlobals();
  state.currentUser = role && recordOf(role, { id: 7 });
  // The publish_date lies far ahead of the phone's clock. Residents and visitors are still shown
  // the event, because their filter asks isOffered; staff are filtered by isShown and get no
  // article.
  const times = { start: '2099-03-05 18:00:00', end: '2099-03-05 20:00:00', publish_date: '2099-03-01 10:00:00' };
  state.currentEvents.add(recordOf('Corvanta.Event', { id: 1, name: 'Dinner', is_published: 1, schedule_publish: 1, ...times }));
  const { el } = show(() => new Stream(new Emitter() as TileApplication).cards());
  expect(el.querySelectorAll('article')).toHaveLength(count);
});

test('a visitor of the portal waits for five seconds where a list hangs', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  openLine();
  // The promise is kept and awaited only after the timers have moved. Awaited at once it would
  // hang, since fake time stands still.
  const opening = (board.needs!.sharedData as () => Promise<unknown>)();
  await vi.advanceTimersByTimeAsync(5000);
  await opening;
});
