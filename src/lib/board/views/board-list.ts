import arrow from '@tabler/icons/outline/arrow-down.svg?raw';
import dots from '@tabler/icons/outline/dots.svg?raw';
import kanban from '@tabler/icons/outline/layout-kanban.svg?raw';
import { html, nothing } from 'lit-html';
import type { AnyPagedList, AnyRecord } from '../../data';
import { CollectionView, emptyState, icon, PaginationView, reportFailure, View } from '../../views';
import { isArchived, passes, titleKeyOf, type OnBoard } from '../options';
import { boardEntries, menuButton, searchField } from './parts';

export class BoardListLayout extends View<OnBoard> {
  static override className = 'stack board-list';

  override template() {
    const { vent, appOptions } = this.options;
    const collection = appOptions.boardCollection!;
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
  static override redrawOn = { model: '', collection: 'update reset sync change' };

  constructor(options: Given) {
    super(options);
    this.listenTo(options.vent, 'trigger:board:search trigger:board:render', this.redraw);
  }

  override template() {
    const { appOptions, collection } = this.options;
    const isListed = (board: AnyRecord) => passes(board, appOptions.showArchivedBoards, appOptions.boardCollection!.searchText);
    const first = collection.models.find(isListed);
    return html`
      ${first ? this.table(titleKeyOf(first), isListed) : emptyState({ text: 'There are no boards to show.', picture: kanban })}
      ${collection.state.totalPages > 1 ? this.place('pager', () => new PaginationView({ collection })) : nothing}`;
  }

  private table(titleKey: string, filter: (board: AnyRecord) => boolean) {
    const { vent, appOptions, collection } = this.options;
    const childView = (model: AnyRecord) => new appOptions.ViewBoardListItem({ vent, appOptions, model });
    const rows = () => {
      const view = new CollectionView({ tagName: 'tbody', collection, filter, childView });
      return view.listenTo(vent, 'trigger:board:search trigger:board:render', view.redraw);
    };
    return html`<table class="veska-table">
      <thead><tr>${this.heading('Name', titleKey)}<th scope="col"><span class="only-heard">Menu</span></th></tr></thead>
      ${this.place('rows', rows)}
    </table>`;
  }

  /** Ascending, then descending, then in the server's own order. */
  private heading(text: string, key: string) {
    const { sort, direction = 'ASC' } = this.collection.query;
    const state = sortStates[sort === key ? direction : 'none'];
    const next = () => this.collection.sortBy(state.next && key, state.next).catch(reportFailure);
    return html`<th scope="col" data-sort-key=${key} class=${state.look} aria-sort=${state.said}>
      <button type="button" @click=${next}>${text}${icon(arrow)}</button></th>`;
  }
}

const sortStates = {
  none: { look: '', said: 'none', next: 'ASC' },
  ASC: { look: 'sort_asc', said: 'ascending', next: 'DESC' },
  DESC: { look: 'sort_desc', said: 'descending', next: undefined },
} as const;

export class BoardListItem extends View<OnBoard & { model: AnyRecord }> {
  static override tag = 'tr';

  override template() {
    const { vent, appOptions, model } = this.options;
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
