import type { AnyList, AnyRecord } from '../../data';
import { SortableCompositeView, type AnyView } from '../../views';
import { idOf, passes, titleKeyOf, type OnBoard } from '../options';

type Given = OnBoard & { model: AnyRecord; collection: AnyList; categoryView: AnyView };

/** The cards of one column (`model`), which are dragged within it and into the others. */
export class CategoryItemCollection extends SortableCompositeView {
  readonly column: AnyRecord;

  constructor({ vent, appOptions, model: column, collection, categoryView }: Given) {
    // What was there when the search began. A card that came later stays in sight, or it would seem lost.
    let searched = new Set(collection.models);
    super({
      collection,
      tagName: 'ul',
      className: 'column-content-field',
      connectWith: 'column-content-field',
      dragsWholeAfter: 10,
      scrolls: true,
      filter: item => passes(item, appOptions.showArchivedItems, searched.has(item) ? appOptions.categoryCollection.searchText : ''),
      childView: model => new appOptions.ViewItem({ vent, appOptions, model, column, categoryView }),
    });
    this.column = column;
    const nameList = () => {
      this.el.ariaLabel = column.text(titleKeyOf(column));
    };
    this.listenTo(column, 'change', nameList);
    nameList();
    this.listenTo(vent, 'trigger:board:render', this.redraw);
    this.listenTo(vent, 'trigger:item:search', () => {
      searched = new Set(collection.models);
      this.redraw();
    });
  }

  /** A drop only tells what the screen shows: the application moves the records. */
  override move(item: AnyRecord, to: SortableCompositeView, position: number) {
    const othersIn = (list: SortableCompositeView) => list.items().flatMap(({ record }) => (record === item ? [] : idOf(record)));
    const order = othersIn(to).toSpliced(position, 0, idOf(item));
    const { column } = to as CategoryItemCollection;
    this.trigger('trigger:item:moved:position', item, this.column, to === this ? order : othersIn(this), column, order);
  }
}
