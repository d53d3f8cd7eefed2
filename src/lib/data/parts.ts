import { castId, generateUuid, type Relation, type Row } from '../entity';
import type { AnyList } from './list';
import type { AnyRecord } from './record';

export type Relative = AnyRecord | AnyList;

/** What is saved with a record: what belongs to it, and what is new and would have no id otherwise. */
export function partsOf(record: AnyRecord) {
  return record.entity.relations.flatMap(relation => {
    const part = record.related(relation.key);
    return part && isPart(relation, part) && !isUnfilled(relation, part) ? [{ ...relation, part }] : [];
  });
}

/** A record, its parts, their parts and so on, each once: two new records may hold each other. */
export function familyOf(record: AnyRecord) {
  const family = new Set([record]);
  for (const member of family) for (const { part } of partsOf(member)) for (const one of recordsIn(part)) family.add(one);
  return [...family];
}

/** Gives each new record in the lists a `cid`, by which it is known until the server gives it an id. */
export function nameParts(record: AnyRecord) {
  const listed = familyOf(record).flatMap(member => partsOf(member).flatMap(({ part }) => (isList(part) ? part.models : [])));
  for (const part of listed) if (part.isNew() && !part.attributes.cid) part.set({ cid: generateUuid() }, { silent: true });
}

/** A guard for one kind of walk through related records: it skips a record that the walk is inside of already. */
export function circleGuard() {
  const entered = new Set<object>();
  return <Result>(record: object, walk: () => Result): Result | undefined => {
    if (entered.has(record)) return;
    entered.add(record);
    try {
      return walk();
    } finally {
      entered.delete(record);
    }
  };
}

/** Whether related records are saved with their holder: owned or new ones, and pictures in a list, for their default mark and link. */
export const isPart = ({ field }: Relation, relative: Relative) =>
  !!field.owned || (!!field.attached && isList(relative)) || recordsIn(relative).some(record => record.isNew());
/** An empty picture or file: a form holds it to be filled, and nothing was chosen yet. A server would make a file of it. */
const isUnfilled = ({ field }: Relation, held: Relative) => !!field.attached && !isList(held) && isContentless(held.attributes);
/** Whether a picture or file is neither stored nor chosen. */
export const isContentless = ({ id, file, data }: Row) => !castId(id) && !file && !data;
export const isList = (relative: Relative): relative is AnyList => 'models' in relative;
export const recordsIn = (relative: Relative): readonly AnyRecord[] => (isList(relative) ? relative.models : [relative]);
