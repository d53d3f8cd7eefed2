type Bag = { [key: string]: unknown };
const isBag = (value: unknown): value is Bag => typeof value === 'object' && value !== null;

/** What lies at "a.b.c" below the root; nothing when a link is missing. */
export const getPropertyByPath = (root: unknown, path: string) =>
  path.split('.').reduce((found, key) => (found as Bag | null | undefined)?.[key], root);

/** `{ a: { b: 1 } }` is `{ 'a.b': 1 }`. */
export function flattenObject(object: object, prefix = ''): Bag {
  return Object.fromEntries(
    Object.entries(object).flatMap(([key, value]) =>
      isBag(value) ? Object.entries(flattenObject(value, `${prefix}${key}.`)) : [[prefix + key, value]],
    ),
  );
}

interface Node {
  get(key: string): unknown;
  set(values: Bag): unknown;
}

/** Gives each record its children and answers the roots: those without a parent, then those whose parent is not in the list. */
export function flatListToHierarchy<N extends Node>(list: readonly N[], id = 'id', parent = 'parent_id', children = '_childs') {
  const childrenById = new Map(list.map(node => [String(node.get(id)), [] as N[]]));
  const roots = list.filter(node => !node.get(parent));
  for (const node of list.filter(node => node.get(parent))) (childrenById.get(String(node.get(parent))) ?? roots).push(node);
  for (const node of list) node.set({ [children]: childrenById.get(String(node.get(id))) });
  return roots;
}

type Visit = (value: unknown, key: string, ...userData: unknown[]) => void;

/** Visits every value that is no list, also inside lists. Answers whether the walk came to its end. */
export function arrayWalkRecursive(object: unknown, visit?: Visit, ...userData: [unknown?]): boolean {
  if (!isBag(object) || !visit) return false;
  try {
    return Object.entries(object).every(([key, value]) => {
      if (Array.isArray(value)) return arrayWalkRecursive(value, visit, ...userData);
      visit(value, key, ...userData);
      return true;
    });
  } catch {
    return false;
  }
}
