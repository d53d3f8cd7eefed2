import { publishedPages } from '../../pages';
import type { Caller, PublicScope } from '../../records';
import { sql, tableOf } from '../../sql';

/** Whoever may see a page may read its content area, its placements and their tiles. */
export const published: PublicScope = (entity, caller) => {
  if (entity.name === 'Core.Page') return publishedPages(caller);
  if (entity.name === 'Core.PageTile') return inPublishedArea(caller);
  if (entity.name === 'Core.ContentArea') return sql`id IN ${publishedAreas(caller)}`;
  if (entity.tile) return sql`page_tile_id IS NULL OR page_tile_id IN ${publishedPlaces(caller)}`;
};

const inPublishedArea = (caller: Caller) => sql`content_area_id IN ${publishedAreas(caller)}`;

const publishedAreas = (caller: Caller) => sql`(
  SELECT content_area_id FROM ${tableOf('Core.Page')} WHERE ${publishedPages(caller)}
  UNION SELECT content_area_id FROM ${tableOf('Core.Layout')}
  UNION SELECT content_area_id FROM ${tableOf('Core.Plugin')})`;

const publishedPlaces = (caller: Caller) => sql`(SELECT id FROM ${tableOf('Core.PageTile')} WHERE ${inPublishedArea(caller)})`;
