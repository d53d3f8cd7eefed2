/*
 * Draws the toolbar over a board: the way back to the list, the board selector, the search field,
 * the options menu and a line that tells what happened. Presses leave as events on `vent`, and the
 * view changes no records itself. The same bus brings back moves and additions, which become a
 * spoken place such as "second of three". That text stands until the next search; without it the
 * line counts the cards that were found.
 */
import down from '@tabler/icons/outline/chevron-down.svg?raw';
import { html, nothing } from 'lit-html';
import { HtmlComboBox } from '../../controls';
import type { AnyRecord } from '../../data';
import { foundStatus, icon, View, wayBack } from '../../views';
import { countOf, type Id } from '../../entity';
import { canBeArchived, idOf, isArchived, itemsOf, passes, titleKeyOf, type OnBoard } from '../options';
import { boardEntries, menuButton, searchField } from './parts';

type Ids = readonly Id[];

const titleOf = (record: AnyRecord) => record.text(titleKeyOf(record));

/**
 * The model may be absent: then the heading reads "Board", the search field stays, and both the
 * way back with its selector and the options menu are left out.
 */
export class BoardHeaderView extends View<OnBoard & { model?: AnyRecord }> {
  static override tag = 'header';
  static override className = 'toolbar';

  /** What was moved or added last, and where it stands. */
  private lastPlace = '';

  override onShow() {
    const { vent, appOptions } = this.options;
    // Without the column there is no title to tell, so such an event changes nothing here.
    this.listenTo(vent, 'trigger:column:moved', (order: Ids, column?: AnyRecord) => column && this.tellPlace(column, order));
    // `order` is that of the column the card now stands in; the order it left behind is not
    // needed.
    this.listenTo(vent, 'trigger:item:moved:position', (item: AnyRecord, _from: AnyRecord, _left: Ids, column: AnyRecord, order: Ids) =>
      this.tellPlace(item, order, column),
    );
    this.listenTo(vent, 'trigger:item:add', (column: AnyRecord, title: string) => {
      const items = itemsOf(column, appOptions).models;
      const added = items.at(-1);
      if (added && titleOf(added) === title) this.tellPlace(added, items.map(idOf), column); // It may have been refused.
    });
  }

  override template() {
    const { vent, appOptions, model: board } = this.options;
    // The event goes first, because `found` reads the search text from `categoryCollection` and
    // this view never sets it. The last place is cleared, or it would hide the count.
    const search = (text: string) => {
      vent.trigger('trigger:item:search', text);
      this.lastPlace = '';
      this.render();
    };
    return html`
      <h1 class="only-heard">${board?.displayText ?? 'Board'}</h1>
      ${board ? this.ways(board) : nothing}
      <span class="end">
        ${searchField('veska-board-search-input', 'search_items', appOptions.categoryCollection.searchText, search)}
        ${board ? this.menu(board) : nothing}
      </span>
      ${foundStatus(this.lastPlace || this.found())}`;
  }

  private tellPlace(record: AnyRecord, order: Ids, column?: AnyRecord) {
    // With the order 7, 4, 9, card 4 titled "Paint" in the column "Doing" gives "Paint: Doing,
    // place 2 of 3". A moved column is told without a second title. `order` must hold the record's
    // id.
    this.lastPlace = `${titleOf(record)}: ${column ? `${titleOf(column)}, ` : ''}place ${order.indexOf(idOf(record)) + 1} of ${order.length}`;
    this.render();
  }

  /** How many cards the search leaves in sight. */
  private found() {
    const { appOptions } = this.options;
    const { categoryCollection, showArchivedItems, ClassItemModel } = appOptions;
    const { searchText, models: columns } = categoryCollection;
    // Giving nothing without a search leaves the status line empty when no place is to be told
    // either.
    if (!searchText) return;
    const cards = columns.flatMap(column => itemsOf(column, appOptions).models);
    // The empty item is made only for its `entity`, so the count can be worded even when no column
    // has a card.
    return countOf(cards.filter(card => passes(card, showArchivedItems, searchText)).length, new ClassItemModel().entity);
  }

  private ways(board: AnyRecord) {
    const toList = () => this.options.vent.trigger('trigger:board:list:clicked');
    return html`
      <div class="veska-board-list">${wayBack(toList, 'Back to List', 'veska-board-list-button')}</div>
      <label class="board-selector"><span class="only-heard">Board</span>${this.place('selector', () => this.selector(board))}${icon(down)}</label>
      ${isArchived(board) ? html`<span class="notes">Archived</span>` : nothing}`;
  }

  private selector(board: AnyRecord) {
    const { vent, appOptions } = this.options;
    // Choosing a board only raises its id; a change that brings no record is ignored.
    return new HtmlComboBox({
      options: appOptions.boardCollection,
      value: board.id,
      placeholder: board.displayText,
      useTextField: true,
      allowChange: false,
      onCreate: () => vent.trigger('trigger:board:add:clicked'),
    }).on('trigger:customHtmlComboboxChange', (chosen?: AnyRecord) => chosen && vent.trigger('trigger:switchBoard', chosen.id));
  }

  private menu(board: AnyRecord) {
    const { vent, appOptions } = this.options;
    const flip = () => {
      // The flag lives in the shared options, where `found` and the card lists read it too. It
      // must be flipped before the event, since the lists filter anew on that event.
      appOptions.showArchivedItems = !appOptions.showArchivedItems;
      vent.trigger('trigger:board:render');
    };
    const archive = () => ({ label: `${appOptions.showArchivedItems ? 'Hide' : 'Show'} Archived Items`, callback: flip });
    return menuButton({
      id: `BoardManagementDropDown-${appOptions.categoryForeignKeyItem}`,
      className: 'button secondary',
      content: html`Board Options${icon(down)}`,
      // Built at each opening, so the label follows the flag. An empty item stands for the kind of
      // card when asking whether cards can be archived at all.
      entries: () => [...(canBeArchived(new appOptions.ClassItemModel()) ? [archive()] : []), ...boardEntries(board, vent)],
    });
  }
}
