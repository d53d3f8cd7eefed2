import { entityOf, type Entity, type EntityName } from '../../../src/lib/entity';
import type { Row } from '../../database';
import { Problem } from '../../problem';
import type { Caller, EntityRules } from '../../records';
import { sql, tableOf, type Sql } from '../../sql';
import { placementsNaming } from '../pages/content';

/**
 * The slides and questions of a published version stay as they are: people are answering them, and their answers name them.
 * The editor of a draft may still stand open after a colleague has published it.
 */
export function publishedRules(entity: Entity): EntityRules | undefined {
  const placesOf = placesOfEach(entity);
  if (!placesOf) return;

  function refusePublished(row: Row, { database, isRequest }: Caller) {
    if (!isRequest) return;
    const version = database.get(sql`
      SELECT name, version FROM ${tableOf('Core.Document')}
      WHERE instance_id IS NOT NULL AND published = 1
        AND content_area_id IN (SELECT content_area_id FROM ${tableOf('Core.PageTile')} WHERE ${placesOf!(row)})`);
    if (version)
      throw new Problem(409, `Version ${version.version} of "${version.name}" is published. Please make a new version for your changes.`);
  }

  return {
    beforeSave: ({ before }, caller) => before && refusePublished(before, caller),
    afterSave: ({ id, values }, caller) => refusePublished({ ...values, id }, caller), // Nothing is put there either.
    beforeDelete: refusePublished,
  };
}

/** Kinds with an administration past the tile that they belong to: which kind the tile holds, and the field that names it. */
const heldByTiles: { [entity: string]: [held: EntityName, key: string] } = {
  'Core.QuestionOption': ['Core.QuestionOption', 'id'],
  'Core.Logic': ['Core.Logic', 'id'],
  'Core.Rule': ['Core.Logic', 'logic_id'],
  'Core.Action': ['Core.Logic', 'logic_id'],
};

/** For each record of a kind that stands in content areas: the SQL condition on the page tiles that it belongs to. */
function placesOfEach({ name, tile }: Entity): ((row: Row) => Sql) | undefined {
  if (['Core.PageTile', 'Core.Tile'].includes(name)) return ({ id }) => sql`id = ${id}`;
  if (tile) return ({ page_tile_id }) => sql`id = ${page_tile_id}`;
  if (!heldByTiles[name]) return;
  const [held, field] = heldByTiles[name];
  const placements = placementsNaming(entityOf(held))!;
  return ({ [field]: id }) => sql`id IN (${placements(id)})`;
}
