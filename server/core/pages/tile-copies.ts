import { entityOf, findEntity, type Entity } from '../../../src/lib/entity';
import type { Row } from '../../database';
import type { Caller, EntityRules } from '../../records';
import { sql, tableOf } from '../../sql';

/** A tile that is read with "action=duplicate" can be saved as a new one, which shares nothing with it. */
export const copyRules = (entity: Entity): EntityRules | undefined =>
  entity.tile && {
    answer(rows, caller) {
      if (caller.parameters.get('action') !== 'duplicate') return;
      for (const row of rows) Object.assign(row, withNewParts(entity, row), { children: childrenOf(caller, row.page_tile_id) });
    },

    afterSave({ values, before, sent }, caller) {
      if (before || !Array.isArray(sent.children)) return;
      for (const child of sent.children) copyInto(caller, child, values.page_tile_id);
    },
  };

/** Under their old ids, the rows that belong to the tile would be taken from it or shared with it. */
function withNewParts(entity: Entity, row: Row): Row {
  const copy = { ...row };
  for (const { key, held, field } of ownParts(entity)) {
    if (!row[held]) continue;
    const renewed = (part: Row) => ({ ...withNewParts(entityOf(field.to), part), id: null });
    Object.assign(copy, field.kind === 'one' ? { [key]: null, [held]: renewed(row[held]) } : { [key]: [], [held]: row[held].map(renewed) });
  }
  return copy;
}

function copyInto(caller: Caller, child: unknown, parent_id: number) {
  const { _tile_type_id: type, ...placement } = caller.records('Core.PageTile').get(child, 'tile_type_id');
  const entity = findEntity(`${type?.plugin}.${type?.extends}`);
  if (!entity) return;
  const records = caller.records(entity.name);
  const source = records.first({ page_tile_id: placement.id, expand: ownParts(entity).map(({ key }) => key) }) ?? {};
  const _page_tile_id = { ...placement, id: null, parent_id };
  records.save({ ...withNewParts(entity, source), page_tile_id: null, _page_tile_id, children: childrenOf(caller, placement.id) });
}

const ownParts = ({ relations }: Entity) => relations.filter(({ key, field }) => field.owned && !field.attached && key !== 'page_tile_id');

const childrenOf = ({ database }: Caller, placement: number | null) =>
  database.column(sql`SELECT id FROM ${tableOf('Core.PageTile')} WHERE parent_id = ${placement} ORDER BY "order"`);
