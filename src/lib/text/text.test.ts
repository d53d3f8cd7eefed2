/*
 * Calls the text helpers by name through the index module. Most cases are rows of one table: a
 * function, its arguments and the expected result. Round trips through escaping and CSV, unclosed
 * tags and joined emojis have tests of their own below.
 */
import { expect, test } from 'vitest';
import * as text from '.';

test.each<[keyof typeof text, unknown[], unknown]>([
  ['pluralize', ['Property'], 'Properties'],
  ['pluralize', ['Day'], 'Days'],
  ['pluralize', ['Class'], 'Classes'],
  ['pluralize', ['Status'], 'Status'],
  ['pluralize', [0], ''],
  ['slugify', [' Hello,   World '], 'hello-world'],
  ['slugify', ['a-b c', '_'], 'a_b_c'],
  ['tableName', ['a  b--c!'], 'a_b_c_'],
  ['tableName', ['a b_c', '-'], 'a-b-c'],
  ['tableName', [null], null],
  ['camelCase', ['member_address_2'], 'memberAddress_2'],
  ['aOrAn', ['Event'], 'an Event'],
  ['aOrAn', ['University'], 'a University'],
  ['aOrAn', ['User'], 'a User'],
  ['replaceWordChars', ['\u201CIt\u2019s\u201D\u00A0\u2013\u2026'], '"It\'s" -...'],
  ['replaceWordChars', ['\u202EaiM \u2067نور\u2069'], 'aiM نور'],
  ['finds', ["o'brien", 'Noah O’Brien'], true],
  ['finds', ['muller', 'Lea MÜLLER'], true],
  ['finds', ['Sørensen', 'Sorensen'], true],
  ['finds', ['yildiz', 'Elif Yıldız'], true],
  ['finds', ['احمد فاطمه', 'أحمد فاطمة'], true],
  ['finds', ['muler', 'Müller'], false],
  ['finds', ['Nguyen Minh ', 'Minh Văn Nguyễn'], true],
  ['finds', ['minh tran', 'Minh Văn Nguyễn'], false],
  ['finds', ['house 99', 'Wattle House 199'], false],
  ['withPlainDigits', ['1٢३𝟜'], '1234'],
  ['stringContainsEmojis', ['Room 12 © #3'], false],
  ['parseQueryString', ['email=a%40b.c&hash=x==&flag&odd=100%'], { email: 'a@b.c', hash: 'x==', flag: undefined, odd: '100%' }],
])('%s of %j', (name, given, expected) => {
  expect((text[name] as (...values: unknown[]) => unknown)(...given)).toEqual(expected);
});

test('what was escaped comes back as it was typed', () => {
  // The typed text already holds an "&amp;". Escaped it is "&amp;amp;", and `unescape` must undo
  // one level only, in a single pass, or a bare "&" would come back.
  const typed = '<b>"Tom" &amp; \'Jerry\'</b>';
  expect(text.escape(typed)).not.toMatch(/[<>"']/);
  expect(text.unescape(text.escape(typed))).toBe(typed);
});

test('the words of a formatted text are found at once, also where thousands of its tags never end', () => {
  expect(text.textOfMarkup('<p class="a">1 &lt; 2<br/></p><p><b>Yes</b></p>')).toBe('1 < 2\nYes');
  // These 250,000 characters hold no ">", so nothing counts as a tag and the text stays whole.
  const endless = '<a<br'.repeat(50_000);
  expect(text.textOfMarkup(endless)).toBe(endless);
});

test.each(['-5 °C\n\n-Tom', '\t=1', ' @home;=1'])('%j in a cell is no formula, and comes back as it was', typed => {
  const cell = text.csvLine([typed]).replace(/^"|"?\r\n$/g, '');
  expect(cell).not.toMatch(/(^|[;\t\n])\s*[=@-]/);
  expect(text.csvText(cell)).toBe(typed);
});

test('an emoji that is made of several is found whole', () => {
  // In code points these are 2, 5, 2 and 2 long.
  expect('hi 👍🏽 👨‍👩‍👧 🇦🇺 ❤️'.match(text.emojiRegex)).toEqual(['👍🏽', '👨‍👩‍👧', '🇦🇺', '❤️']);
});
