/*
 * Draws a card in its column, and the lightbox in which that card is edited. The card's two menus
 * work out their entries when they are opened, from the boards, the filter and the record as they
 * are then. Moves, edits, archiving and deletion are raised on `vent` for others to carry out, so
 * neither view changes the record's place or state. The lightbox also tells when part of a save
 * was refused, and offers to send it again.
 */
import archive from '@tabler/icons/outline/archive.svg?raw';
import toBottom from '@tabler/icons/outline/arrow-bar-to-down.svg?raw';
import toTop from '@tabler/icons/outline/arrow-bar-to-up.svg?raw';
import down from '@tabler/icons/outline/chevron-down.svg?raw';
import kanban from '@tabler/icons/outline/layout-kanban.svg?raw';
import { html, nothing } from 'lit-html';
import type { AnyList, AnyRecord } from '../../data';
import { compareIds } from '../../entity';
import { confirm, icon, View, type AnyView, type MenuItem } from '../../views';
import { canBeArchived, idOf, isArchived, itemsOf, moved, passes, refusals, titleKeyOf, unsentIn, type OnBoard } from '../options';
import { menuButton, titleField } from './parts';

/** One card. */
export class ItemView extends View<OnBoard & { model: AnyRecord; column: AnyRecord; categoryView: AnyView }> {
  static override tag = 'li';
  static override className = 'item-content-field ui-draggable';

  override template() {
    const { model } = this;
    const title = model.text(titleKeyOf(model));
    // The id uses `name`, not the visible text: the menu reading "Options" has an id that starts
    // with "ItemDropDownManage-". The label adds the card's title, since otherwise the buttons of
    // all cards would sound alike.
    const menu = (name: string, text: string, entries: () => MenuItem[]) => {
      const id = `ItemDropDown${name}-${idOf(model)}`;
      return menuButton({ id, className: 'menu-button', label: `${text} ${title}`, content: html`${text}${icon(down)}`, entries });
    };
    this.el.classList.toggle('archived', isArchived(model));
    // Null takes the attribute away, so a card that is not being saved carries no busy mark.
    this.el.ariaBusy = model.get('__saving') ? 'true' : null;
    return html`
      <p data-handle>${title}</p>
      <footer>
        ${menu('Move', 'Move', () => this.moves())}${menu('Manage', 'Options', () => this.actions())}
        ${isArchived(model) ? html`<span class="with-icon">${icon(archive)}Archived</span>` : nothing}
      </footer>`;
  }

  private moves(): MenuItem[] {
    const { vent, appOptions, model, column } = this.options;
    // Leaves out the board with the current `boardId` and archived boards. Without a collection of
    // boards the menu holds just the two moves within the column.
    const boards =
      appOptions.boardCollection?.models.filter(board => !compareIds(board.id, appOptions.boardId) && !isArchived(board)) ?? [];
    return [
      { label: html`${icon(toTop)}Move to Top`, callback: () => this.moveTo('top') },
      { label: html`${icon(toBottom)}Move to Bottom`, callback: () => this.moveTo('bottom') },
      ...boards.map(board => ({
        label: html`${icon(kanban)}Move to: ${board.displayText}`,
        callback: () => vent.trigger('trigger:item:moved:board', model, board.id, column),
      })),
    ];
  }

  private moveTo(end: 'top' | 'bottom') {
    const { vent, appOptions, model, column } = this.options;
    const { showArchivedItems, categoryCollection } = appOptions;
    // Top and bottom mean the cards in sight, so those hidden by the archive flag or the search
    // are not part of the order that is raised.
    const shown = itemsOf(column, appOptions).models.filter(item => passes(item, showArchivedItems, categoryCollection.searchText));
    // With 3, 5 and 8 in sight, "bottom" asks for index 2 and "top" for index 0. When `moved`
    // gives no order, no event is raised.
    const order = moved(shown.map(idOf), idOf(model), end === 'top' ? 0 : shown.length - 1);
    // Column and order are given twice because the event names both the list that was left and the
    // one that was entered, and here they are the same.
    if (order) vent.trigger('trigger:item:moved:position', model, column, order, column, order);
  }

  private actions(): MenuItem[] {
    const { vent, model, categoryView } = this.options;
    // One label makes the whole entry: "Archive" asks "Are you sure you want to archive this
    // Item?" and, after a yes, raises "trigger:item:archive:clicked". Renaming a label therefore
    // renames its event. Only "Delete" asks with a warning.
    const asking = (label: 'Archive' | 'Unarchive' | 'Delete') => ({
      label,
      async callback() {
        const verb = label.toLowerCase();
        const isSure = await confirm(`Are you sure you want to ${verb} this Item?`, {
          title: `${label} Item?`,
          warning: label === 'Delete',
        });
        if (isSure) vent.trigger(`trigger:item:${verb}:clicked`, model);
      },
    });
    return [
      { label: 'Edit', callback: () => vent.trigger('trigger:item:edit:clicked', model, categoryView) },
      ...(canBeArchived(model) ? [asking(isArchived(model) ? 'Unarchive' : 'Archive')] : []),
      asking('Delete'),
    ];
  }
}

/** The lightbox of a card: its title, and what the host adds. Both save themselves. What was refused of the host's part can be sent again. */
export class ItemEditView extends View<OnBoard & { model: AnyRecord; collection: AnyList; categoryView: AnyView }> {
  static override className = 'stack';

  override template() {
    const { vent, appOptions, model } = this.options;
    const { ViewItemEdit } = appOptions;
    // Serves both a changed title and the "Try again" button.
    const save = () => vent.trigger('trigger:item:save:clicked', model);
    // While a save is under way nothing counts as refused, so the notice goes as soon as the retry
    // is marked as saving.
    const isRefused = !model.get('__saving') && unsentIn(model, appOptions).length > 0;
    // Reasons are kept per record outside its fields. If there are none, the notice and its button
    // still appear, only without the error text.
    const reasons = Object.values(refusals.get(model) ?? {}).join('\n');
    this.el.id = 'BoardTileEditItemView';
    return html`
      ${this.place('title', () => titleField(model, `ItemManagementDisplay-${idOf(model)}`, save))}
      ${ViewItemEdit ? this.place('more', () => new ViewItemEdit({ model, vent })) : nothing}
      ${
        isRefused
          ? html`${reasons ? html`<small class="error">${reasons}</small>` : nothing}
              <p>This is not saved yet. <button type="button" class="button small" @click=${save}>Try again</button></p>`
          : nothing
      }`;
  }
}
