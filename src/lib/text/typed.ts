const plainCharacters: [typographic: RegExp, plain: string][] = [
  [/[\u2018\u2019\u201A]/g, "'"],
  [/[\u201C\u201D\u201E]/g, '"'],
  [/\u2026/g, '...'],
  [/[\u2013\u2014]/g, '-'],
  [/\u02C6/g, '^'],
  [/\u2039/g, '<'],
  [/\u203A/g, '>'],
  [/[\u02DC\u00A0]/g, ' '],
  // They turn round what follows in the same line, too: a call for help from "room 12" would come from "21 moor".
  [/[\u202A-\u202E\u2066-\u2069]/g, ''],
];

/** Text pasted from a word processor, with its typographic characters made plain. */
export const replaceWordChars = (text: string) =>
  plainCharacters.reduce((changed, [typographic, plain]) => changed.replace(typographic, plain), text);

/** Addresses, phone numbers and dates are often copied together with marks of direction, which nobody sees. */
export const withoutMarks = (text: string) => text.replace(/[\p{Bidi_C}\u200B]/gu, '');

/** The digits of another script, which the number pad of an Arabic phone writes: "١٢٣" is 123. */
export const withPlainDigits = (text: string) =>
  text.replace(/[^\P{Nd}\d]/gu, digit => {
    let value = 0;
    while (/\p{Nd}/u.test(String.fromCodePoint(digit.codePointAt(0)! - value - 1))) value++;
    return String(value % 10); // Bold and outlined digits follow one another.
  });

/** One emoji at a time: a flag, a key cap, or pictures with their tones, joined into one. */
export const emojiRegex =
  /\p{RI}{2}|[#*\d]\uFE0F?\u20E3|(?:\p{EPres}|\p{ExtPict}\uFE0F|\p{EBase})\p{EMod}?\uFE0F?(?:\u200D\p{ExtPict}[\p{EMod}\uFE0F]?)*/gu;

// `test` would go on where the last call ended, since the expression is global.
export const stringContainsEmojis = (text: string) => text.search(emojiRegex) >= 0;
