/*
 * Shows one menu for editing, with the pages to tick beside the tree of links. The view keeps no
 * state of its own: it draws what MenuEditing and the page list hold, and redraws when they raise
 * an event. Ticking a page that has a link switches that link on or off, while a page without one
 * opens the link form through an event. Arrow keys arrive from the link list in step(), which asks
 * destinationOf for the new place and lets MenuEditing move the link.
 */
import plus from '@tabler/icons/outline/plus.svg?raw';
import { html, nothing } from 'lit-html';
import { live } from 'lit-html/directives/live.js';
import { Naming } from '../../../../lib/admin/naming';
import { recordOf, type Emitter, type EntityList, type RecordOf } from '../../../../lib/data';
import { isOn } from '../../../../lib/entity';
import { failedState, focusOnceDrawn, icon, loadingState, reportFailure, View, wayBack } from '../../../../lib/views';
import { linksUnder, type Link } from '../../../menus/link-tree';
import './configure.css';
import type { MenuEditing } from './editing';
import { events } from './events';
import { linkList } from './link-list';

type Page = RecordOf<'Core.Page'>;

/** One menu: the site's pages to tick at the left, its tree of links beside them. */
export class ConfigureView extends View<{ vent: Emitter; editing: MenuEditing; pages: EntityList<'Core.Page'>; isOnlyMenu: boolean }> {
  static override className = 'menu-builder';

  override onShow() {
    this.listenTo(this.options.editing, 'change', this.redraw);
    this.listenTo(this.options.pages, 'request sync error', this.redraw);
  }

  override template() {
    const { vent, editing, isOnlyMenu } = this.options;
    const { menu } = editing;
    return html`
      ${isOnlyMenu ? nothing : wayBack(() => vent.trigger(events.showList), 'All menus')}
      <section class="card menu-builder-pages" aria-label="Pages"><h2>Pages</h2>${this.pages()}</section>
      <section class="card menu-builder-links" aria-label="Links">
        <header class="toolbar">
          <h2>${menu.text('menu_type')} menu ${menu.id}</h2>
          <button type="button" class="button small secondary end" @click=${() => vent.trigger(events.showEditLink, menu)}>${icon(plus)}Add a link</button>
        </header>
        <p id="howToMoveLinks" class="quiet">${
          linksUnder(menu).length
            ? 'Drag a link by its grip, to the right to put it under another, or move it with the arrow keys. Every change is saved at once.'
            : 'This menu has no links yet. Tick a page, or add a link to any address.'
        }</p>
        <output class="only-heard">${this.whereIs(editing.latest)}</output>
        ${this.place(linksUnder(menu), () => linkList(menu, { vent, editing, step: (link, key) => this.step(link, key) }))}
      </section>`;
  }

  private pages() {
    const { pages, editing } = this.options;
    if (pages.problem) return failedState({ problem: pages.problem, retry: () => void pages.refresh() });
    // An empty list counts as loading only while a request runs; a site without pages shows
    // nothing here.
    if (!pages.length) return pages.isLoading ? loadingState() : nothing;
    const naming = new Naming(pages.entity);
    naming.learn(pages.models);
    // live() compares with the box as it is on the page, not with the value drawn last. A click
    // changes the box without any drawing, so otherwise it could stay ticked while no link is
    // active.
    return pages.models.map(
      page => html`
      <label class="tick">
        <input type="checkbox" .checked=${live(isOn(editing.findInMenu(page.id!)?.get('is_active')))} @change=${() => this.toggle(page)}>
        ${naming.textOf(page)}
      </label>`,
    );
  }

  /** A page is ticked exactly while the menu holds an active link for it. */
  private toggle(page: Page) {
    const { editing } = this.options;
    const link = editing.findInMenu(page.id!);
    // An existing link is kept and only its flag changes, so unticking a page loses neither its
    // text nor its place.
    const change = link ? editing.setActive(link, !isOn(link.get('is_active'))) : this.offerLink(page);
    change.catch(reportFailure);
    // Unticks the box again while a new link is merely offered in the form: the menu holds nothing
    // for the page until that is saved.
    this.redraw();
  }

  /** Since the list was read, a colleague may have given the page another address, or deleted it. */
  private async offerLink(page: Page) {
    const { vent, editing } = this.options;
    await page.fetch();
    const page_tile_id = Number(editing.menu.get('page_tile_id'));
    const values = { text: page.get('name'), url: `/${page.text('slug')}`, page_id: page.id, page_tile_id };
    vent.trigger(events.showEditLink, editing.menu, recordOf('Core.SupermenuLink', values));
  }

  private step(link: Link, key: string) {
    const { editing } = this.options;
    const to = destinationOf(link, key, editing);
    if (!to) return;
    editing.move(link, to.holder, to.index).catch(reportFailure);
    // The move may draw the link anew in another list, so its grip is looked up again by id. The
    // next arrow key then acts on the same link.
    focusOnceDrawn(() => this.el.querySelector<HTMLElement>(`li[data-model-id="${link.id}"] [data-handle]`));
  }

  private whereIs(link?: Link) {
    const { editing } = this.options;
    const holder = link && editing.holderOf(link);
    // The link moved last may have left the tree since, and then nothing holds it.
    if (!holder) return nothing;
    const level = holder === editing.menu ? 'top level' : `under ${holder.displayText}`;
    return `${link.displayText}: ${level}, place ${linksUnder(holder).models.indexOf(link) + 1}`;
  }
}

/** Up and down move a link among its siblings, right puts it under the one before it, left takes it out of its parent. */
function destinationOf(link: Link, key: string, editing: MenuEditing) {
  // MenuEditing takes the link out before it inserts it, so an index counts the others only. For B
  // in A, B, C, up gives 0, and down gives 2, which is the end of A, C.
  const holder = editing.holderOf(link);
  const siblings = linksUnder(holder).models;
  const index = siblings.indexOf(link);
  const before = siblings[index - 1];
  if (key === 'ArrowUp' && before) return { holder, index: index - 1 };
  if (key === 'ArrowDown' && siblings[index + 1]) return { holder, index: index + 1 };
  // The link becomes the last child: if the one before it has two children, the index is 2.
  if (key === 'ArrowRight' && before) return { holder: before, index: linksUnder(before).length };
  if (key !== 'ArrowLeft' || holder === editing.menu) return;
  // The link lands right after its old parent: if that stands at index 0, the link goes to index
  // 1.
  const outer = editing.holderOf(holder as Link);
  return { holder: outer, index: linksUnder(outer).models.indexOf(holder as Link) + 1 };
}
