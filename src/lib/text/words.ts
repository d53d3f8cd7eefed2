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

/** Made once: given a language, `localeCompare` makes another one for each two names in Firefox, and thousands took seconds to sort. */
const english = /* @__PURE__ */ new Intl.Collator('en', { numeric: true });

/** For sorting: "Block 2" comes before "Block 10". It is one order for everybody: by its own language a Danish browser has "Aarav" after "Zoe". */
export const inAlphabet = (one: string, other: string) => english.compare(one, other);

/** A text of at most so many letters, cut at its end. */
export const shortened = (text: string, length: number) => (text.length > length ? `${text.slice(0, length - 1).trimEnd()}…` : text);

export const padLeft = (value: string | number, width: number) => String(value).padStart(width, '0');

/** A whole number from `min` to `max`, both included. Not for secrets. */
export const random = (min: number, max: number) => min + Math.floor(Math.random() * (max - min + 1));
