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

// No "<" within a tag: of a thousand that never end, each would be read to the end of the text.
const endOfLine = /<br\b[^<>]*>\s*(?:<\/(?:p|li|h\d)>)?|<\/(?:p|li|h\d)>/gi;

/** What people read in a text that was written with formatting. Needs no browser: the server has none. */
export const textOfMarkup = (markup: unknown) =>
  unescape(
    String(markup ?? '')
      .replace(endOfLine, '\n')
      .replace(/<\/?[a-z][^<>]*>/gi, '')
      .replaceAll('&nbsp;', ' '),
  ).trim();
