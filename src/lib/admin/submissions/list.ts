import download from '@tabler/icons/outline/download.svg?raw';
import { html, nothing } from 'lit-html';
import { TextField } from '../../controls';
import type { AnyQuery, AnyRecord } from '../../data';
import { entityOf, type Id } from '../../entity';
import type { TileApplication } from '../../shell';
import { busy, icon, showMessage, View } from '../../views';
import { Administration } from '../administration';
import { Results } from '../results';
import { titleBar, type Titled } from './frame';

export interface SubmissionListOptions extends Titled {
  tile: TileApplication;
  /** The content areas that the submissions answer. */
  areas: readonly Id[];
  /** The route of one submission. */
  routeOf(submission: Id): string;
  /** Without it, every row has Delete. */
  mayDelete?(submission: AnyRecord): unknown;
  /** In place of the usual words. */
  texts?: Partial<Administration['texts']>;
  /** Is given the ids on screen. Without it there is no such button. */
  exportCsv?(submissions: Id[]): unknown;
}

/** The submissions of a form or a document: a page at a time, with a search by id, view, delete and export. */
export class SubmissionList extends View<SubmissionListOptions> {
  static override className = 'admin-screen';

  private readonly admin = new Submissions(this.options);
  private readonly search = new TextField({
    label: 'Search by ID',
    placeholder: 'Search by ID',
    tooltip: 'search the submission list by id',
    fieldType: 'number',
  });

  override onShow() {
    void this.admin.load();
  }

  override onDestroy() {
    this.admin.stop();
  }

  override template() {
    const { admin } = this;
    const { exportCsv } = this.options;
    const exportPage = (event: Event) => busy(event, () => this.exportPage());
    return html`
      ${titleBar(this.options, exportCsv ? html`<button type="button" class="button quiet" @click=${exportPage}>${icon(download)}Export CSV</button>` : nothing)}
      <form class="submissions-search" @submit=${this.find}>
        ${this.place('search', () => this.search)}
        <button class="button quiet veska-search-button">Search</button>
        <button type="button" class="button secondary veska-delete-multiple-button"
          @click=${(event: Event) => busy(event, () => admin.askToDeleteTicked())}>${admin.texts.deleteSeveralButton}</button>
      </form>
      ${this.place('results', () => new Results({ admin, collection: admin.list }))}`;
  }

  private async exportPage() {
    const { models, state } = this.admin.list;
    await this.options.exportCsv!(models.map(({ id }) => id!));
    if (models.length < state.totalRecords)
      showMessage('message', `Only this page's ${models.length} of ${state.totalRecords} submissions are in the file.`);
  }

  private async find(event: Event) {
    event.preventDefault();
    await this.search.settle();
    await this.admin.find(this.search.value);
  }
}

/** The usual administration, of a part of the submissions. */
class Submissions extends Administration {
  private wanted = '';

  constructor(private readonly options: SubmissionListOptions) {
    const { tile, routeOf, mayDelete, texts } = options;
    const admin = { only: ['delete'], columns: ['id', 'created'], toldApartBy: ['id', 'created'] } as const;
    super({ ...entityOf('Core.Submission'), admin }, tile, {
      mayDelete,
      rowCommands: [{ label: 'View', href: ({ id }) => tile.href(routeOf(id!)) }],
    });
    Object.assign(this.texts, texts);
  }

  override get isFiltered() {
    return !!this.wanted;
  }

  find(id: string) {
    this.wanted = id;
    return this.load();
  }

  /** A filter without a value would let all submissions of the site through. */
  override load() {
    const { areas } = this.options;
    const where = { content_area_id: areas.length ? areas : 0, id: this.wanted };
    const order = { sort: 'CoreSubmission.id', direction: 'DESC' } as const;
    return this.list.refresh({ ...order, ...this.list.query, where, params: { expand: 'all' } });
  }

  /** Without an order they would come by their senders, whom the list does not show. */
  override sortBy(key = 'CoreSubmission.id', direction: AnyQuery['direction'] = 'ASC') {
    return super.sortBy(key, direction);
  }

  /** The row has gone, and the others stay as they are. After the last one of a page, those of another page come. */
  protected override afterDelete() {
    if (!this.list.length) void this.load();
  }

  override showList() {
    void this.load();
  }
}
