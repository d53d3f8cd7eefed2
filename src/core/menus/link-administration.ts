import type { AdminExtension } from '../../lib/admin';
import type { AnyRecord } from '../../lib/data';
import type { Link } from './link-tree';

export default {
  /** The links under a link are deleted with it. */
  start({ texts }) {
    for (const key of ['deleteOne', 'deleteSeveral'] as const) texts[key] = texts[key].replace('?', ' and all of its child items?');
  },

  fields: (_, kind) => ({
    page_id: { onChange: takeAddress },
    parent_id: {
      notes:
        kind === 'create' ? 'Without a parent, it stands in no menu. Links of the top level are made in the SuperMenu Builder.' : undefined,
    },
  }),
} satisfies AdminExtension<Link>;

/** A menu knows only the address of a link, not its page. */
function takeAddress(link?: AnyRecord) {
  const page = (link as Link).related('page_id');
  if (page) link!.set({ url: `/${page.text('slug')}` });
}
