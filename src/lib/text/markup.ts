// Templates escape what they draw by themselves. These functions are for text that is stored or sent as markup.

const references: { [character: string]: string } = {
  '&': '&amp;',
  '<': '&lt;',
  '>': '&gt;',
  '"': '&quot;',
  "'": '&#x27;',
  '`': '&#x60;',
};

export const escape = (text: unknown) => String(text ?? '').replace(/[&<>"'`]/g, character => references[character]!);

/** How other programs write the apostrophe. */
const apostrophe = /^&(#0*39|apos);$/;

const characterOf = (reference: string) =>
  apostrophe.test(reference) ? "'" : Object.keys(references).find(character => references[character] === reference);

export const unescape = (text: unknown) => String(text ?? '').replace(/&#?\w+;/g, reference => characterOf(reference) ?? reference);

export const nl2br = (text: string) => text.replace(/\r\n|\r|\n/g, '<br>');

export const isAlphaNumeric = (code: number) => /[a-z0-9]/i.test(String.fromCharCode(code));

/** Every character up to 255 that is no letter or digit, written by its code. */
export const hexEscapeString = (text: unknown, format = '&#x{{hex}};') =>
  String(text ?? '').replace(/[^\u0100-\uFFFF]/g, character => {
    const code = character.charCodeAt(0);
    return isAlphaNumeric(code) ? character : format.replace('{{hex}}', code.toString(16).padStart(2, '0'));
  });

export const encodeForHTML = escape;
export const encodeForHTMLAttribute = (value: unknown) => hexEscapeString(value);
