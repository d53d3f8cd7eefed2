/** Letters that are no plain letter with an accent on it, and Arabic endings that people type for one another. */
const asTyped = new Map(Object.entries({ ß: 'ss', æ: 'ae', œ: 'oe', ø: 'o', ł: 'l', đ: 'd', ı: 'i', ة: 'ه', ى: 'ي' }));

/** A text as every search compares it, here and on the server: case, accents and apostrophes do not matter. */
export const searchable = (text: string) =>
  text
    .toLowerCase()
    .replace(/(\p{M}{30})\p{M}+/gu, '$1') // Putting accents in order takes as long as the square of their number.
    .normalize('NFD')
    .replace(/[\u0300-\u036F\u064B-\u0655]/g, '') // Accents, and the vowels and hamzas of Arabic.
    .replace(/['’‘ʼ´`]/g, '') // Keyboards have one kind alone, and many people leave it out.
    .replace(/[ßæœøłđıةى]/g, letter => asTyped.get(letter)!);

/** Whether a typed text is a whole name, however it is written. */
export const isSameText = (typed: string, text: string) => searchable(typed.trim()) === searchable(text.trim());

/** The one item that a typed name means. Nobody can say which, where several have it. */
export function itemNamed<Item>(typed: string, items: readonly Item[], nameOf: (item: Item) => string) {
  const [meant, ...others] = items.filter(item => isSameText(typed, nameOf(item)));
  return others.length ? undefined : meant;
}

/** Whether a search for `typed` finds this text. Its words may begin in any order: half of the world puts the family first. */
export function finds(typed: string, text: string) {
  const [sought, searched] = [searchable(typed), ` ${searchable(text)}`];
  return searched.includes(sought) || sought.split(' ').every(word => searched.includes(` ${word}`));
}
