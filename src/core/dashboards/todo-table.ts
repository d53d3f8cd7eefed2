import check from '@tabler/icons/outline/check.svg?raw';
import { html, nothing } from 'lit-html';
import { isMissing, type AnyRecord, type ListOf } from '../../lib/data';
import { busy, failedState, icon, reportFailure, showMessage, TableView, View, type TableViewOptions } from '../../lib/views';
import { cardClass } from './card';

interface Options<R extends AnyRecord> {
  collection: ListOf<R>;
  legend: string;
  columns: TableViewOptions<R>['columns'];
  buttonClass: string;
  /** The message after "Mark Done". */
  saved: string;
}

/** The first page of the to-dos that are still open, each with "Mark Done". Further ones move up as these are done. */
export class TodoTable<R extends AnyRecord> extends View<Options<R>> {
  static override tag = 'fieldset';
  static override className = `${cardClass} todos`;

  override onShow() {
    this.load();
  }

  override template() {
    const { length, isLoading } = this.todos;
    return html`
      <legend><h2>${this.options.legend}</h2></legend>
      ${this.place('table', () => this.table())}
      ${length || isLoading ? nothing : this.whyEmpty()}`;
  }

  private whyEmpty() {
    if (!this.todos.problem) return html`<p class="quiet">Nothing left to do.</p>`;
    return failedState({ text: 'The list could not be loaded.', retry: () => this.load() });
  }

  private load() {
    this.fetchOpen().catch(reportFailure);
  }

  private get todos() {
    return this.options.collection as ListOf<AnyRecord>;
  }

  /** A dashboard of the administration asks at the same address as any other page. */
  private fetchOpen() {
    return this.todos.fetch({ where: { is_active: 1 } }, { root: this.todos.entity.urls.front });
  }

  private table() {
    const { collection, columns, buttonClass } = this.options;
    const Actions = (todo: R) => html`
      <button type="button" class="button small quiet ${buttonClass}" @click=${(event: Event) => busy(event, () => this.markDone(todo))}>
        ${icon(check)}Mark Done
      </button>`;
    const look = { className: 'veska-core-table responsive', headerRow: 'always', hasPager: false } as const;
    return new TableView({ collection, columns: { ...columns, Actions }, ...look });
  }

  private async markDone(todo: AnyRecord) {
    await todo.update({ is_active: 0 }).catch(problem => {
      if (isMissing(problem)) this.todos.remove(todo);
      throw problem;
    });
    showMessage('success', this.options.saved);
    // The message stays true where the list cannot be read again. What is done goes from it then, too.
    await this.fetchOpen().catch(() => this.todos.remove(todo));
  }
}
