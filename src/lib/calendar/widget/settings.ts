import type { Id } from '../../entity';

export type ViewType = 'month' | 'week' | 'day' | 'weekWithoutTimes' | 'dayWithoutTimes' | 'list';

/** `end` is the first moment after it. */
export interface Span {
  start: Date;
  end: Date;
}

export interface ShownView extends Span {
  type: ViewType;
  /** The day that a change of view keeps in sight. */
  date: Date;
}

/** What stands on a calendar for one record. Without a start it is not drawn. All else that it holds comes back with it. */
export interface Entry {
  id: Id;
  title: string;
  start?: Date;
  end?: Date;
  allDay?: boolean;
  /** False keeps it in place on a calendar whose entries can be moved. */
  editable?: boolean;
  /** Drawn with a dashed edge, such as an event that is not published. */
  isTentative?: boolean;
  isOccurrence?: boolean;
  [more: string]: unknown;
}

export interface EntryRequest extends Span {
  timezone: string;
  callback(entries: readonly Entry[]): void;
}

export interface Selection extends Span {
  allDay: boolean;
}

export interface WidgetSettings {
  /** Asked whenever dates come into sight whose entries are not there. */
  entries(request: EntryRequest): void;
  view?: ViewType;
  date?: Date;
  allDaySlot?: boolean;
  /** Of "prev", "next", "today", "title", view types and own buttons. A comma joins two, a blank parts them. */
  header: { start: string; center: string; end: string };
  buttons?: { [name: string]: { text: string; click(): void } };
  editable?: boolean;
  resizable?: boolean;
  selectable?: boolean;
  /** A click elsewhere clears the selection. */
  unselectAuto?: boolean;
  entryClass?: string;
  drawEntry?(entry: Entry, el: HTMLElement, view: ShownView): void;
  viewDrawn?(view: ShownView): void;
  /** Makes a click on a day select it, and is told which one. Without it a click does nothing: days are selected by dragging over them. */
  dayClick?(date: Date): void;
  entryClick?(entry: Entry, event: Event, view: ShownView): void;
  /** `shift` is how far its start has moved, in milliseconds. */
  entryMoved?(entry: Entry, shift: number, revert: () => void): void;
  select?(selection: Selection, event: Event, view: ShownView): void;
}

export interface CalendarCommands {
  rerenderEvents(): void;
  refetchEvents(): void;
  /** Adds an entry, until the next entries are fetched. */
  renderEvent(entry: Entry): void;
  /** Adds entries in the same way, in place of those that their records had. */
  putEvents(entries: readonly Entry[]): void;
  /** Removes the entries of one record, or all. */
  removeEvents(id?: Id, isOccurrence?: boolean): void;
  /** Marks one record's entries as the open ones; without an id, none. */
  choose(id?: Id, isOccurrence?: boolean): void;
  unselect(): void;
  gotoDate(date: Date): void;
  changeView(type: ViewType): void;
  next(): void;
  prev(): void;
  option(name: 'selectable' | 'editable', isOn: boolean): void;
  getView(): ShownView | undefined;
}
