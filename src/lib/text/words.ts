/** The English plural of the last word: Properties, Days, Classes, Status. */
export function pluralize(word: unknown) {
  if (!word) return '';
  const text = String(word);
  if (/(?<![aeiou])y$/i.test(text)) return `${text.slice(0, -1)}ies`;
  if (/ss$/i.test(text)) return `${text}es`;
  return /s$/i.test(text) ? text : `${text}s`;
}

/** "My Site!" is "my-site". */
export function slugify(input: unknown, replacement = '-') {
  const text = String(input).toLowerCase();
  const spaced = replacement ? text.replaceAll(replacement, ' ') : text;
  return spaced
    .split(/[^a-z0-9]+/)
    .filter(Boolean)
    .join(replacement);
}

/** "Place Order" is "place_order". */
export function tableName(input: string | number, separator?: string): string;
export function tableName(input: string | number | null | undefined, separator?: string): string | null | undefined;
export function tableName(input: string | number | null | undefined, separator = '_') {
  if (input === null || input === undefined) return input;
  return String(input).replace(/ +/g, separator).replace(/\W+/g, separator).replace(/_+/g, separator).toLowerCase();
}

export const camelCase = (text: string) => text.replace(/_([a-z])/gi, (_, letter: string) => letter.toUpperCase());

export const upperCaseFirst = (text: string) => text.charAt(0).toUpperCase() + text.slice(1);

/** The article follows the sound, not the letter: an Event, a University, an Hour. */
export function aOrAn(noun: string) {
  const soundsLikeVowel = /^(?!uni[^nmd]|u[bcfklrstv][aeiou]|url|eu|one\b)[aeiou]|^(hour|honest|hono|heir|html)/i.test(noun);
  return `${soundsLikeVowel ? 'an' : 'a'} ${noun}`;
}

const plainCharacters: [typographic: RegExp, plain: string][] = [
  [/[\u2018\u2019\u201A]/g, "'"],
  [/[\u201C\u201D\u201E]/g, '"'],
  [/\u2026/g, '...'],
  [/[\u2013\u2014]/g, '-'],
  [/\u02C6/g, '^'],
  [/\u2039/g, '<'],
  [/\u203A/g, '>'],
  [/[\u02DC\u00A0]/g, ' '],
];

/** Text pasted from a word processor, with its typographic characters made plain. */
export const replaceWordChars = (text: string) =>
  plainCharacters.reduce((changed, [typographic, plain]) => changed.replace(typographic, plain), text);

export const padLeft = (value: string | number, width: number) => String(value).padStart(width, '0');

/** The ending of an ordinal number: 1st, 12th, 23rd. */
export function fGetSuffix(number: number) {
  const isTeen = Math.floor((number % 100) / 10) === 1;
  return isTeen ? 'th' : (['th', 'st', 'nd', 'rd'][number % 10] ?? 'th');
}

/** One emoji at a time: a flag, a key cap, or pictures with their tones, joined into one. */
export const emojiRegex =
  /\p{RI}{2}|[#*\d]\uFE0F?\u20E3|(?:\p{EPres}|\p{ExtPict}\uFE0F|\p{EBase})\p{EMod}?\uFE0F?(?:\u200D\p{ExtPict}[\p{EMod}\uFE0F]?)*/gu;

// `test` would go on where the last call ended, since the expression is global.
export const stringContainsEmojis = (text: string) => text.search(emojiRegex) >= 0;

/** A whole number from `min` to `max`, both included. Not for secrets. */
export const random = (min: number, max: number) => min + Math.floor(Math.random() * (max - min + 1));

/** Letters that are no plain letter with an accent on it, and the apostrophes that keyboards lack. */
const asTyped = new Map(
  Object.entries({ ß: 'ss', æ: 'ae', œ: 'oe', ø: 'o', ł: 'l', đ: 'd', '’': "'", '‘': "'", ʼ: "'", '´': "'", '`': "'" }),
);

/** A text as every search compares it, here and on the server: case, accents and the kind of apostrophe do not matter. */
export const searchable = (text: string) =>
  text
    .toLowerCase()
    .normalize('NFD')
    .replace(/[\u0300-\u036F]/g, '')
    .replace(/[ßæœøłđ’‘ʼ´`]/g, letter => asTyped.get(letter)!);

/** Whether a search for `typed` finds this text. */
export const finds = (typed: string, text: string) => searchable(text).includes(searchable(typed));
