/*
 * Runs `buttonsAt` over a table of positions. Each row gives the slides, the index, whether there
 * is a way out, and the expected buttons in one text.
 */
import { expect, test } from 'vitest';
import { buttonsAt } from './buttons';

const [open, locked] = [{ name: 'Open' }, { name: 'Locked', disablePrevious: true }];

// A locked last slide keeps "Next", since the finish text needs a way back. Index 2 of two slides
// is the finish view, which keeps the former label.
test.each([
  ['the first slide', [open, open], 0, false, 'Previous off, Next'],
  ['the first slide, with a way out', [open, open], 0, true, 'Exit on, Next'],
  ['a middle slide', [open, open, open], 1, true, 'Previous on, Next'],
  ['a locked middle slide', [open, locked, open], 1, false, 'Previous off, Next'],
  ['the last slide', [open, open], 1, false, 'Previous on, Done'],
  ['a locked last slide', [open, locked], 1, false, 'Previous off, Next'],
  ['the only slide', [open], 0, false, 'Previous off, Next'],
  ['the only slide, with a way out', [open], 0, true, 'Exit on, Done'],
  ['the finish view', [open, open], 2, true, 'Previous off, As before'],
])('the buttons on %s', (_, slides, currentSlide, hasExit, shown) => {
  // Only its presence counts; `buttonsAt` does not call it.
  const onFirstPreviousClicked = hasExit ? () => {} : undefined;
  const { previous, canGoBack, next } = buttonsAt({ slides, currentSlide, finishText: 'Done', onFirstPreviousClicked }, 'As before');
  expect(`${previous} ${canGoBack ? 'on' : 'off'}, ${next}`).toBe(shown);
});
