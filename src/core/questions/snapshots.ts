import { AnyRecord, blank } from '../../lib/data';
import type { Entity, Row } from '../../lib/entity';

/** A record as it is now, without its secrets. Related records lose their tokens too, such as that of a member's phone. */
export function snapshotOf({ entity, attributes }: AnyRecord): Row {
  const open = Object.entries(attributes).filter(([key]) => !entity.fields[key]?.secret);
  return JSON.parse(JSON.stringify(Object.fromEntries(open), (key, value) => (key === 'token' ? undefined : value)));
}

export const recordFrom = (entity: Entity, row: Row) => blank.record(entity).set(structuredClone(row), { fromServer: true });

/** The plain rows of a record, of a list, or of what is plain already. */
export const rowsOf = (held?: Row | null): Row[] =>
  [held?.models ?? held ?? []].flat().map(one => (one instanceof AnyRecord ? snapshotOf(one) : one));
