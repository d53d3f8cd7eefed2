import type { TemplateResult } from 'lit-html';
import type { AnyRecord, ListOf } from '../../lib/data';
import { finds } from '../../lib/text';
import { plainText, SuperList, type AnyView, type Column } from '../../lib/views';
import { GenericEmptyView } from '../views';
import { createFrame, rowFrame, type FrameSettings } from './frames';
import './management.css';

export interface ManagedListOptions<R extends AnyRecord> extends FrameSettings<R> {
  superListCollection: ListOf<R>;
  superListColumns: readonly Column<R>[];
  superListFilter?(record: R): boolean;
  superListEmptyView?(): AnyView;
  hideCreate?: boolean;
  /** What "Add" does in place of opening a form above the rows. */
  addElsewhere?(): void;
  expandLabel?: TemplateResult;
}

/** The records of one kind, by their names. A row opens into its form, with Update, Remove and Cancel; "Add" opens one for a new record. */
export class ManagedList<R extends AnyRecord> extends SuperList<R> {
  constructor(options: ManagedListOptions<R>) {
    const { superListCollection: collection, superListColumns: columns, hideCreate, addElsewhere } = options;
    super({
      collection,
      columns,
      defaultOrder: collection.entity.display as Column<R>['key'],
      filter: options.superListFilter,
      emptyView: options.superListEmptyView ?? (() => new GenericEmptyView({})),
      search: (record, query) => finds(query, searchedText(columns, record)),
      searchPlaceholder: 'Search',
      autoClearSearch: true,
      fills: true,

      extendedView: ({ model }, row) => rowFrame(model, options, () => row.close()),
      extendedViewLabel: options.expandLabel,
      singleExtendOnly: true,
      opensOnPress: true,

      createView: ({ model }) => createFrame(model, options),
      createTrigger: !!addElsewhere,
      createDisabled: hideCreate,
      createText: 'Add',
      createsAnew: true,
    });
    this.el.classList.add('managed-list');
    if (addElsewhere) this.on('create:clicked', addElsewhere);
  }
}

/** The words of a row that can be searched for. Columns that cannot be sorted by hold buttons, whose words every row has. */
function searchedText<R extends AnyRecord>(columns: readonly Column<R>[], record: R) {
  const texts = columns.filter(({ order }) => order !== false).map(({ key, cell }) => (cell ? plainText(cell(record)) : record.text(key!)));
  return texts.join(' ');
}
