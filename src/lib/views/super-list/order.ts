export type Direction = 1 | -1;

let collator: Intl.Collator | undefined;

/** Numbers by size, then texts as a person would. Each value is worked out once, and equal ones keep their place. */
export function sortedBy<Item>(items: readonly Item[], valueOf: (item: Item) => unknown, direction: Direction = 1) {
  const keys = items.map(item => keyOf(valueOf(item)));
  const ranks = ranksOf(keys);
  // Rank and position in one number: the engine sorts plain numbers without calling back.
  const places = Float64Array.from(keys, (key, position) => (direction * ranks.get(key)! + ranks.size) * items.length + position).sort();
  return Array.from(places, place => items[place % items.length]!);
}

/** Comparing texts is what costs, and most lists repeat themselves: each different value is compared only once. */
function ranksOf(keys: readonly (string | number)[]) {
  const different = [...new Set(keys)];
  const numbers = different.filter(key => typeof key === 'number').sort((a, b) => a - b);
  const texts = different.filter(key => typeof key === 'string').sort((collator ??= new Intl.Collator()).compare);
  return new Map([...numbers, ...texts].map((key, rank) => [key, rank]));
}

function keyOf(value: unknown) {
  if (typeof value === 'number') return value || 0;
  const text = String(value || '').trim();
  return /^(-?\d*\.?\d+)?$/.test(text) ? Number(text) : text;
}
