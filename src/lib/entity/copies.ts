import { entityOf, type Entity } from './catalogue';
import type { Row } from './fields';

/** The relations whose records a copy must not share with its source. A tile's placement is seen to by whoever places the copy. */
export const copiedRelations = ({ relations }: Entity) =>
  relations.filter(({ key, field }) => (field.owned || field.copied) && !field.attached && key !== 'page_tile_id');

/** The row with new records in place of its parts: under their old ids they would be taken from the source, or shared with it. */
export function withNewParts(entity: Entity, row: Row): Row {
  const copy = { ...row };
  for (const { key, held, field } of copiedRelations(entity)) {
    if (!row[held]) {
      if (row[key]) copy[key] = field.kind === 'one' ? null : []; // Without the parts themselves only their source can keep them.
      continue;
    }
    const target = entityOf(field.to);
    const waysBack = target.relations.filter(back => back.field.kind === 'one' && back.field.to === entity.name && !back.field.owned);
    const loose = Object.fromEntries(waysBack.flatMap(back => [back.key, back.held]).map(name => [name, null]));
    if (target.fields.page_tile_id) loose.page_tile_id = null; // A part may name the placement of its tile, too.
    const renewed = (part: Row) => ({ ...withNewParts(target, part), ...loose, id: null });
    Object.assign(copy, field.kind === 'one' ? { [key]: null, [held]: renewed(row[held]) } : { [key]: [], [held]: row[held].map(renewed) });
  }
  return copy;
}
