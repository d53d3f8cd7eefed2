import { quietly, Refused, type AnyList, type AnyRecord } from '../data';
import { compareIds, type Flag, type Id, type Row } from '../entity';
import { alert, failureText, LightboxRegion, showMessage } from '../views';
import { Changes, type Arrangement } from './changes';
import { idOf, itemsOf, refusals, titleKeyOf, unsentIn, type BoardOptions } from './options';

const columnFailure = 'Something wrong with saving this category';
const noColumn = 'Could not move to board. Invalid board or no statuses configured.';

/** The columns and items of the board on screen. Each operation shows its change at once, and then sends it. */
export class BoardContent {
  private readonly changes: Changes;

  constructor(private readonly options: BoardOptions) {
    this.changes = new Changes(options, () => this.fetch());
  }

  private get columns() {
    return this.options.categoryCollection;
  }

  /** Whether an item holds words that were refused. Reading it again would replace them. */
  get holdsUnsent() {
    return this.columns.models.some(column => this.itemsOf(column).models.some(item => unsentIn(item, this.options).length));
  }

  async fetch() {
    const { expand = [], params, ...query } = this.columns.query;
    await this.changes.sent;
    await this.columns.fetch({
      ...query,
      expand: [...new Set([...expand, this.options.categoryForeignKeyItem])],
      params: { ...params, ...this.boardFilter(this.options.boardId) },
    });
    for (const list of [this.columns, ...this.columns.models.map(column => this.itemsOf(column))]) sort(list);
    this.changes.begin();
  }

  async addItem(column: AnyRecord, text: string) {
    const items = this.itemsOf(column);
    const item = new this.options.ClassItemModel({ order: items.length + 1, ...this.keyOf(column) });
    item.set({ [titleKeyOf(item)]: text });
    // A column that is still being made has its id by the time that the item is sent.
    if (item.validate([this.options.itemForeignKeyCategory])) return showMessage('alert', 'Validation error');
    // Columns keep gaps in their numbers, where a count would put the new item between the others.
    item.set({ order: Math.max(items.length, lastOrderOf(items)) + 1 });
    items.add(item);
    return this.saveItem(item);
  }

  /**
   * Resolves with whether it was stored. Whoever only moves an item leaves alone what was refused in it: a colleague may have written there.
   */
  async saveItem(item: AnyRecord, isMoved = false) {
    const column = this.columns.models.find(one => this.itemsOf(one).models.includes(item));
    if (!column) return;
    return markedAsSaving(
      item,
      this.changes.send(wanted => this.store(item, wanted, this.keyOf(column), isMoved)),
    );
  }

  archiveItem(item: AnyRecord, is_active: Flag) {
    return this.saveItem(item.set({ is_active }), true);
  }

  deleteItem(item: AnyRecord) {
    for (const column of this.columns) this.itemsOf(column).remove(item);
    return this.changes.send(() => item.destroy(quietly));
  }

  /** `order` names the items that the column shows. Hidden ones keep their numbers, and so does the column that was left. */
  async moveItemPosition(item: AnyRecord, from: AnyRecord, to: AnyRecord, order: readonly Id[]) {
    const items = this.itemsOf(to);
    if (from !== to) this.carry(item, from, to);
    renumber(items, order);
    const request = async (wanted: Arrangement) => {
      const stored = wanted.columns.get(to)!;
      const copies = stored.map(one => this.copyOf(one, wanted, this.keyOf(to), unsentIn(one, this.options)));
      await new this.options.ClassItemCollection(copies).save({ ...quietly, together: 'order' });
      for (const one of stored) markStored(one, wanted, this.keyOf(to));
    };
    await markedAsSaving(item, this.changes.send(request));
  }

  async moveItemBoard(item: AnyRecord, boardId: Id, column: AnyRecord) {
    const tell = (problem: unknown) => alert(failureText(problem));
    const target = await markedAsSaving(item, this.firstColumnOf(boardId)).catch(tell);
    if (!target) return;
    this.itemsOf(column).remove(item);
    const isMoved = await this.changes.send(wanted => this.store(item, wanted, this.keyOf(target), true), tell);
    if (isMoved) showMessage('success', `${this.options.ItemLabel} successfully moved to board.`);
  }

  /** Adds a new column, or stores the title of one that is there. */
  async editCategory(column: AnyRecord) {
    const { board, categoryForeignKeyBoard } = this.options;
    if (board && categoryForeignKeyBoard) column.set({ [categoryForeignKeyBoard]: board.id });
    const isAdded = !this.columns.models.includes(column);
    if (isAdded) column.set({ order: lastOrderOf(this.columns) + 1 });
    if (this.copyOf(column).validate()) {
      this.changes.takeBack();
      return alert(columnFailure);
    }
    if (isAdded) this.columns.add(column);
    await this.changes.send(
      wanted => this.store(column, wanted),
      () => alert(columnFailure),
    );
  }

