import { entityOf, type EntityName } from '../../../src/lib/entity';
import type { Row } from '../../database';
import type { TestServer } from '../../testing';
import { administrator, Years } from '../../testing/years';

export const resident = 'resident@example.com';
export const staff = 'staff@example.com';
export const corporate = 'corporate@example.com';

/** At most 240 days in all: a resident's lease ends in autumn. */
export const halfYear = { seed: 'world', rounds: 12, days: 10 } as const;

/** Of what stands there at the start, a ledger knows nothing. */
export function removeAll({ server }: TestServer, kind: EntityName) {
  const records = server.records(kind);
  records.remove(records.list().map(({ id }) => id));
}

/** The ledgers of the site extend it. The administrator changes any record, and some of these changes are refused. */
export class Site extends Years {
  all(kind: EntityName, sort = 'id'): Row[] {
    return this.server.records(kind).list({ sort });
  }
  /** What is new is changed more often than the rest. */
  any(kind: EntityName): Row {
    const ids = this.server.database.column(`SELECT id FROM ${entityOf(kind).table} ORDER BY id`);
    return this.server.records(kind).get(this.pick(this.below(2) ? ids : ids.slice(-6)));
  }
  place() {
    return { row: this.below(2), column: this.below(2), order: this.below(3) + 1 };
  }

  make(kind: EntityName, values: Row) {
    return this.send(administrator, 'POST', entityOf(kind).urls.admin, values);
  }
  change(kind: EntityName, valuesOf: (one: Row) => Row, one = this.any(kind)) {
    return this.send(administrator, 'PUT', `${entityOf(kind).urls.admin}/${one.id}`, valuesOf(one));
  }
  /** Returns whether it was deleted. */
  async remove(kind: EntityName, { id }: Row = this.any(kind)) {
    const { status } = await this.send(administrator, 'DELETE', `${entityOf(kind).urls.admin}/${id}`);
    return status === 200;
  }
  drag({ id, content_area_id }: Row, parent_id?: number) {
    return this.send(administrator, 'PUT', `/admin/pages/tiles/${content_area_id}`, { tiles: [{ id, parent_id, ...this.place() }] });
  }
}
