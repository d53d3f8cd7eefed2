import { counterpartOf, isUuid, type Row } from '../entity';
import { familyOf, isList, partsOf } from './parts';
import type { AnyRecord } from './record';
import { unlessMissing } from './refused';
import { pathOf, type LocalStore } from './resource';
import { beforeAnyChange } from './turns';

/** Records that were saved on the device and are still open somewhere. The server numbers them, and their parts, only with a sync. */
const waiting = new Set<WeakRef<AnyRecord>>();

export function awaitIds(record: AnyRecord) {
  if (lacksIds(record) && ![...waiting].some(one => one.deref() === record)) waiting.add(new WeakRef(record));
}

/** Gives the waiting records the ids that a sync has brought. Their values stay: somebody may be typing. */
export async function learnIds(device: LocalStore) {
  for (const one of waiting) {
    const record = one.deref();
    const row = record?.id && (await device.read<Row>(record.entity, pathOf(record.id), '').catch(unlessMissing));
    if (row) record.set(idsIn(row, record), { fromServer: true, sentAt: beforeAnyChange });
    if (!row || !lacksIds(record)) waiting.delete(one);
  }
}

const lacksIds = (record: AnyRecord) => familyOf(record).some(({ id }) => !id || isUuid(id));

function idsIn(row: Row, record: AnyRecord) {
  const ids: Row = { id: row.id, dirty: row.dirty };
  for (const { held, part } of partsOf(record)) if (isList(part) && row[held]) ids[held] = withIds(part.models, row[held]);
  return ids;
}

/** The stored rows that tell a list's records their ids. The other rows follow: a part that was removed here needs its id too. */
function withIds(members: readonly AnyRecord[], stored: readonly Row[]) {
  const counterparts = members.map(member => counterpartOf(member.attributes, stored));
  const own = members.map((member, position) =>
    counterparts[position]?.id ? { id: counterparts[position].id, cid: member.attributes.cid } : member,
  );
  return [...own, ...stored.filter(row => !counterparts.includes(row))];
}
