import type { TemplateResult } from 'lit-html';
import type { AnyRecord, ListOf } from '../../data';
import type { Handlers } from '../handlers';
import type { LightboxSettings } from '../feedback/lightbox';
import type { AnyView } from '../view';
import type { ViewSource } from '../view-source';
import type { SuperListItemRow } from './row';

type Key<R extends AnyRecord> = Parameters<R['get']>[0];
type Comparison<R> = (a: R, b: R) => number;

/** Answers text, a template, an element or a view. */
type Cell<R> = (record: R) => unknown;

/** A column said in full. With a `key`, its heading, its text and its order follow from that field. */
export interface Column<R extends AnyRecord> {
  key?: Key<R>;
  heading?: string;
  tip?: string;
  /** For its heading and its cells. */
  className?: string;
  cell?: Cell<R>;
  /** What it is sorted by, where that is neither the field nor the cell's text. */
  value?(record: R): unknown;
  /** A comparison in memory, or the server's name for this order. False: it cannot be sorted by. */
  order?: Comparison<R> | string | false;
}
export type GivenColumn<R extends AnyRecord> = Key<R> | Cell<R> | Column<R>;

/** What the list hands to the views that it makes: its own options, so that a screen's extras reach them, and their record. */
export type Handed<R extends AnyRecord> = Omit<ListSettings<R>, 'className' | 'title'> & { model: R };
type Asked<R extends AnyRecord, Answer> = Answer | ((options: ListSettings<R>) => Answer);

interface Columns<R extends AnyRecord> {
  /** Without any, the one column is what the records are called. */
  columns?: readonly GivenColumn<R>[] | ((record?: R) => readonly GivenColumn<R>[]);
  /** The headings, in the columns' order; true takes them from the fields. Columns said in full bring their own. */
  sort?: readonly string[] | true;
  sortComparator?: readonly (Comparison<R> | string | null | undefined)[];
  /** A second press on a heading does not turn the order round. */
  sortsAscendingOnly?: boolean;
  sortToolTips?: readonly string[];
  showToolTips?: boolean;
  /** The order while nothing is sorted. Where it is given, the third press on a heading switches sorting off. */
  defaultOrder?: Key<R> | Comparison<R> | true;
  /** A picture before the first column: a field that holds its address, a function that answers it, or the address. */
  image?: string | ((record: R) => string | null | undefined);
}

interface Rows<R extends AnyRecord> {
  filter?(record: R): boolean;
  rowClass?: string | ((record: R) => string);
  rowEvents?: { [event: string]: (event: Event, record: R) => void };
  /** A press on a cell raises "childview:columnClickable:columnClicked". */
  columnClickable?: boolean;
  /** Called for every press on a cell, which is the event's current target. */
  columnClickCallback?(row: SuperListItemRow<R>, record: R, event: Event): void;
  emptyView?: ViewSource<[options: {}]>;
  emptyViewHidesAll?: boolean | (() => boolean);

  /** Opens under a row. Its events "superlist:x" are raised by the list as "x"; it closes itself with `row.close()`. */
  extendedView?: ViewSource<[options: Handed<R>, row: SuperListItemRow<R>]>;
  /** Text or a template on the button that opens a row; an arrow when not given. */
  extendedViewLabel?: string | TemplateResult | ((options: Handed<R>) => unknown);
  extendedViewAlwaysShown?: boolean;
  singleExtendOnly?: boolean;
  /** A press anywhere on a row opens or closes it, not only one on its button. */
  opensOnPress?: boolean;

  /** Rows can be selected. */
  multiEdit?: boolean;
  /** Holds the selected records; what others put in or take out shows in the list. */
  multiEditSelected?: ListOf<R>;
  selectColumnOnMoreClicked?: boolean;
}

type Attributes = { [name: string]: string };

interface Groups<R extends AnyRecord> {
  groupBy?: Key<R> | ((record: R) => unknown);
  groupHeaderAttrs?: Attributes | ((group: string, options: ListSettings<R>, heading: HTMLElement) => Attributes);
  groupHeaderEvents?: Handlers;
  selectGroupHeaderOnClicked?: boolean;
}

interface Controls<R extends AnyRecord> {
  /** True: what such records are called. */
  title?: Asked<R, string | boolean>;
  /** Holds the text of the search field in its `query`, for a screen that wants it to outlive the list. */
  searchModel?: AnyRecord;
  searchPlaceholder?: string;
  searchButton?: boolean;
  /** Emptying the field ends the search, without Enter. */
  autoClearSearch?: boolean;
  customButton?(): AnyView;

  /** The field that a switch filters by, on the server. */
  switchFilter?: string;
  switchText?: string;
  switchValue?: Asked<R, boolean>;
  /** Is told of the switch in place of the filter; false: nobody is. */
  switchToggle?: ((isOn: boolean) => void) | false;
  switchDisabled?: Asked<R, boolean>;
  switchNegate?: boolean;

  /** A form for a new record, which joins the list when it has been saved. */
  createView?: ViewSource<[options: Handed<R>]>;
  /** A second press on the button starts the form afresh, where it would close it. */
  createsAnew?: boolean;
  createModal?: boolean;
  createModalOptions?: LightboxSettings;
  /** The button only raises "create:clicked". */
  createTrigger?: boolean;
  createDisabled?: Asked<R, boolean>;
  createPrefix?: unknown;
  createText?: string;
  hideCreateButton?: boolean;
}

export interface ListSettings<R extends AnyRecord> extends Columns<R>, Rows<R>, Groups<R>, Controls<R> {
  collection: ListOf<R>;
  /** Takes the height that a portal page has left. */
  fills?: boolean;
  /** How far the list is scrolled, in pixels. A screen that keeps this object finds its next list at the same place. */
  scrolled?: { top: number };
  className?: string;
}

/** "pageable": the server sorts, and the screen asks it to search. Otherwise both happen in memory. */
export type Searching<R extends AnyRecord> =
  | { mode?: 'normal'; search?: Key<R> | ((record: R, query: string) => boolean) }
  | { mode: 'pageable'; search?(query: string): unknown };

export type SuperListOptions<R extends AnyRecord> = ListSettings<R> & Searching<R>;

/** The value of an option that may be given as a function. */
export const answerOf = <Answer, Given extends unknown[]>(option: Answer | ((...given: Given) => Answer), ...given: Given) =>
  typeof option === 'function' ? (option as (...given: Given) => Answer)(...given) : option; // No answer is itself a function.

/** The options for a view that the list makes. It would take the list's class and title for its own, so these stay out. */
export function handedOn<R extends AnyRecord>({ className: _class, title: _title, ...options }: ListSettings<R>, model: R): Handed<R> {
  return { ...options, model };
}
