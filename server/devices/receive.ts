import { entityOf, isUuid, timestampOf, withEdits, type Entity } from '../../src/lib/entity';
import type { Row } from '../database';
import { isRecord } from '../http/requests';
import { Problem } from '../problem';
import { idOf, idsTiedTo, keepReceipt, missing, read, readBack, receiptOf, save, storedValue, tiesOf, type Caller } from '../records';
import { wasDeleted } from './deletions';

/**
 * Devices send again what they had no answer to, and an old request may arrive late: each change counts once.
 * `cid` is the device's name for the record; `changes` has, for each changed field, the number of its last change there.
 * Returns the record's id, if it has one.
 */
export function receive(caller: Caller, entity: Entity, { cid, changes, ...record }: Row, named = '0') {
  const numbers = isRecord(changes) ? Object.values(changes) : [];
  if (!isUuid(cid) || !numbers.length || !numbers.every(Number.isSafeInteger)) throw new Problem(400, 'The changes could not be read.');

  return caller.database.transaction(() => {
    const receipt = receiptOf(caller, entity, cid);
    const fresh = Object.keys(changes).filter(field => changes[field] > receipt.change);
    const known = named === '0' ? receipt.record : idOf(named, entity);
    const id = fresh.length ? apply(caller, entity, known, record, fresh) : known;
    keepReceipt(caller, entity, cid, {
      change: Math.max(receipt.change, ...numbers),
      record: id,
      wasMade: receipt.wasMade || id !== known,
    });
    return id;
  });
}

/** The record as it is now, also when nothing was new: the device may have missed what others did since. */
export function received(caller: Caller, entity: Entity, id: number | undefined): Row {
  if (!id) return {};
  const expand = caller.parameters.get('expand');
  return readBack(id, () => read(caller, entity, [id], { expand })[0] ?? { id, destroyed: timestampOf() });
}

/** Only the fresh fields are taken: the rest of the record is as old as its request. Whoever changes a deleted record brings it back. */
function apply(caller: Caller, entity: Entity, id: number | undefined, record: Row, fresh: readonly string[]) {
  const isThere = !!id && !!storedValue(caller.database, entity, id, 'id');
  if (fresh.includes('destroyed')) {
    if (isThere) caller.records(entity.name).remove([id]);
    return id;
  }
  if (id && !isThere && !wasDeleted(caller, entity, id)) throw missing(entity);
  const values = isThere ? freshValues(caller, entity, id, record, fresh) : record;
  const sent = withKnownParts(caller, entity, withoutDeleted(caller, entity, values), id);
  const saved = isThere ? save(caller, entity, sent, id) : save(caller, entity, sent, undefined, { fixed: id ? { id } : {} });
  keepPartNames(caller, entity, sent, saved);
  return saved;
}

/** Of a list that is merged part by part only the parts that are named as fresh, like "_submission_datas.7", are taken or removed. */
function freshValues(caller: Caller, entity: Entity, id: number, record: Row, fresh: readonly string[]) {
  const values = Object.fromEntries(fresh.filter(field => Object.hasOwn(record, field)).map(field => [field, record[field]]));
  for (const { key, held, field } of listsOfParts(entity, values).filter(list => list.field.onePer)) {
    const [target, onePer] = [entityOf(field.to), field.onePer!];
    const stored = tiesOf(caller, entity, key, [id]).map(([, part]) => ({
      id: part,
      [onePer]: storedValue(caller.database, target, part!, onePer),
    }));
    const names = fresh.filter(name => name.startsWith(`${held}.`)).map(name => name.slice(held.length + 1));
    const sent = new Map<string, Row>(values[held].flatMap((part: Row) => [part.id, part.cid].map(known => [String(known), part])));
    const edits = names.map(name => ({
      ...(sent.get(name) ?? { destroyed: 1 }),
      id: isUuid(name) ? receiptOf(caller, target, name).record : name,
    }));
    values[held] = withEdits(stored, edits, onePer);
  }
  return values;
}

/** Takes out references to deleted records: they would have been cleared, had they come before the deletion. */
function withoutDeleted(caller: Caller, entity: Entity, values: Row) {
  const kept = { ...values };
  for (const { key, field } of entity.relations) {
    const isGone = (id: unknown) => wasDeleted(caller, entityOf(field.to), id);
    if (Array.isArray(kept[key])) kept[key] = kept[key].filter((id: unknown) => !isGone(id));
    else if (kept[key] && isGone(kept[key])) kept[key] = null;
  }
  return kept;
}

/** A part that has come before is found by its `cid`. One that is no longer the record's is made anew. */
function withKnownParts(caller: Caller, entity: Entity, values: Row, id?: number) {
  const sent = { ...values };
  for (const { key, held, field } of listsOfParts(entity, values)) {
    const tied = new Set(id ? idsTiedTo(caller, entity, key, id) : []);
    sent[held] = values[held].map((part: Row) => {
      const known = Number(part.id) || (isUuid(part.cid) && receiptOf(caller, entityOf(field.to), part.cid).record);
      return { ...part, id: known && tied.has(known) ? known : null };
    });
  }
  return sent;
}

function keepPartNames(caller: Caller, entity: Entity, sent: Row, id: number) {
  for (const { key, held, field } of listsOfParts(entity, sent)) {
    tiesOf(caller, entity, key, [id]).forEach(([, record], position) => {
      const cid = sent[held][position]?.cid;
      if (isUuid(cid)) keepReceipt(caller, entityOf(field.to), cid, { change: 0, record });
    });
  }
}

const listsOfParts = ({ relations }: Entity, values: Row) =>
  relations.filter(({ held, field }) => field.owned && Array.isArray(values[held]) && values[held].every(isRecord));
