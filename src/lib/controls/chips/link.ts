import { AnyList, AnyRecord, blank } from '../../data';
import { compareIds, relationOf, type Id } from '../../entity';
import type { Chips } from './chips-view';

/** The record behind a linked id: the one that the edited record holds, else the source's. */
export function linkedRecord(field: Chips, id: Id) {
  const held = heldBy(field);
  const found = held instanceof AnyList ? held.get(id) : held instanceof AnyRecord && compareIds(held.id, id) ? held : undefined;
  const record = found ?? field.known.get(String(id)) ?? field.options.collection?.get(id);
  if (record) field.known.set(String(id), record);
  return record;
}

/** The ids under "name" and their records under "_name". */
export function linkOf(ids: readonly Id[], field: Chips) {
  const { name, options: { singleItem, collection } } = field;
  const records = ids.flatMap(id => linkedRecord(field, id) ?? []);
  if (singleItem) return { [name]: ids[0] ?? null, [`_${name}`]: records[0] ?? null };
  // The ids follow the records that are held: a list that lacks one would drop its link.
  if (records.length < ids.length || !collection) return { [name]: ids };
  return { [name]: ids, [`_${name}`]: isRelation(field) ? records : blank.list(collection.entity).reset(records) };
}

const isRelation = ({ record, name }: Chips) => !!record && !!relationOf(record.entity, name);
const heldBy = (field: Chips) => isRelation(field) ? field.record!.related(field.name) : field.record?.get(`_${field.name}`);
