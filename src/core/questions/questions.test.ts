/*
 * Runs the codec of each question kind through a shared table of cases, then through inputs picked
 * for single rules. Every test gets its codec and question from the same helper, so a case states
 * only the settings that differ from the kind's initial ones. For each case an answer goes from
 * its entered form to the stored one and back, and display, score and rule checks are held against
 * the same row. The later tests cover messages, text comparison, lost options and attachments.
 */
import { describe, expect, test } from 'vitest';
import '../../entities';
import { allEntities, findEntity, type Row } from '../../lib/entity';
import { cases, options, png, strokes, studio, twin } from './testing/cases';

/**
 * Later spreads win: settings may replace the initial values and even the name Q, which the
 * expected messages contain.
 */
function questionOf(kind: string, settings?: Row) {
  const { initial, question } = findEntity(`Core.${kind}QuestionTile`)!;
  return { codec: question!.codec, question: { ...initial, name: 'Q', ...settings } };
}

// Comparing sets lets a kind have several cases, but fails both for a kind without a case and for
// a case without a kind.
test('the table has every kind', () => {
  const kinds = allEntities().filter(({ question }) => question);
  expect(new Set(cases.map(({ kind }) => `${kind}QuestionTile`))).toEqual(new Set(kinds.map(({ entityName }) => entityName)));
});

describe.each(cases)('$kind', ({ kind, settings, answer, stored, shown, score = 0, untouched, contains, includes }) => {
  // Set last, so that no case can turn it off: validation would otherwise pass for missing answers
  // too.
  const { codec, question } = questionOf(kind, { ...settings, required: '1' });

  test('an answer is stored, loaded, shown, scored and tested by rules', () => {
    // The codec gets a copy, so comparing it with the answer afterwards shows whether setData
    // changed its input.
    const entered = structuredClone(answer);
    expect([codec.setData(entered, question), entered]).toEqual([stored, answer]);
    expect(codec.getData(stored, question)).toEqual(answer);
    expect(codec.validate(answer, question)).toBeFalsy();
    expect([codec.getDisplayData(stored, question).text, codec.setScore(answer, question)]).toEqual([shown, score]);
    expect(codec.checkAnswered(stored)).toBe(true);
    // Where a case names no text to contain, even the displayed text must not pass.
    expect([codec.checkContains(stored, contains ?? shown), codec.checkContains(stored, '03')]).toEqual([!!contains, false]);
    const passes = kind === 'EntityCreator' ? [true, true, true] : [!!includes, !!includes, false];
    const ids = includes ?? [1, 7];
    expect([ids, JSON.stringify(ids), '7'].map(wanted => codec.checkIncludes(stored, wanted))).toEqual(passes);
  });

  test('untouched, it counts as answered only where it has to hold a number', () => {
    // A slider reads nothing as its minimum and stores that, which counts as answered; the other
    // kinds must ask for an answer.
    const empty = codec.getData(undefined, question);
    const row = codec.setData(empty, question);
    const isSlider = kind === 'Slider';
    expect([row, codec.checkAnswered(row), !codec.validate(empty, question)]).toEqual([untouched, isSlider, isSlider]);
  });

  // A lone % is malformed percent-encoding, on which plain decoding throws.
  test.each([[null], [[]], ['text'], [{ json: '%', data: '%', signature: 5 }], [[null, 5]]])('it takes the stored value %j', odd => {
    expect(() => {
      codec.setData(codec.getData(odd, question), question);
      codec.getDisplayData(odd, question);
      codec.getAttachments(odd);
      codec.checkAnswered(odd);
    }).not.toThrow();
  });
});

test.each([
  ['TextField', { validation: 'numeric' }, 'twelve', 'Q must be a number'],
  ['TextField', { validation: 'URL' }, null, false],
  ['TextField', { required: 1 }, '  ', 'Q is required'],
  ['TextArea', { validation: 'email', show_wysiwyg: 1 }, '<p>mia@example.org</p>', false],
  ['TextArea', { validation: 'EMAIL', required: 1 }, null, 'Q is required, and must be a valid email'],
  ['Slider', { required: 1 }, 150, 'Q must be a number between 1 and 100, and is required'],
  ['EntityCreator', { required: 1 }, [], 'Please add at least one Q'],
  ['RadioButton', { ...options, required: 1 }, [{ id: 1, option: 'Gone' }], 'Q is required'],
  ['RadioButton', { required: 1 }, [], false],
  ['DrawingCanvas', { required: 1 }, { json: '{"aspectRatio":1,"strokes":[]}', toUrl: png }, 'Q is required'],
  ['DrawingCanvas', { required: 1 }, { json: '{"aspectRatio":1,"strokes":[],"unmarked":true}', toUrl: png }, false],
  ['Signature', { required: 1 }, [{ entity: 'Ann', signature: {} }], 'Q is required'],
])('%s with %j says of %j: %s', (kind, settings, answer, message) => {
  const { codec, question } = questionOf(kind, settings);
  expect(codec.validate(answer, question)).toBe(message);
});

// The rows swap sides, so both the answer and the rule's text must be made plain before they are
// compared.
test.each([
  ["Don't know", 'Don’t know '],
  ['Don’t know\n', "Don't know"],
])('the answer %j is the one that a rule names %j', (text, value) => {
  expect(questionOf('TextArea').codec.checkContains({ text }, value)).toBe(true);
});

test('a chosen option is found again after it was renamed or made anew, and is kept when it is gone', () => {
  const { codec, question } = questionOf('Checkbox', options);
  const gone = { id: 2, option: 'Loft' };
  expect(codec.getData([{ id: '7', option: 'Double' }, { id: 1, option: 'Studio' }, gone], question)).toEqual([twin, studio, gone]);
});

// Ben has no picture and so yields no attachment.
test('a signature is called after its signer: another may only be named', () => {
  const { codec, question } = questionOf('Signature', { multiple: 1 });
  const signers = [
    { entity: 'Ben', signature: {} },
    { entity: 'Ann', signature: { json: strokes, toUrl: png } },
  ];
  expect(codec.getAttachments(codec.setData(signers, question))).toEqual([{ name: 'Signature: Ann', data: png }]);
});

test('of a drawing only a PNG is taken for its picture', () => {
  const { codec } = questionOf('DrawingCanvas');
  // The strokes must count as drawn, or the list would be empty whatever the picture is.
  const stored = (toUrl: string) => codec.setData({ json: strokes, toUrl }, {});
  expect(codec.getAttachments(stored(`<img src="${png}" onload="steal()"/>`))).toEqual([{ data: png }]);
  expect(codec.getAttachments(stored('<img src="data:image/svg+xml;base64,AAAA"/>'))).toEqual([]);
});
