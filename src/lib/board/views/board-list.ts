/*
 * Draws the list of boards: a toolbar above a table that is filtered in the browser, with a pager
 * below. The archive switch and the search field do not touch the rows; they announce themselves
 * on `vent`, and the list and its table body each listen there and draw again. What they filter by
 * is shared state, `showArchivedBoards` in the options and `searchText` on the board collection,
 * so both must hold their new values by the time of that drawing.
 */
import dots from '@tabler/icons/outline/dots.svg?raw';
import kanban from '@tabler/icons/outline/layout-kanban.svg?raw';
import { html, nothing } from 'lit-html';
import type { AnyPagedList, AnyRecord } from '../../data';
import { CollectionView, emptyState, foundStatus, icon, PaginationView, reportFailure, sortHeading, View } from '../../views';
import { countOf } from '../../entity';
import { isArchived, passes, titleKeyOf, type OnBoard } from '../options';
import { boardEntries, menuButton, searchField } from './parts';

export class BoardListLayout extends View<OnBoard> {
  static override className = 'stack board-list';

  override template() {
    const { vent, appOptions } = this.options;
    const collection = appOptions.boardCollection!;
    // The flag is turned before the event goes out, because the listeners take no value from the
    // event but read the options.
    const flip = () => {
      appOptions.showArchivedBoards = !appOptions.showArchivedBoards;
      vent.trigger('trigger:board:render');
    };
    return html`
      <header class="toolbar">
        <h1>Boards</h1>
        <span class="end">
          ${searchField('veska-board-search', 'search_board', collection.searchText, text => vent.trigger('trigger:board:search', text))}
          <button type="button" class="button quiet veska-button veska-archived-boards-toggle"
            @click=${flip}>${appOptions.showArchivedBoards ? 'Hide' : 'Show'} Archived Boards</button>
          <button type="button" class="button veska-button veska-add-button"
            @click=${() => vent.trigger('trigger:board:add:clicked')}>Create Board</button>
        </span>
      </header>
      ${this.place('list', () => new BoardList({ vent, appOptions, collection }))}`;
  }
}

type Given = OnBoard & { collection: AnyPagedList };

export class BoardList extends View<Given> {
  static override className = 'stack';
  static override redrawOn = { collection: 'update reset sync change' };

  constructor(options: Given) {
    super(options);
    this.listenTo(options.vent, 'trigger:board:search trigger:board:render', this.redraw);
  }

  override template() {
    const { appOptions, collection } = this.options;
    // Reads the flag and the search text at each call, so the same function stays right for later
    // drawings of the rows.
    const isListed = (board: AnyRecord) => passes(board, appOptions.showArchivedBoards, appOptions.boardCollection!.searchText);
    // Takes the number of matches and the first match from one filtered array. Of five loaded
    // boards, two of them archived and hidden, `length` is 3; without a match `first` is
    // undefined, and the empty state takes the place of the table.
    const { length, 0: first } = collection.models.filter(isListed);
    // Without search text this stays falsy, so a count is handed on only during a search.
    const found = appOptions.boardCollection!.searchText && countOf(length, collection.entity);
    // The pager goes by the pages of the collection and not by the matches: a page on which the
    // filter hides every board still offers the way to the others.
    return html`
      ${first ? this.table(titleKeyOf(first), isListed) : nothing}
      ${foundStatus(found, first ? undefined : emptyState({ text: 'There are no boards to show.', picture: kanban }))}
      ${collection.state.totalPages > 1 ? this.place('pager', () => new PaginationView({ collection })) : nothing}`;
  }

  /**
   * The sort key comes from a listed board, which is why the table is drawn only when there is
   * one.
   */
  private table(titleKey: string, filter: (board: AnyRecord) => boolean) {
    const { vent, appOptions, collection } = this.options;
    const childView = (model: AnyRecord) => new appOptions.ViewBoardListItem({ vent, appOptions, model });
    const rows = () => {
      const view = new CollectionView({ tagName: 'tbody', collection, filter, childView });
      // The body applies the filter to the rows itself, so it has to hear of a new search or a
      // turned switch just as the list around it does.
      return view.listenTo(vent, 'trigger:board:search trigger:board:render', view.redraw);
    };
    // Sorting gives a promise; caught here, a failure is reported to the person instead of ending
    // as an unhandled rejection.
    const sortBy = (...order: Parameters<typeof collection.sortBy>) => collection.sortBy(...order).catch(reportFailure);
    return html`<table class="veska-table">
      <thead><tr>${sortHeading(collection, { text: 'Name', key: titleKey, sortBy })}<th scope="col"><span class="only-heard">Menu</span></th></tr></thead>
      ${this.place('rows', rows)}
    </table>`;
  }
}

export class BoardListItem extends View<OnBoard & { model: AnyRecord }> {
  /**
   * The rows go straight into a `tbody`, where only a table row may stand.
   */
  static override tag = 'tr';

  override template() {
    const { vent, appOptions, model } = this.options;
    // Stands ahead of the entries from `boardEntries`. Like the button with the name, it sends the
    // id and not the model.
    const edit = { label: 'Edit Board', callback: () => vent.trigger('trigger:board:edit:clicked', model.id) };
    return html`
      <td>
        <button type="button" class="board-name" @click=${() => vent.trigger('trigger:switchBoard', model.id)}>
          ${model.displayText}${isArchived(model) ? html` <span class="notes">Archived</span>` : nothing}
        </button>
      </td>
      <td class="number">${menuButton({
        id: `BoardManagementDropDown-${appOptions.categoryForeignKeyItem}-${model.id}`,
        className: 'round',
        content: icon(dots),
        label: `Menu of ${model.displayText}`,
        entries: () => [edit, ...boardEntries(model, vent)],
      })}</td>`;
  }
}
