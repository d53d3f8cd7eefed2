import { publishedPages } from '../../pages';
import type { Caller, PublicScope } from '../../records';
import { sql, tableOf, type Sql } from '../../sql';

/** Whoever may see a page may read its content area, its placements and their tiles. */
export const published: PublicScope = (entity, caller) =>
  entity.name === 'Core.Page' ? publishedPages(caller) : contentOf(publishedAreas)(entity, caller);

/** The scope of some content areas, their placements and their tiles. `areasOf` selects the areas' ids; nothing where there are none. */
export const contentOf =
  (areasOf: (caller: Caller) => Sql | undefined): PublicScope =>
  ({ name, tile }, caller) => {
    const areas = (tile || name === 'Core.PageTile' || name === 'Core.ContentArea') && areasOf(caller);
    if (!areas) return;
    if (name === 'Core.ContentArea') return sql`id IN (${areas})`;
    const isInArea = sql`content_area_id IN (${areas})`;
    return tile ? sql`page_tile_id IS NULL OR page_tile_id IN (SELECT id FROM ${tableOf('Core.PageTile')} WHERE ${isInArea})` : isInArea;
  };

const publishedAreas = (caller: Caller) => sql`
  SELECT content_area_id FROM ${tableOf('Core.Page')} WHERE ${publishedPages(caller)}
  UNION SELECT content_area_id FROM ${tableOf('Core.Layout')}
  UNION SELECT content_area_id FROM ${tableOf('Core.Plugin')}`;
