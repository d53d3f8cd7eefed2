import { inAlphabet } from '../../text';

export type Direction = 1 | -1;
type Key = string | number;

/** Numbers by size, then texts as a person would. Each value is worked out once, and equal ones keep their place. */
export function sortedBy<Item>(items: readonly Item[], valueOf: (item: Item) => unknown, direction: Direction = 1) {
  const keyed = items.map(item => ({ item, key: keyOf(valueOf(item)) }));
  return keyed.sort((one, other) => direction * compare(one.key, other.key)).map(({ item }) => item);
}

function compare(one: Key, other: Key) {
  if (typeof one === 'number') return typeof other === 'number' ? one - other : -1;
  return typeof other === 'number' ? 1 : inAlphabet(one, other);
}

function keyOf(value: unknown): Key {
  if (typeof value === 'number') return value || 0;
  const text = String(value || '').trim();
  return /^(-?\d*\.?\d+)?$/.test(text) ? Number(text) : text;
}
