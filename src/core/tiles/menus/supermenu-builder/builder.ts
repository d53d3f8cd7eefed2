/*
 * Runs the builder for super menus: one screen lists the menus, another edits the links of one.
 * The screens raise events on the tile, and start() turns these into navigation, a lightbox or a
 * change. It has to run before configure(), which waits for the loading begun there. Changes to a
 * menu go through the one MenuEditing kept for it, so that the screen, the form and the delete
 * command work on the same tree.
 */
import { html } from 'lit-html';
import { listOf, recordOf, Refused, type RecordOf } from '../../../../lib/data';
import type { Id } from '../../../../lib/entity';
import type { TileApplication } from '../../../../lib/shell';
import { confirm, LightboxRegion, reportFailure } from '../../../../lib/views';
import { wholeTree, type Link, type Supermenu } from '../../../menus/link-tree';
import { ConfigureView } from './configure';
import { detached, MenuEditing } from './editing';
import { events } from './events';
import { editLinkForm } from './link-form';
import { MenuList } from './menu-list';

/**
 * The question is given twice, as plain text with line breaks and as markup. Both are put together
 * from the same parts, so a change of wording reaches both.
 */
function confirmDelete({ displayText }: Link) {
  const [question, stressed] = ['Are you sure you want to delete this menu item and', 'all of its child items?'];
  const hint = 'If you prefer to simply hide it, you can uncheck the item in the configuration on the left.';
  const styled = html`${question} <b>${stressed}</b><br>${displayText}<br>${hint}`;
  return confirm(`${question} ${stressed}\n${displayText}\n${hint}`, { warning: true, styled });
}

/** Each menu with its links, and with the page on which it stands. */
const withPlaces = { ...wholeTree, expand: [...wholeTree.expand, 'page_tile_id.content_area_id'] } as const;

/** The running builder. Its screens ask for everything through events on the tile's bus, and each has its own address. */
export class MenuBuilder {
  private readonly menus = listOf('Core.SupermenuTile');
  private readonly pages = listOf('Core.Page');
  private readonly editings = new Map<Supermenu, MenuEditing>();
  private loading?: Promise<unknown>;

  constructor(private readonly tile: TileApplication) {}

  start() {
    const { tile, menus, pages } = this;
    tile.on(events.showList, () => tile.navigate(''));
    tile.on(events.showConfigure, (menu: Supermenu) => tile.navigate(`menu/${menu.id}`));
    tile.on(events.showEditLink, (menu: Supermenu, link?: Link) => this.showEditLinkModal(menu, link));
    // The lightbox closes only after a successful save. After a refusal it stays open and the
    // failure is reported.
    tile.on(events.saveLink, (menu: Supermenu, link: Link) =>
      this.editingOf(menu).saveLink(link).then(LightboxRegion.close, reportFailure),
    );
    tile.on(events.deleteLink, (menu: Supermenu, link: Link) => this.deleteMenuItem(menu, link).catch(reportFailure));

    // Each list keeps its failure, and the screen that needs it shows that.
    const given = tile.options as { supermenus?: RecordOf<'Core.SupermenuTile'>[]; pages?: RecordOf<'Core.Page'>[] };
    // allSettled never rejects, so configure() can wait for this without a catch, even if one of
    // the lists fails.
    this.loading = Promise.allSettled([
      given.supermenus ? menus.reset(given.supermenus, { fromServer: true }) : menus.fetch(withPlaces),
      given.pages ? pages.reset(given.pages, { fromServer: true }) : pages.fetch(),
    ]);
  }

  /**
   * A single menu needs no list to choose from, so its editor opens directly.
   */
  list() {
    const { tile, menus } = this;
    return menus.length === 1 ? this.editorOf(menus.at(0)!) : new MenuList({ vent: tile, collection: menus });
  }

  async configure(id: Id) {
    const { menus } = this;
    await this.loading;
    // The menu may be missing from the first answer, or that request failed. The list is read once
    // more before the address counts as wrong.
    if (!menus.get(id)) await menus.fetch(withPlaces);
    const menu = menus.get(id);
    if (!menu) throw new Refused(404);
    return this.editorOf(menu);
  }

  stop() {
    this.menus.destruct();
    this.pages.destruct();
  }

  private editorOf(menu: Supermenu) {
    const isOnlyMenu = this.menus.length === 1; // The list would lead back here.
    return new ConfigureView({ vent: this.tile, pages: this.pages, editing: this.editingOf(menu), isOnlyMenu });
  }

  /**
   * Without a link this is about a new one, which starts with the menu's page tile. The form works
   * on a detached copy, so an abandoned edit leaves the tree as it was.
   */
  private showEditLinkModal(menu: Supermenu, link = recordOf('Core.SupermenuLink', { page_tile_id: menu.get('page_tile_id') as number })) {
    const form = editLinkForm(detached(link), draft => this.editingOf(menu).saveLink(draft)).whenDone(LightboxRegion.close);
    LightboxRegion.show(form, { title: link.id ? 'Edit link' : 'New link', width: '100%', maxWidth: '90vw', maxHeight: '90dvh' });
  }

  private async deleteMenuItem(menu: Supermenu, link: Link) {
    if (await confirmDelete(link)) await this.editingOf(menu).delete(link);
  }

  /**
   * Keyed by the menu object. A second MenuEditing for the same menu would have a queue of its
   * own, and changes could overtake each other.
   */
  private editingOf(menu: Supermenu) {
    if (!this.editings.has(menu)) this.editings.set(menu, new MenuEditing(menu));
    return this.editings.get(menu)!;
  }
}
