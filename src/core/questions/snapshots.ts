import { blank, type AnyRecord } from '../../lib/data';
import type { Entity, Row } from '../../lib/entity';

/** A record as it is now, without its secrets. Related records lose their tokens too, such as that of a member's phone. */
export function snapshotOf({ entity, attributes }: AnyRecord): Row {
  const open = Object.entries(attributes).filter(([key]) => !entity.fields[key]?.secret);
  return JSON.parse(JSON.stringify(Object.fromEntries(open), (key, value) => (key === 'token' ? undefined : value)));
}

export const recordFrom = (entity: Entity, row: Row) => blank.record(entity).set(structuredClone(row), { fromServer: true });
