import type { Entity } from '../../../src/lib/entity';
import type { Row } from '../../database';
import { Problem } from '../../problem';
import type { Caller, EntityRules } from '../../records';
import { sql, tableOf } from '../../sql';

/**
 * The slides and questions of a published version stay as they are: people are answering them, and their answers name them.
 * The editor of a draft may still stand open after a colleague has published it.
 */
export function publishedRules({ name, tile }: Entity): EntityRules | undefined {
  if (!tile && name !== 'Core.PageTile') return;
  const areaOf = ({ page_tile_id, content_area_id }: Row) =>
    tile ? sql`(SELECT content_area_id FROM ${tableOf('Core.PageTile')} WHERE id = ${page_tile_id})` : sql`${content_area_id}`;

  function refusePublished(row: Row, { database, isRequest }: Caller) {
    if (!isRequest) return;
    const version = database.get(sql`
      SELECT name, version FROM ${tableOf('Core.Document')}
      WHERE instance_id IS NOT NULL AND published = 1 AND content_area_id = ${areaOf(row)}`);
    if (version)
      throw new Problem(409, `Version ${version.version} of "${version.name}" is published. Please make a new version for your changes.`);
  }

  return {
    beforeSave: ({ before }, caller) => before && refusePublished(before, caller),
    afterSave: ({ values }, caller) => refusePublished(values, caller), // Nothing is put there either.
    beforeDelete: refusePublished,
  };
}
