import type { Relation } from '../entity';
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

export const isPart = ({ field }: Relation, relative: Relative) => !!field.owned || recordsIn(relative).some(record => record.isNew());
export const isList = (relative: Relative): relative is AnyList => 'models' in relative;
export const recordsIn = (relative: Relative) => isList(relative) ? relative.models : [relative];
