import type { TileAdminExtension } from '../../../../lib/admin/tiles';
import { linksUnder, type Link, type Supermenu } from '../../../menus/link-tree';

export default {
  /** A link's parent is chosen among the stored links of the same table. */
  details(form, fields) {
    const parent_id = { options: linksUnder(form.draft), optionsFilter: (link: Link) => link.id };
    return form.fields({ ...fields, supermenu_links: { ...fields.supermenu_links, cellSettings: { parent_id } } });
  },
} satisfies TileAdminExtension<Supermenu>;
