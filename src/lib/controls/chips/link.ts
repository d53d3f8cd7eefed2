import { AnyRecord } from '../../data';
import { compareIds, type Id } from '../../entity';
import { choiceOf, heldBy, listPairOf } from '../choices/choices';
import type { Chips } from './chips-view';

/** The record behind a linked id: the one that the edited record holds, else the source's. */
export function linkedRecord(field: Chips, id: Id) {
  const record =
    field.known.get(String(id)) ?? heldRecords(field).find(held => compareIds(held.id, id)) ?? field.options.collection?.get(id);
  if (record) field.known.set(String(id), record);
  return record;
}

/** The ids under "name" and their records under "_name". */
export function linkOf(ids: readonly Id[], field: Chips) {
  const records = ids.flatMap(id => linkedRecord(field, id) ?? []);
  if (field.options.singleItem) return { [field.name]: ids[0] ?? null, [`_${field.name}`]: records[0] ?? null };
  return listPairOf(
    field.record,
    field.name,
    ids,
    records.map(record => choiceOf(record, {})),
  );
}

function heldRecords({ record, name, definition }: Chips) {
  const single = definition?.kind === 'one' ? record!.related(name) : record?.attributes[`_${name}`];
  return [single, ...heldBy(record, name)].filter(item => item instanceof AnyRecord);
}
