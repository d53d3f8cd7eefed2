/*
 * Copies tiles together with their parts and all that is placed inside them. Reading with the
 * duplicate action prepares a tile as a new one and lists the placements inside it; once that is
 * saved, `afterSave` copies those beneath the new placement. `copyTile` does the same on the
 * server in one go, calling itself for each level. The `beforeCopy` rules run before new parts are
 * made, and `afterCopy` runs when the inner copies exist.
 */
import { copiedRelations, kindOfTile, withNewParts, type Entity } from '../../../src/lib/entity';
import type { Row } from '../../database';
import type { Caller, Copied, EntityRules } from '../../records';
import { sql, tableOf } from '../../sql';

/** A tile that is read with "action=duplicate" can be saved as a new one, which shares nothing with it. */
export const copyRules = (entity: Entity): EntityRules | undefined =>
  entity.tile && {
    answer(rows, caller) {
      if (caller.parameters.get('action') !== 'duplicate') return;
      for (const row of rows) {
        for (const complete of caller.server.rulesOf(entity).all('beforeCopy')) complete(row, caller);
        if (row._page_tile_id) row._page_tile_id.instance_id = null; // The copy of a question is another question.
        Object.assign(row, withNewParts(entity, row), { children: childrenOf(caller, row.page_tile_id) });
      }
    },

    afterSave({ id, values, before, sent }, caller) {
      // A record that existed before is merely being changed, and without a list of children there
      // is nothing to copy.
      if (before || !Array.isArray(sent.children)) return;
      const inside = sent.children.flatMap(child => copyTile(caller, child, { parent_id: values.page_tile_id }));
      for (const finish of caller.server.rulesOf(entity).all('afterCopy')) finish(id, inside, caller);
    },
  };

/** Copies a placed tile with all that is in it. `place` is laid over its placement. */
export function copyTile(caller: Caller, pageTile: unknown, place: Row): Copied[] {
  const { _tile_type_id: type, ...placement } = caller.records('Core.PageTile').get(pageTile, 'tile_type_id');
  const entity = kindOfTile(type);
  if (!entity) return [];
  const records = caller.records(entity.name);
  const lists = entity.relations.filter(({ field }) => field.kind === 'many' && !field.computed);
  const expand = [...new Set([...copiedRelations(entity), ...lists])].map(({ key }) => key);
  const source = records.first({ page_tile_id: placement.id, expand }) ?? {};
  for (const complete of caller.server.rulesOf(entity).all('beforeCopy')) complete(source, caller);
  // `place` comes last, so its parent or area wins over the source's.
  const _page_tile_id = { ...placement, id: null, instance_id: null, ...place };
  const copy = records.save({ ...withNewParts(entity, source), page_tile_id: null, _page_tile_id });
  // The rest of `place` is handed down, so another content area holds at every depth; only the
  // parent is each time the copy just made.
  const inside = childrenOf(caller, placement.id).flatMap(child => copyTile(caller, child, { ...place, parent_id: copy.page_tile_id }));
  return [{ entity, source: { ...source, _page_tile_id: placement }, copy }, ...inside];
}

const childrenOf = ({ database }: Caller, placement: number | null) =>
  database.column(sql`SELECT id FROM ${tableOf('Core.PageTile')} WHERE parent_id = ${placement} ORDER BY "order"`);
