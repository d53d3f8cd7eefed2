import down from '@tabler/icons/outline/chevron-down.svg?raw';
import { html, nothing } from 'lit-html';
import { HtmlComboBox } from '../../controls';
import type { AnyRecord } from '../../data';
import { foundStatus, icon, View, wayBack } from '../../views';
import { countOf } from '../../entity';
import { canBeArchived, isArchived, itemsOf, passes, type OnBoard } from '../options';
import { boardEntries, menuButton, searchField } from './parts';

export class BoardHeaderView extends View<OnBoard & { model?: AnyRecord }> {
  static override tag = 'header';
  static override className = 'toolbar';

  override template() {
    const { vent, appOptions, model: board } = this.options;
    const search = (text: string) => {
      vent.trigger('trigger:item:search', text);
      this.render();
    };
    return html`
      <h1 class="only-heard">${board?.displayText ?? 'Board'}</h1>
      ${board ? this.ways(board) : nothing}
      <span class="end">
        ${searchField('veska-board-search-input', 'search_items', appOptions.categoryCollection.searchText, search)}
        ${board ? this.menu(board) : nothing}
      </span>
      ${foundStatus(this.found())}`;
  }

  /** How many cards the search leaves in sight. */
  private found() {
    const { appOptions } = this.options;
    const { categoryCollection, showArchivedItems, ClassItemModel } = appOptions;
    const { searchText, models: columns } = categoryCollection;
    if (!searchText) return;
    const cards = columns.flatMap(column => itemsOf(column, appOptions).models);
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
      appOptions.showArchivedItems = !appOptions.showArchivedItems;
      vent.trigger('trigger:board:render');
    };
    const archive = () => ({ label: `${appOptions.showArchivedItems ? 'Hide' : 'Show'} Archived Items`, callback: flip });
    return menuButton({
      id: `BoardManagementDropDown-${appOptions.categoryForeignKeyItem}`,
      className: 'button secondary',
      content: html`Board Options${icon(down)}`,
      entries: () => [...(canBeArchived(new appOptions.ClassItemModel()) ? [archive()] : []), ...boardEntries(board, vent)],
    });
  }
}
