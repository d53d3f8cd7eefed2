/*
 * Plays wheel steps against real elements, since whether a page is kept depends on computed
 * overflow and measured heights. Each row builds a page inside an outer scrolling box and records
 * every turn with the time of its step. Events go straight to onWheel, past the listener that
 * watch would add.
 */
import { html } from 'lit-html';
import { expect, test, vi } from 'vitest';
import { show } from '../../../gallery/testing';
import { WheelPaging } from './wheel-paging';

/** A step is a turn of the wheel at a time, or "top" or "bottom": all that scrolls has been scrolled there. */
test.each([
  ['a flick pages once, however long it is', 500, 'down@0 down@100 down@399 down@600', 'next@0'],
  ['after the pause it pages again, either way', 500, 'down@0 up@300', 'next@0 prev@300'],
  ['a page that scrolls is turned by the flick after the one that came to its end', 900, 'down@0 bottom down@200 down@500', 'next@500'],
  ['upwards it stays, also at its top', 900, 'up@0 bottom up@300 top up@600', ''],
  ['what is only hidden beyond the edge keeps no page', 900, 'down@0 up@300', 'next@0 prev@300', 'hidden'],
  ['in a low window, what is around it is scrolled first', 500, 'down@0 bottom down@300', 'next@300', 'auto', 400],
])('%s', (_, height, steps, expected, overflow = 'auto', window = 500) => {
  const { el } = show(
    () => html`
      <div style="height: ${window}px; overflow: auto">
        <div class="page" style="height: 500px; overflow: ${overflow}"><div style="height: ${height}px"></div></div>
      </div>`,
  );
  const turns: string[] = [];
  // The turn callback gets only a direction, so the time is set here before onWheel, which calls
  // back before it returns.
  let now = '';
  const paging = new WheelPaging({
    area: () => el.querySelector<HTMLElement>('.page')!,
    turn: direction => turns.push(`${direction}@${now}`),
  });
  for (const [step, time] of steps.split(' ').map(one => one.split('@'))) {
    if (time) {
      now = time;
      paging.onWheel({ deltaY: step === 'up' ? -1 : 1, timeStamp: Number(time), preventDefault() {} });
    } else {
      // The browser cuts 900 down to what an element can scroll: 400 for a page of 900 in 500, 100
      // for an outer box of 400.
      for (const one of el.querySelectorAll('div')) one.scrollTop = step === 'top' ? 0 : 900;
    }
  }
  expect(turns.join(' ')).toBe(expected);
});

test('what is left of the flick that turned a page does not scroll the next one', () => {
  const paging = new WheelPaging({ area: () => document.body, turn() {} });
  const preventDefault = vi.fn();
  // The gaps of 100 and 299 are both under the pause of 300, so the page turns once, yet all three
  // events must be held back.
  for (const timeStamp of [0, 100, 399]) paging.onWheel({ deltaY: 1, timeStamp, preventDefault });
  expect(preventDefault).toHaveBeenCalledTimes(3);
});
