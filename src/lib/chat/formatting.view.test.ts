/*
 * Follows a message from what is typed to what is drawn. Text goes through storedTextOf, is set on
 * a message record and rendered into a detached element, whose simplified markup is compared with
 * the expected one. Files, times and the compact form are checked on records built the same way.
 */
import { html, render } from 'lit-html';
import { beforeAll, expect, test } from 'vitest';
import '../../entities';
import { recordOf } from '../data';
import type { Row } from '../entity';
import { loadEmoji } from './emoji';
import { checkIfShouldCompact, getMessageTime, parseAndFormatMessage, plainTextOf, storedTextOf } from './formatting';

// The emoji maps are empty until this has ended, and codes would stay plain text.
beforeAll(loadEmoji);

const messageOf = (values: Row) => recordOf('Core.ChatMessage').set(values);

/** The markup, with an emoji as {it}, a mention as [it], and of a link only its address. */
function drawn(values: Row, plaintext?: boolean) {
  const el = document.createElement('div');
  render(html`${parseAndFormatMessage(messageOf(values), plaintext)}`, el);
  for (const emoji of el.querySelectorAll('.veska-chat-emoji')) emoji.replaceWith(`{${emoji.textContent}}`);
  for (const mention of el.querySelectorAll('.mention')) mention.replaceWith(`[${mention.textContent}]`);
  // Removes lit-html's comment markers and the link attributes, then the outer p where the markup
  // starts and ends with one. A paragraph followed by a list keeps its tags.
  return el.innerHTML.replace(/<!--.*?-->| target="_blank"| rel="[^"]*"/g, '').replace(/^<p>(.*)<\/p>$/, '$1');
}

// "Note: soon 🎉 at 10:30🎉" is stored as "Note: soon :tada: at 10:30🎉": the second emoji stays a
// character, since ":30:" would be read as a code. In ":notanemoji:smile:" the unknown code uses
// up the middle colon, so no smile is found.
test.each([
  ['**bold**, *slanted* & ~~gone~~', '<strong>bold</strong>, <em>slanted</em> &amp; <del>gone</del>'],
  ['two things:\n- one\n- two', '<p>two things:</p><ul><li>one</li><li>two</li></ul>'],
  ['12. pool\n15. party', '<ol style="padding-left: 3.5ch"><li value="12">pool</li><li value="15">party</li></ol>'],
  ['> said\n> twice', '<blockquote><p>said<br>twice</p></blockquote>'],
  ['`<b> :smile: @tom`', '<code>&lt;b&gt; :smile: @tom</code>'],
  [':SMILE: and : smile :', '{😄} and {😄}'],
  [':notanemoji:smile:', ':notanemoji:smile:'],
  ['from 10:30 to 11:45', 'from 10:30 to 11:45'],
  ['Note: 🎉', 'Note: {🎉}'],
  ['Note: soon 🎉 at 10:30🎉', 'Note: soon {🎉} at 10:30🎉'],
  ['🇦🇺 🇦🇹 👍 👍🏽 👨‍👩‍👧 ©', '{🇦🇺} {🇦🇹} {👍} 👍🏽 {👨‍👩‍👧} ©'],
  ['@tom see #level-9, not a#b', '[@tom] see [#level-9], not a#b'],
  ['hello\n@tom', 'hello [@tom]'],
  ['@_tom_ and **@tom**, _not_@tom', '[@_tom_] and <strong>[@tom]</strong>, <em>not</em>@tom'],
  ['mail tom@example.com', 'mail <a href="mailto:tom@example.com">tom@example.com</a>'],
  ['tom@example.com', '<a href="mailto:tom@example.com">tom@example.com</a>'],
  ['https://example.com/?a=1&b=:smile:x', '<a href="https://example.com/?a=1&amp;b=:smile:x">https://example.com/?a=1&amp;b=:smile:x</a>'],
  ['[the **rules**](https://example.com)', '<a href="https://example.com">the <strong>rules</strong></a>'],
  ['![me](https://example.com/a.png)', '<a href="https://example.com/a.png">me</a>'],
  ['[press](javascript:alert(1)) <javascript:alert(1)>', '[press](javascript:alert(1)) &lt;javascript:alert(1)&gt;'],
  ['<img src=x onerror=alert(1)> &lt;', '&lt;img src=x onerror=alert(1)&gt; &amp;lt;'],
])('typed, %j is drawn as %j', (typed, markup) => {
  const message = storedTextOf(typed);
  expect(drawn({ message })).toBe(markup);
  // Text comes back as typed, except that a typed code such as ":SMILE:" returns as its character;
  // rows with smile are therefore left out.
  if (!/:\s?smile/i.test(typed)) expect(plainTextOf(messageOf({ message }))).toBe(typed);
});

test('what is stored is escaped and has codes; markup that another sender left unescaped is text all the same', () => {
  expect(storedTextOf('<b>🎉</b>')).toBe('&lt;b&gt;:tada:&lt;/b&gt;');
  for (const plaintext of [false, true]) expect(drawn({ message: '<script>x</script>' }, plaintext)).toBe('&lt;script&gt;x&lt;/script&gt;');
});

test.each([100, 10_000])('a text that is nested %i deep is drawn as it was typed', depth => {
  expect(drawn({ message: '>'.repeat(depth) })).toBe('&gt;'.repeat(depth));
});

test('a program cannot pass for a picture by its name', () => {
  expect(drawn({ _file: { id: 4, name: 'trip\u202Egpj.exe', file: 'trip.exe' } })).toContain('data-name="tripgpj.exe"');
});

test('a file is a link, also in a preview, and its picture is at most 200 high', () => {
  const picture = (height: number) => drawn({ _file: { id: 4, file: 'a"b.png', type: 'image/png', height } }, true);
  expect(picture(500)).toMatch(/href="\/site\/files\/a%22b.png".*height="200"/);
  expect(picture(150)).toContain('height="150"');
  // With id 0 the file has no page to link to, so a span is drawn, and the sign shows the
  // extension in lower case.
  expect(drawn({ _file: { id: 0, file: 'rules.PDF', type: 'application/pdf', data: 'data:,' } })).toMatch(/^<span.*>pdf</);
});

// Only whole days count. 12:07 lies ahead of noon and 13:00 the day before is 23 hours back, so
// both give 0 days and an age. 06:05 gives 1 day and a weekday, exactly 7 days give the date, and
// 399 days add the year.
test.each([
  ['2025-06-20 12:07:00', 'a few seconds ago'],
  ['2025-06-19 13:00:00', 'a day ago'],
  ['2025-06-19 06:05:00', 'Thu 6:05am'],
  ['2025-06-13 12:00:00', '13/6 12:00pm'],
  ['2024-05-16 18:30:00', '16/5/24 6:30pm'],
])('at noon of 20 June 2025, %s is "%s"', (created, text) => {
  expect(getMessageTime(messageOf({ created }), new Date(2025, 5, 20, 12))).toBe(text);
});

// Minutes are cut, not rounded: 2:59 counts as 2 and is compact, 3:00 is not. An earlier time
// gives -60, which also passes. The ids '7' and 7 are the same sender.
test.each([
  ['7', '12:02:59', true],
  [7, '12:03:00', false],
  [7, '11:00:00', true],
  [8, '12:00:01', false],
])('after a message of 7 at noon, one of %j at %s is compact: %s', (sender, time, isCompact) => {
  const at = (chat_participant_id: unknown, clock: string) => messageOf({ chat_participant_id, created: `2025-06-20 ${clock}` });
  expect(checkIfShouldCompact(at(sender, time), at(7, '12:00:00'))).toBe(isCompact);
});
