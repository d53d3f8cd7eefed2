import type { Row } from './fields';
import { compareIds } from './ids';

/**
 * An edit is one part of a list as it was changed here, whole, or with `destroyed` what is left of a removed one.
 * The list with these edits in it: an edited part wins over the same part in the list, and all others stay as they are.
 */
export function withEdits(parts: readonly Row[], edits: readonly Row[], onePer?: string): Row[] {
  const list = [...parts];
  for (const { id, destroyed, ...values } of edits) {
    const position = positionOf({ id, ...values }, list, onePer);
    if (position >= 0 && destroyed) list.splice(position, 1);
    else if (position >= 0) list[position] = { ...list[position], ...values };
    else if (!destroyed) list.push(values); // Without its id: one that was deleted elsewhere is made anew.
  }
  return list;
}

/** The same part in another list. */
export const counterpartOf = (part: Row, list: readonly Row[], onePer?: string): Row | undefined => list[positionOf(part, list, onePer)];

/** A part is known by its id, by the `cid` that it was given here, or by the field of which a list has one part for each value. */
function positionOf(part: Row, list: readonly Row[], onePer?: string) {
  for (const key of ['id', 'cid', onePer]) {
    const position = key && part[key] ? list.findIndex(other => compareIds(other[key], part[key])) : -1;
    if (position >= 0) return position;
  }
  return -1;
}
