/*
 * Runs single values through `check` and looks at whether a message comes back. The table pairs
 * each kind of field or validator with values that must pass and values that must fail; the last
 * test covers how a record's id changes what counts as missing.
 */
import { expect, it } from 'vitest';
import { check, choice, date, datetime, derive, flag, number, secret, text, validators, type Field, type Row } from '.';

/**
 * Wraps the field in a throwaway entity under the key `value`, which also gives the label "Value"
 * in messages. `others` adds further values of the record, such as its id.
 */
const messageOf = (field: Field, value: unknown, others?: Row) =>
  check(derive('Test', 'Thing', { fields: { value: field } }), { value, ...others }).value;

const ruled = (rule: NonNullable<Field['rules']>[number]) => text({ rules: [rule] });

// An empty value passes unless the field or its rule demands one: '' suits a length of 2 to 3, but
// 'a' does not. For `required`, 0 and false count as answers.
it.each<[string, Field, good: unknown[], bad: unknown[]]>([
  ['required', flag({ required: true }), [0, '0', false], [null, '', undefined]],
  ['length', text({ length: [2, 3] }), [null, '', 'ab', 'abc'], ['a', 'abcd', { a: 1 }]],
  ['number', number({ between: [0, 10] }), [0, '10', 1.5, ''], ['ten', 11, -1, [1]]],
  ['digits', text({ pattern: 'digits' }), ['-12'], ['1.5']],
  ['email', text({ pattern: 'email' }), ['mia@example.org'], ['mia@example', 'mia@.org', 'a b@example.org']],
  [
    'url',
    text({ pattern: 'url' }),
    ['https://example.org/a', 'http://localhost:3000/a'],
    ['javascript:alert(1)', 'example.org', 'https://localhosts'],
  ],
  [
    'link',
    text({ pattern: 'link' }),
    ['http://intranet/help', '/contact', 'mailto:help@example.org', 'tel:131114'],
    ['javascript:alert(1)', '//', 'Reception'],
  ],
  ['date', date(), ['2024-02-29', '29-02-2024'], ['2023-02-29', '31-04-2024', 'soon']],
  ['datetime', datetime(), ['2024-01-05 18:30:00', '05-01-2024 18:30'], ['2024-01-05 25:00:00']],
  ['choice', choice([1, 'a']), [1, '1', 'a', null], [2, 'b']],
  ['phoneNumber', ruled(validators.phoneNumber), ['0412 345 678', '(02) 9876 5432', '98765432'], ['+1 415 555 2671']],
  ['creditCard', ruled(validators.creditCard), ['4111111111111111', '4111-1111-1111-1111'], ['4111 1111 1111 1111']],
  ['decimal digits', ruled(validators.digits({ integer: 5, fraction: 2 })), ['12345', '1.5', '.25', ''], ['123456', '1.234', '-1']],
  ['acceptance', flag({ rules: [validators.acceptance(true)] }), [true, 1], [false, 0, undefined]],
  ['new password', ruled(validators.requiredPasswordIfNew), ['twelve chars'], ['', 'eleven char', '   short    ']],
  ['future', ruled(validators.futureTime), ['01-01-2999'], ['01-01-2001', 'never']],
  [
    'video',
    ruled(validators.validateVideoUrl),
    ['https://vimeo.com/123', 'youtu.be/x'],
    ['https://vimeo.com/me', 'https://example.org/youtu.be/x', ''],
  ],
])('%s', (_, field, good, bad) => {
  // Filtering leaves the offending values, so a failure shows which ones broke the rule.
  expect(good.filter(value => messageOf(field, value))).toEqual([]);
  expect(bad.filter(value => !messageOf(field, value))).toEqual([]);
});

it('a stored record need not repeat its secrets, nor what was never loaded', () => {
  expect(messageOf(secret({ required: true }), '')).toBe('Value is required');
  // The id marks the record as stored, so an empty secret means "unchanged".
  expect(messageOf(secret({ required: true }), '', { id: 1 })).toBeUndefined();
  expect(messageOf(text({ required: true }), undefined, { id: 1 })).toBeUndefined();
  // Undefined was never loaded and passes, while null is a known empty value and fails.
  expect(messageOf(text({ required: true }), null, { id: 1 })).toBe('Value is required');
});
