import { compareIds, counterpartOf, withNewParts, type Id, type Relation, type Row } from '../entity';
import type { AnyList } from './list';
import { recordsIn, type Relative } from './parts';
import type { AnyRecord } from './record';
import { refuseUnseen } from './unseen';

/** A stored record as it goes to the server: the present one from there, with only what was changed here laid over it. */
export function laidOver(record: AnyRecord, latest: AnyRecord): Row {
  refuseUnseen(record, latest);
  const { id: _id, ...changes } = record.changes();
  const body: Row = { ...latest.toJSON(), ...changes };
  for (const relation of record.entity.relations.filter(({ key, held }) => key in changes || held in changes)) {
    const { key, held, field } = relation;
    if (!changes[held]) delete body[held]; // Sent along, the former record would be tied again.
    if (field.kind === 'many') Object.assign(body, listOver(record, latest, relation, changes));
    else if (changes[held]) body[held] = partOver(record.related(key) as AnyRecord, latest.related(key) as AnyRecord | null);
  }
  return body;
}

/** What the present record has to be read with: the parts that always travel, and the lists that were changed here. */
export function expandsFor(record: AnyRecord): string[] {
  const changed = new Set(record.changedKeys());
  return record.entity.relations.flatMap(({ key, held, field }) => {
    const isChangedList = field.kind === 'many' && (changed.has(key) || changed.has(held));
    const alwaysTravels = field.alwaysSent || field.onePer || (field.owned && field.kind === 'one');
    if (!isChangedList && !alwaysTravels) return [];
    const changedParts = changed.has(held) ? partsIn(record.related(key)).filter(part => !part.isNew() && part.isChanged()) : [];
    return [key, ...new Set(changedParts.flatMap(expandsFor).map(name => `${key}.${name}`))];
  });
}

/** A part that has taken the place of another has nothing to be laid over. */
const partOver = (part: AnyRecord, present: AnyRecord | null) =>
  compareIds(part.id, present?.id) ? laidOver(part, present!) : part.toJSON();

function listOver(record: AnyRecord, latest: AnyRecord, relation: Relation, changes: Row): Row {
  const { key, held } = relation;
  const [own, present] = [record.related(key), latest.related(key)];
  if (!changes[held]) return { [key]: idsOver(record, key, latest.get(key) as Id[] | undefined) };
  const parts = present ? partsOver(record, relation, partsIn(own), partsIn(present)) : (own as AnyList).toJSON();
  return { [key]: parts.flatMap(({ id }) => id || []), [held]: parts };
}

/** In the order of this list. Where nobody knows what was in it before, it stands for all. */
function idsOver(record: AnyRecord, key: string, present?: readonly Id[]) {
  const [own, before] = [record.get(key) as readonly Id[], record.idsBefore(key)];
  if (!before || !present) return own;
  const [known, theirs] = [new Set(before), new Set(present)];
  const seen = new Set([...before, ...own, ...record.movesIn(key).left.map(({ id }) => id)]);
  return [...own.filter(id => theirs.has(id) || !known.has(id)), ...present.filter(id => !seen.has(id))];
}

/** What others have added stays, and each part gets only its own changes. One that was deleted elsewhere is made anew if it was changed here. */
function partsOver(record: AnyRecord, { key, field }: Relation, own: readonly AnyRecord[], present: readonly AnyRecord[]) {
  const { hasJoined, left } = record.movesIn(key);
  const others = new Map(present.map((part, place) => [part.attributes, { part, place }]));
  const takeCounterpart = ({ attributes }: AnyRecord) => {
    const found = counterpartOf(attributes, [...others.keys()], field.onePer);
    const counterpart = found && others.get(found);
    if (found) others.delete(found);
    return counterpart;
  };
  left.forEach(takeCounterpart);
  const rows = own.flatMap(part => {
    const counterpart = takeCounterpart(part);
    if (counterpart) return { place: counterpart.place, row: laidOver(part, counterpart.part) };
    const { id, ...values } = part.toJSON();
    if (!id || hasJoined(part)) return { place: Infinity, row: { id, ...values } };
    // Its own parts were deleted with it: their ids would be refused.
    return part.isChanged() || field.indivisible ? { place: Infinity, row: withNewParts(part.entity, values) } : [];
  });
  if (!field.indivisible) for (const { part, place } of others.values()) rows.push({ place, row: part.toJSON() });
  // Who has only changed a part has not put the list in order.
  const isArranged = !!record.idsBefore(key)?.length;
  return (isArranged ? rows : rows.sort((one, other) => one.place - other.place)).map(({ row }) => row);
}

const partsIn = (held: Relative | null) => (held ? recordsIn(held) : []);
