import { deviceStorage } from '../../platform/storages';
import { emojiRegex, finds } from '../text';

export interface Emoji {
  category: string;
  sort_order: number;
  short_name: string;
  /** Its code points in hexadecimal, joined by "-". */
  unified: string;
  name: string | null;
}

/** Blanks may stand inside the colons, but not so as to take the colon of a code that follows: "Note: soon :tada:". */
const code = /:[\w+-]+:|:[ \t]*[\w+-]+[ \t]*:(?![\w+-]+:)/g;
const recentKey = 'VESKA.Core.Chat.recentEmojis';
const mostRecent = 20;

/** By category, in the order of the picker. Empty until `loadEmoji` has ended. */
export const emojiCategories = new Map<string, Emoji[]>();
const byName = new Map<string, Emoji>();
const byCharacters = new Map<string, Emoji>();

export const charactersOf = ({ unified }: Emoji) => String.fromCodePoint(...unified.split('-').map(code => parseInt(code, 16)));
const withoutSelectors = (characters: string) => characters.replaceAll('\uFE0F', '');

export async function loadEmoji() {
  const { default: data } = await import('emoji-datasource/emoji.json?raw');
  if (byName.size) return;
  for (const emoji of (JSON.parse(data) as Emoji[]).sort((one, other) => one.sort_order - other.sort_order)) {
    if (!emojiCategories.has(emoji.category)) emojiCategories.set(emoji.category, []);
    emojiCategories.get(emoji.category)!.push(emoji);
    byName.set(emoji.short_name, emoji);
    byCharacters.set(withoutSelectors(charactersOf(emoji)), emoji);
  }
}

/** Writes emoji as ":codes:". One that has no name of its own, as with a skin tone, stays a character. */
export const withEmojiCodes = (text: string) =>
  text.replace(emojiRegex, (characters, position: number) => {
    const emoji = byCharacters.get(withoutSelectors(characters));
    const wouldCloseCode = /:[\w+-]+$/.test(text.slice(0, position)); // "10:30:tada:" is read as ":30:".
    return emoji && !wouldCloseCode ? `:${emoji.short_name}:` : characters;
  });

/** The text in pieces: the emoji that its codes name, and what stands between them. */
export function splitAtEmoji(text: string) {
  const pieces: (string | Emoji)[] = [];
  let done = 0;
  for (const { 0: written, index } of text.matchAll(code)) {
    const emoji = byName.get(written.slice(1, -1).trim().toLowerCase());
    if (!emoji) continue;
    pieces.push(text.slice(done, index), emoji);
    done = index + written.length;
  }
  return [...pieces, text.slice(done)];
}

export const searchEmoji = (query: string) =>
  [...byName.values()].filter(({ name, short_name }) => finds(query, `${name ?? ''}${short_name}`));

/** The most recently used first. */
export const recentEmoji = () => storedRecent().flatMap(entry => byName.get(entry.split(':')[1] ?? '') ?? []);

export function addToRecentEmojis({ category, short_name }: Emoji) {
  deviceStorage.setItem(recentKey, JSON.stringify([...new Set([`${category}:${short_name}`, ...storedRecent()])].slice(0, mostRecent)));
}

function storedRecent(): string[] {
  try {
    return JSON.parse(deviceStorage.getItem(recentKey) ?? '[]').map(String);
  } catch {
    return []; // The next choice writes the list anew.
  }
}
