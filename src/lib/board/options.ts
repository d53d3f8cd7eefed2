import type { AnyList, AnyPagedList, AnyRecord, Emitter } from '../data';
import { finds } from '../text';
import { isOn, type Errors, type Id, type Row } from '../entity';
import type { AnyView } from '../views';

type RecordClass = new (values?: Row) => AnyRecord;
type ViewClass = new (options: any) => AnyView; // Each is given what the view that it replaces is given.
type Searched<List> = List & { searchText?: string };

type Replaceable =
  | 'ViewItem'
  | 'ViewCategory'
  | 'ViewCategoryDelete'
  | 'ViewCategoryCollection'
  | 'ViewCategoryItemCollection'
  | 'ViewBoard'
  | 'ViewBoardHeader'
  | 'ViewBoardListLayout'
  | 'ViewBoardListItem'
  | 'ViewBoardCreate'
  | 'ViewBoardEdit';
export type BoardViews = { [Name in Replaceable]: ViewClass };

/** What a host starts the board with. A "category" is a column, an "item" a card. Both have a field `order`. */
export interface HostOptions extends Partial<BoardViews> {
  region: { show(view: AnyView): void };
  /** Is sent to "/", "/create", "/<id>" and "/<id>/edit", and calls the application's operation for each. */
  router: { navigate(fragment: string, options: { trigger: boolean; replace: boolean }): void };
  /** The names of the feature and of its entities, from which filter, form id and form events are made. */
  FeatureLabel: string;
  CategoryLabel: string;
  BoardLabel?: string;
  /** The word for an item in messages. */
  ItemLabel: string;
  /** The column's relation to its board. */
  categoryForeignKeyBoard?: string;
  /** The column's relation to its items. */
  categoryForeignKeyItem: string;
  /** The item's relation to its column. */
  itemForeignKeyCategory: string;
  /** Without it there is one set of columns, and no list of boards. */
  ClassBoardModel?: RecordClass;
  ClassCategoryModel: RecordClass;
  ClassItemModel: RecordClass;
  ClassItemCollection: new (records?: readonly AnyRecord[]) => AnyList;
  categoryCollection: Searched<AnyList>;
  boardCollection?: Searched<AnyPagedList>;
  showArchivedItems?: boolean;
  showArchivedBoards?: boolean;
  /** Whether dragging the background scrolls the board. */
  enableDragScroll?: boolean;
  /** Stands below the title in the lightbox of an item. */
  ViewItemEdit?: ViewClass;
  /** Asks for a new column in a lightbox, in place of the text field. */
  ViewCategoryCreate?: ViewClass;
}

export type BoardOptions = HostOptions & BoardViews & { board?: AnyRecord; boardId?: Id };

/** What every view of the board is given. All that a person does reaches the application as an event on `vent`. */
export interface OnBoard {
  vent: Emitter;
  appOptions: BoardOptions;
}

export const titleKeyOf = ({ entity }: AnyRecord) => entity.display!;
export const canBeArchived = (record: AnyRecord) => record.get('is_active') !== null;
export const isArchived = (record: AnyRecord) => canBeArchived(record) && !isOn(record.get('is_active'));

/** The id by which events name a record. One that is still being made has only its `cid`. */
export const idOf = (record: AnyRecord): Id => record.id || record.cid;

export const passes = (record: AnyRecord, showsArchived?: boolean, searchText = '') =>
  (!!showsArchived || !isArchived(record)) && finds(searchText, record.text(titleKeyOf(record)));

/** The keys of an item's host that were changed and are not stored. What the board itself changes goes back when it is refused. */
export function unsentIn(item: AnyRecord, { itemForeignKeyCategory }: HostOptions) {
  const ofBoard = [titleKeyOf(item), 'order', 'is_active', itemForeignKeyCategory];
  return item.changedKeys().filter(key => !ofBoard.includes(key));
}

/** What was said against the fields of a record when it was last refused, for a dialog that had been closed by then. */
export const refusals = new WeakMap<AnyRecord, Errors>();

/** The items of a column. One that came without any gets an empty list. */
export function itemsOf(column: AnyRecord, { categoryForeignKeyItem: key, ClassItemCollection }: HostOptions) {
  if (!column.related(key)) column.set({ [`_${key}`]: new ClassItemCollection() }, { silent: true });
  return column.related(key) as AnyList;
}

/** The same ids, with one of them at another place. Nothing when that is no move. */
export function moved(ids: readonly Id[], id: Id, to: number) {
  const from = ids.indexOf(id);
  if (from < 0 || to === from || to < 0 || to >= ids.length) return;
  return ids.toSpliced(from, 1).toSpliced(to, 0, id);
}
