import type { AnyRecord } from '../../data';
import { compareIds, type Id } from '../../entity';
import { CollectionView, type CollectionViewOptions } from '../collection-view';
import { reportFailure } from '../feedback/messages';
import { touch } from '../unsaved';
import type { AnyView } from '../view';

/** Focuses a control and brings it into view, once the lists have been drawn: an item that was moved to another is a new element there. */
export function focusOnceDrawn(control: () => HTMLElement | null | undefined) {
  queueMicrotask(() => {
    const present = control();
    present?.focus();
    present?.scrollIntoView({ block: 'nearest' }); // The browser does not scroll to what has kept the focus.
  });
}

interface SortableOptions {
  /** Lists that share this name take each other's items. */
  connectWith?: string;
  /** A record whose field `name` holds the ids of this list: an item that is dragged away leaves it too. */
  model?: AnyRecord;
  name?: string;
  selectable?: boolean;
  /** Pixels that a mouse moves before it drags. An item is then taken anywhere, and its grip is only for the keyboard. */
  dragsWholeAfter?: number;
  /** The list scrolls by itself. Only the items in and near its window are then measured during a drag. */
  scrolls?: boolean;
  /**
   * Its items hold lists of the same kind, or it stands in such an item. A drag then moves nothing until it ends,
   * and the screen moves the items by keyboard itself: picking one up and carrying it suits a line of items, not a tree.
   */
  nests?: boolean;
  /** For lists that nest: a further class of the line that marks where the dragged item would land. */
  placeholderClass?: string;
}

/** The ways of naming an item. */
interface Names<R> {
  model: R;
  id: Id | undefined;
  cid: string;
  offset: number;
  view: AnyView | undefined;
}

/**
 * A list whose items are dragged into a new order, or into a connected list, by pointer or keyboard.
 * An element marked `data-handle` in an item is its grip. After a drag the view raises "sortStop", its list "reorder".
 * The element of a list gets the event "receive" before it takes an item of another.
 */
export class SortableCompositeView<R extends AnyRecord = AnyRecord> extends CollectionView<R, SortableOptions> {
  private selected: readonly R[] = [];
  private dragging?: { follow(): void; destroy(): void };

  constructor(options: CollectionViewOptions<R> & SortableOptions) {
    super(options);
    this.el.classList.add('veska-sortable');
  }

  get selectedItems() {
    return this.getSelectedModels({ by: 'cid' });
  }
  private get records() {
    return this.options.collection.models;
  }

  getSelectedModels<By extends keyof Names<R> = 'model'>({ by }: { by?: By } = {}) {
    return this.selected.filter(record => this.records.includes(record)).map(record => this.namesOf(record)[by ?? 'model'] as Names<R>[By]);
  }

  setSelectedModels<By extends keyof Names<R> = 'model'>(
    wanted: readonly Names<R>[By][],
    { by, silent }: { by?: By; silent?: boolean } = {},
  ) {
    if (!Array.isArray(wanted)) throw new Error('Invalid parameter value');
    if (!this.options.selectable && wanted.length) return;
    const isCalled = (record: R, name: Id) => (by === 'id' ? compareIds(record.id, name) : this.namesOf(record)[by ?? 'model'] === name);
    const before = this.getSelectedModels();
    this.selected = wanted.flatMap(name => this.records.find(record => isCalled(record, name)) ?? []);
    if (before.length === this.selected.length && before.every(record => this.selected.includes(record))) return;
    this.render();
    if (!silent) this.trigger('selectionChanged', this.selected, before);
  }

  setSelectedModel(record: R) {
    this.setSelectedModels([record]);
  }

  /** What a drag does to the records. `position` counts among the items that the other list shows. */
  move(record: R, to: SortableCompositeView<R>, position: number) {
    const isElsewhere = to !== this || this.namesOf(record).offset !== position;
    if (to === this) this.put(record, position);
    else to.receive(record, this, position);
    if (isElsewhere) touch(this.el);
    this.options.collection.trigger('reorder');
    this.trigger('sortStop', record, to === this ? position : -1);
  }

  override onShow() {
    this.startDragging().catch(reportFailure);
  }
  override onDestroy() {
    this.dragging?.destroy();
  }

  override afterRender() {
    for (const record of this.records) this.viewOf(record)?.el.classList.toggle('selected', this.selected.includes(record));
    this.dragging?.follow();
  }

  /** The records that have an item, each with its element. */
  items() {
    return this.records.flatMap(record => {
      const view = this.viewOf(record);
      return view ? [{ record, el: view.el }] : [];
    });
  }

  private async startDragging() {
    const { Dragging } = await (this.options.nests ? import('./nested-dragging') : import('./dragging'));
    if (!this.isDestroyed) this.dragging = new Dragging(this);
  }

  private giveAway(record: R) {
    const { collection, model, name } = this.options;
    collection.remove(record);
    const ids = name && model?.get(name);
    if (name && Array.isArray(ids)) model?.set({ [name]: ids.filter(id => !compareIds(id, record.id)) });
  }

  private receive(record: R, sender: SortableCompositeView<R>, position: number) {
    this.el.dispatchEvent(new CustomEvent('receive', { detail: { record, sender } }));
    sender.giveAway(record);
    this.put(record, position);
    this.setSelectedModel(record);
  }

  private put(record: R, position: number) {
    const others = this.records.filter(other => other !== record);
    const next = others.filter(other => this.viewOf(other))[position];
    this.options.collection.set(others.toSpliced(next ? others.indexOf(next) : others.length, 0, record));
  }

  private namesOf(record: R): Names<R> {
    const offset = this.items().findIndex(item => item.record === record);
    return { model: record, id: record.id, cid: record.cid, offset, view: this.viewOf(record) };
  }
}
