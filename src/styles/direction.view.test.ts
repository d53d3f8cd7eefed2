/*
 * Checks in a real layout that these elements take their direction from their text, by comparing
 * where three characters stand.
 */
import { expect, test } from 'vitest';
import './index.css';

test.each(['p', 'h2', 'li', 'dd', 'label'])('an Arabic sentence in <%s> begins on the right, and its full stop ends it', tag => {
  const el = document.body.appendChild(document.createElement(tag));
  el.textContent = 'نلتقي في Wattle House.';
  const leftOf = (position: number) => {
    const range = new Range();
    range.setStart(el.firstChild!, position);
    range.setEnd(el.firstChild!, position + 1);
    return range.getBoundingClientRect().left;
  };
  // The first letter, the W of the Latin name and the full stop, which must follow each other from
  // right to left.
  const [start, name, stop] = [0, 'نلتقي في '.length, el.textContent.length - 1].map(leftOf);
  expect(start).toBeGreaterThan(name!);
  expect(name).toBeGreaterThan(stop!);
});
