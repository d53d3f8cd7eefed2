import { html } from 'hono/html';
import { entityOf } from '../../../src/lib/entity';
import type { Row } from '../../database';
import { erase, idsTiedTo, insertPair, pairsOf, read, type Caller, type EntityRules } from '../../records';
import { lineageOf } from '../../records/trees';
import { column, joined, raw, sql, tableOf } from '../../sql';
import { touchPagesWith } from '../pages/content';

/** Only administrators get hidden links, and those to pages that are closed to others. */
export const publishedLinks = (caller: Caller) =>
  sql`is_active = 1 AND (page_id IS NULL OR page_id IN (SELECT id FROM ${tableOf('Core.Page')} WHERE ${caller.reads('Core.Page')}))`;

/** Links above one that this person may follow. Where their own page is closed, a menu shows them as headings, without the address. */
export function headingLinks(caller: Caller) {
  const links = tableOf('Core.SupermenuLink');
  return sql`is_active = 1 AND id IN (
    WITH RECURSIVE above(id) AS (
      SELECT parent_id FROM ${links} WHERE ${publishedLinks(caller)}
      UNION SELECT parent_id FROM ${links} JOIN above USING (id) WHERE is_active = 1)
    SELECT id FROM above)`;
}

export const supermenuRules: EntityRules = {
  guardedParts: ['supermenu_links'],
  expands: { supermenu_links_recursive: (menus, caller) => menus.forEach(menu => addTree(menu, caller)) },
  beforeCopy: addTree,
  startOptions: (menu, caller) => ({ model: addTree({ ...menu }, caller) }),
  afterSave({ id }, caller) {
    dropNested(caller);
    nameMenu(caller, id);
  },

  // The top level as the tile is about to draw it, so that the bar is not empty while the scripts load.
  markup(menu, { caller }) {
    const links: Row[] = addTree({ ...menu }, caller)._supermenu_links.filter(({ is_active }: Row) => is_active);
    const addressIn = ({ url }: Row) => /^(https?:|\/)/.test(url) && html` href="${url}"`;
    const list = html`<ul>${links.map(link => html`<li><a${addressIn(link)}>${link.text}</a></li>`)}</ul>`;
    return html`<nav class="supermenu ${menu.menu_type === 'Vertical' ? 'vertical' : 'horizontal'}" aria-label="Menu">
      ${menu.collapse ? html`<div popover>${list}</div>` : list}</nav>`;
  },
};

export const linkRules: EntityRules = {
  goesWith: ['parent_id'],

  /** A page that takes a link in its own form says no address. */
  beforeSave({ values, before }, { server }) {
    if (values.page_id && values.page_id !== before?.page_id) values.url ??= `/${server.records('Core.Page').get(values.page_id).slug}`;
  },

  // A link that is moved is saved alone, so the top level of its menu has to follow.
  afterSave({ id, values, before }, caller) {
    if (before?.parent_id && values.parent_id === null) raiseToTop(caller, id, before.parent_id);
    dropNested(caller);
    touchMenuPages(caller);
  },
  afterDelete: (_, caller) => touchMenuPages(caller),
};

export const linkedPageRules: EntityRules = {
  afterSave({ id, values: { name }, before }, caller) {
    touchMenuPages(caller);
    if (!name || !before || name === before.name) return;
    // Its links are called after it, unless somebody has given them a name of their own.
    const links = caller.server.records('Core.SupermenuLink');
    for (const link of links.list({ page_id: id, text: before.name })) links.store({ text: name }, link.id);
  },

  /** Its links go with it. One that others stand under stays above them as their heading: they would leave the menu too. */
  beforeDelete({ id }, caller) {
    const links = caller.server.records('Core.SupermenuLink');
    for (const link of links.list({ page_id: id })) {
      if (links.count({ parent_id: link.id })) links.save({ url: null }, link.id);
      else erase(caller, 'Core.SupermenuLink', link.id);
    }
  },
  afterDelete: (_, caller) => touchMenuPages(caller),
};

/** Gives a menu its links at every depth, in their order. */
function addTree(menu: Row, caller: Caller) {
  const links = caller.records('Core.SupermenuLink');
  const branch = (rows: Row[]): Row[] =>
    rows
      .sort((a, b) => (a.order || Number.MAX_SAFE_INTEGER) - (b.order || Number.MAX_SAFE_INTEGER))
      .map(link => {
        const children = branch(links.list({ parent_id: link.id, sort: 'id', expand: 'icon' }));
        return { ...link, childs: children.map(({ id }) => id), _childs: children };
      });
  const ids = idsTiedTo(caller, 'Core.SupermenuTile', 'supermenu_links', menu.id);
  const top = branch(read(caller, entityOf('Core.SupermenuLink'), ids, { expand: 'icon' }));
  return Object.assign(menu, { supermenu_links: top.map(({ id }) => id), _supermenu_links: top });
}

const topLevels = () => pairsOf('Core.SupermenuTile', 'supermenu_links');

function raiseToTop(caller: Caller, link: number, formerParent: number) {
  const [{ database }, pairs] = [caller, topLevels()];
  const above = lineageOf(database, 'Core.SupermenuLink', formerParent);
  const [menu] = database.column(sql`SELECT ${column(pairs.own)} FROM ${raw(pairs.table)} WHERE ${column(pairs.other)} IN ${above}`);
  if (!menu) return;
  insertPair(database, pairs, menu, link);
  nameMenu(caller, menu);
}

function dropNested({ database }: Caller) {
  const { table, other } = topLevels();
  database.run(
    sql`DELETE FROM ${raw(table)} WHERE ${column(other)} IN (SELECT id FROM ${tableOf('Core.SupermenuLink')} WHERE parent_id IS NOT NULL)`,
  );
}

/** The links of the top level say to which menu they belong: the screen that orders them shows those of all menus. */
function nameMenu({ database }: Caller, menu: number) {
  const { table, own, other } = topLevels();
  database.run(sql`
    UPDATE ${tableOf('Core.SupermenuLink')} SET page_tile_id = (SELECT page_tile_id FROM ${tableOf('Core.SupermenuTile')} WHERE id = ${menu})
    WHERE id IN (SELECT ${column(other)} FROM ${raw(table)} WHERE ${column(own)} = ${menu})`);
}

/** Every menu is drawn into its page: one on a device would go on leading to a page that has moved or gone. */
function touchMenuPages(caller: Caller) {
  const menus = (['Core.SupermenuTile', 'Core.MenuTile', 'Core.ListMenuTile'] as const).map(
    name => sql`SELECT page_tile_id FROM ${tableOf(name)}`,
  );
  touchPagesWith(caller, joined(menus, ' UNION '));
}
