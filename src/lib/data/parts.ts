import { generateUuid, type Relation, type Row } from '../entity';
import type { AnyList } from './list';
import type { AnyRecord } from './record';

export type Relative = AnyRecord | AnyList;

/** What is saved with a record: what belongs to it, and what is new and would have no id otherwise. */
export function partsOf(record: AnyRecord) {
  return record.entity.relations.flatMap(relation => {
    const part = record.related(relation.key);
    return part && isPart(relation, part) ? [{ ...relation, part }] : [];
  });
}

/** A device gives its parts no ids, so until the server does they are known by a `cid`. */
export function nameParts(record: AnyRecord) {
  const parts = partsOf(record).flatMap(({ field, part }) => (field.owned && isList(part) ? part.models : []));
  for (const part of parts) if (part.isNew() && !part.attributes.cid) part.set({ cid: generateUuid() }, { silent: true });
}

/** The `cid`s in a list of parts, or in its plain rows: no list of ids shows that one of these was removed. */
export function namesOf({ field }: Relation, held?: Row): string[] {
  if (!held || !field.owned || field.kind !== 'many') return [];
  return (held.models ?? held).flatMap((part: Row) => (part.attributes ?? part).cid ?? []);
}

export const isPart = ({ field }: Relation, relative: Relative) => !!field.owned || recordsIn(relative).some(record => record.isNew());
export const isList = (relative: Relative): relative is AnyList => 'models' in relative;
export const recordsIn = (relative: Relative) => (isList(relative) ? relative.models : [relative]);
