import data from 'emoji-datasource/emoji.json?raw';

interface Emoji {
  short_name: string;
  /** Its code points in hexadecimal, joined by "-". */
  unified: string;
}

const emoji = new RegExp('\\p{RGI_Emoji}', 'gv');
/** Marks of colour and skin, which change nothing about the name. */
const variants = /\u{FE0F}|[\u{1F3FB}-\u{1F3FF}]/gu;

const names = new Map(
  (JSON.parse(data) as Emoji[]).map(({ short_name, unified }) => {
    const characters = String.fromCodePoint(...unified.split('-').map(code => parseInt(code, 16)));
    return [characters.replace(variants, ''), `:${short_name}:`];
  }),
);

/** The text with its emoji in words, such as ":tada:", for fonts that have no pictures. */
export const withEmojiNames = (text: string) => text.replace(emoji, found => names.get(found.replace(variants, '')) ?? found);
