/*
 * Checks getNextSlide against a table of small documents. Each row gives the skip logics of the
 * first slide, the slides behind it, and the index of the slide expected next, where 0 is the
 * first slide itself. Answers come from a fixed lookup, so a rule's result follows from its
 * question number and operator alone.
 */
import { expect, test } from 'vitest';
import { textAnswer } from '../../core/questions/codecs';
import type { Row } from '../entity';
import { getNextSlide, type AnswerTo } from './next-slide';

/** Question 1 was answered "yes", question 2 was left empty, and no other was shown. */
const answerTo: AnswerTo = id => (Number(id) < 3 ? { codec: textAnswer, data: Number(id) === 1 ? { text: 'yes' } : {} } : undefined);

/**
 * The operator may be a number or a string, as checkLogicRule turns it into a string before its
 * lookup.
 */
const rule = (condition: number, operator: string | number, value?: string) => ({ condition, operator, value });
/**
 * Rule 2 fails because its question was shown but left empty; rule 3 has no result at all, because
 * there is no answer to ask.
 */
const [passes, fails, undecided] = [rule(1, '3', 'yes'), rule(2, '1'), rule(3, '1')];
/**
 * The target is a page tile id: skip(9) names 109, while the three slides of its row end at 102.
 */
const skip = (to: number, ..._rules: Row[]) => ({ _rules, _action_id: { skip: String(100 + to) } });
/**
 * The id matters: getShow takes a logic without one for no logic and shows the slide.
 */
const shownIf = (..._rules: Row[]) => ({ _show_logic_id: { id: 1, _rules } });
const hidden = shownIf(fails);

// prettier-ignore
test.each<[string, Row[], Row[], number | undefined]>([
  ['without logic the next one', [], [{}, {}], 1],
  ['the first skip that passes', [skip(1, fails), skip(3, passes), skip(2, passes)], [{}, {}, {}], 3],
  ['the twelfth skip, after eleven that fail', [...Array(11).fill(skip(1, fails)), skip(2, passes)], [{}, {}], 2],
  ['in a skip the last rule decides', [skip(2, passes, fails)], [{}, {}], 1],
  ['unless its question was never shown', [skip(2, passes, undecided)], [{}, {}], 2],
  ['on such a question a negative rule passes', [skip(2, fails, rule(3, 6))], [{}, {}], 2],
  ['a skip without rules never passes', [skip(2)], [{}, {}], 1],
  ['a skip to a slide that is gone is passed over', [skip(9, passes)], [{}, {}], 1],
  ['behind a hidden target the search goes on', [skip(2, passes)], [{}, hidden, {}], 3],
  ['any rule shows a slide', [], [shownIf(fails, passes, fails), {}], 1],
  ['a show logic without rules hides it', [], [shownIf(), {}], 2],
  ['one without an id is none', [], [{ _show_logic_id: { _rules: [] } }], 1],
  ['an unknown operator fails', [], [shownIf(rule(1, '7')), {}], 2],
  ['any number of slides can be hidden', [], [...Array(12).fill(hidden), {}], 13],
  ['none when all that remain are hidden', [], [hidden, hidden], undefined],
])('%s', (_, _skip_logics, others, expected) => {
  // Slides are copied before the call, since getNextSlide finds its start by identity and toBe
  // compares the same way.
  const slides = [{ _skip_logics }, ...others].map((slide, index) => ({ ...slide, page_tile_id: 100 + index }));
  expect(getNextSlide(slides, slides[0]!, answerTo)).toBe(slides[expected!]);
});
