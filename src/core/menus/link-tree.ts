import type { EntityList, RecordOf } from '../../lib/data';

export type Supermenu = RecordOf<'Core.SupermenuTile'>;
export type Link = RecordOf<'Core.SupermenuLink'>;
export type Links = EntityList<'Core.SupermenuLink'>;

/** The query for a menu with its links at every depth. */
export const wholeTree = { expand: ['page_tile_id'], params: { expand: 'supermenu_links_recursive' } } as const;

/** The top-level links of a menu, or the children of a link. One that came without any gets an empty list. */
export function linksUnder(holder: Supermenu | Link): Links {
  const record = holder as Link;
  const key = ('supermenu_links' in holder.entity.fields ? 'supermenu_links' : 'childs') as 'childs'; // Both lead to links.
  if (!record.related(key)) record.set({ [`_${key}`]: [] }, { silent: true, fromServer: true });
  return record.related(key)!;
}

export const linksWithin = (holder: Supermenu | Link): Link[] => linksUnder(holder).models.flatMap(link => [link, ...linksWithin(link)]);

/** Siblings stand in ascending order; one that was never ordered has none or 0, and comes last. */
export const inOrder = (links: Links) => links.models.toSorted((a, b) => placeOf(a) - placeOf(b));

const placeOf = (link: Link) => link.get('order') || Number.MAX_SAFE_INTEGER;
