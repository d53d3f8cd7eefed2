/*
 * Plays a written list of steps on a WheelPaging whose area is a plain object with three sizes,
 * then compares the directions handed to turn with the expected text. Area, turns and paging are
 * made anew for each row, so no flick carries over.
 */
import { expect, test } from 'vitest';
import { WheelPaging } from './wheel-paging';

/** A step is a turn of the wheel at a time, or "bottom": the area has been scrolled to its end. */
test.each([
  ['a burst pages once', 500, 'down@0 down@100 down@299', 'next'],
  ['after the pause it pages again, either way', 500, 'down@0 up@300', 'next prev'],
  ['a page that scrolls stays', 900, 'down@0 down@400 up@800', ''],
  ['its end pages once, however many turns came before', 900, 'down@0 down@400 bottom bottom', 'next'],
  ['a wait that began upwards only ends', 900, 'up@0 down@400 bottom', ''],
  ['at the end already, a turn down pages', 900, 'bottom down@0', 'next'],
  ['what is only hidden beyond the edge keeps no page', 900, 'down@0 up@300', 'next prev', false],
])('%s', (_, scrollHeight, steps, expected, scrolls = true) => {
  const area = { scrollTop: 0, clientHeight: 500, scrollHeight };
  const turns: string[] = [];
  const paging = new WheelPaging({ area: () => area, scrolls: () => scrolls, turn: direction => turns.push(direction) });
  for (const [step, time] of steps.split(' ').map(one => one.split('@'))) {
    // The time is still text here, so "0" counts as given, and only a step without "@" has none.
    if (time) {
      paging.onWheel({ deltaY: step === 'up' ? -1 : 1, timeStamp: Number(time) });
    } else {
      // A height of 900 with 500 in view ends at 400.
      area.scrollTop = scrollHeight - area.clientHeight;
      paging.onScroll();
    }
  }
  expect(turns.join(' ')).toBe(expected);
});
