import type { TileAdminExtension } from '../../../../lib/admin/tiles';
import { linksUnder, type Link, type Supermenu } from '../../../menus/link-tree';

export default {
  /** At every depth: a copy has no links but those that were fetched. */
  expand: ['page_tile_id', 'supermenu_links', 'supermenu_links.icon', 'supermenu_links_recursive'],

  /** A link's parent is chosen among the stored links of the same table. */
  details(form, fields) {
    const parent_id = { options: linksUnder(form.draft), optionsFilter: (link: Link) => link.id };
    return form.fields({ ...fields, supermenu_links: { ...fields.supermenu_links, cellSettings: { parent_id } } });
  },
} satisfies TileAdminExtension<Supermenu>;