  moveColumn(order: readonly Id[]) {
    renumber(this.columns, order);
    this.columns.trigger('sync', this.columns);
    return this.changes.send(async wanted => {
      const stored = [...wanted.columns.keys()];
      const copies = stored.map(column => this.copyOf(column, wanted));
      await this.columns.copy({ withRecords: false }).reset(copies).save({ together: 'order' });
      for (const column of stored) markStored(column, wanted);
    });
  }

  /** Each item's move is a change of its own: when one is refused, the column stays with those that have not gone. */
  async deleteCategory(column: AnyRecord, targetId?: Id) {
    const target = this.columns.models.find(other => compareIds(idOf(other), targetId));
    const wasEmpty = !this.itemsOf(column).length;
    LightboxRegion.close();
    await this.fetch(); // What others have put into the column since would be deleted with it.
    if (wasEmpty && this.itemsOf(column).length) return showMessage('alert', 'This column is not empty any more.');
    if (target) {
      if (![column, target].every(one => this.columns.models.includes(one))) return alert(columnFailure);
      for (const item of this.itemsOf(column).models) this.append(item, column, target);
    }
    this.columns.remove(column);
    return this.changes.send(() => column.destroy());
  }

  private append(item: AnyRecord, from: AnyRecord, to: AnyRecord) {
    const items = this.itemsOf(to);
    item.set({ order: Math.max(items.length, lastOrderOf(items)) + 1 });
    this.carry(item, from, to);
    void this.saveItem(item, true);
  }

  private carry(item: AnyRecord, from: AnyRecord, to: AnyRecord) {
    this.itemsOf(from).remove(item);
    this.itemsOf(to).add(item.set(this.keyOf(to)));
  }

  private async firstColumnOf(boardId: Id) {
    const query = { params: this.boardFilter(boardId), sort: 'order', direction: 'ASC' } as const;
    const column = await new this.options.ClassCategoryModel().fetch(query, quietly);
    if (column.isNew()) throw new Refused(404, { message: noColumn });
    return column;
  }

  /** Saves a copy. The screen may be further on, so the record takes from the response only what neither the board nor a person has changed. */
  private async store(record: AnyRecord, wanted: Arrangement, more?: Row, isMoved?: boolean) {
    const asSent = { ...record.attributes };
    const left = isMoved ? unsentIn(record, this.options) : [];
    const saving = this.copyOf(record, wanted, more, left).save({}, quietly);
    const { attributes } = await saving.catch(problem => {
      refusals.set(record, problem.errors);
      throw problem;
    });
    const { categoryForeignKeyItem: items, itemForeignKeyCategory: column } = this.options;
    const governed = [...left, titleKeyOf(record), 'order', 'is_active', items, `_${items}`, ...(record.isNew() ? [] : [column])];
    const taken = Object.entries(attributes).filter(([key]) => !governed.includes(key) && record.attributes[key] === asSent[key]);
    record.set(Object.fromEntries(taken), { fromServer: true });
    markStored(record, wanted, more);
  }

  /** What is sent, without the changes of the keys in `left`. An item says where it stands; a column's list of them would undo later moves. */
  private copyOf(record: AnyRecord, wanted?: Arrangement, more?: Row, left: readonly string[] = []) {
    const key = this.options.categoryForeignKeyItem;
    const copy = record.copy().set({ ...wanted?.values.get(record), ...more });
    delete copy.attributes.__saving;
    const former = Object.fromEntries(left.map(one => [one, record.valueBefore(one)]));
    return copy.set({ ...former, [key]: undefined, [`_${key}`]: undefined }, { fromServer: true }); // Deleted, the list would still count as changed.
  }

  private boardFilter(boardId?: Id) {
    const { FeatureLabel, CategoryLabel, categoryForeignKeyBoard: key } = this.options;
    return key ? { [`${FeatureLabel}${CategoryLabel}_${key}`]: boardId } : {};
  }

  private keyOf(column: AnyRecord) {
    return { [this.options.itemForeignKeyCategory]: column.id };
  }

  private itemsOf(column: AnyRecord) {
    return itemsOf(column, this.options);
  }
}

/** What has been stored is no change any more: left as one, it would undo with the next save what others have done to it since. */
function markStored(record: AnyRecord, { values }: Arrangement, more?: Row) {
  const stored = Object.entries({ ...values.get(record), ...more }).filter(([key, value]) => record.get(key) === value);
  record.set(Object.fromEntries(stored), { fromServer: true });
}

const orderOf = (record: AnyRecord) => Number(record.get('order'));
const lastOrderOf = (list: AnyList) => Math.max(0, ...list.models.map(orderOf));
const sort = (list: AnyList) => list.set(list.models.toSorted((one, other) => orderOf(one) - orderOf(other)));

function renumber(list: AnyList, ids: readonly Id[]) {
  const places = new Map(ids.map((id, index) => [String(id), index + 1]));
  for (const record of list) record.set({ order: places.get(String(idOf(record))) ?? record.get('order') }, { silent: true });
  sort(list);
}

function markedAsSaving<Result>(item: AnyRecord, work: Promise<Result>) {
  const mark = (__saving?: true) => item.set({ __saving }, { fromServer: true }); // Not a change, which would be sent.
  mark(true);
  return work.finally(mark);
}
