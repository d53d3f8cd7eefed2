import type { AnyList, AnyRecord, Emitter } from '../data';
import type { Row } from '../entity';
import type { TileApplication } from '../shell';
import type { AnyView, Region } from '../views';
import type { Calendar, CalendarViewOptions } from './calendar-view';
import type { EventEditOptions } from './event-edit';
import type { Entry, ViewType } from './widget/settings';

/** A host's event or occurrence. Its relation `event_id` holds the Core event, with name, dates and times. */
export interface EventRecord extends AnyRecord {
  /** Several entries where the record brings its occurrences along. */
  toFullCalendar?(): Entry | Entry[];
  /** Rearranges a loaded record for display. A record without it is never opened. */
  customEventStuctureForDisplay?(record: EventRecord): void;
}

type EventClass = new (values?: Row) => EventRecord;
export type EventKind = 'event' | 'occurrence';

/** The host's bus and hooks. Parameters are changed in place. */
export interface PluginApp {
  vent?: Emitter;
  customEventFilterQueryParams?(filter: AnyRecord, parameters: Row): void;
  customExpandParams?(kind: EventKind, parameters: Row): void;
  customProcessEventsAfterFetch?(events: AnyList, occurrences: AnyList | undefined, filter: AnyRecord | undefined): Promise<unknown>;
  customNewEventStucture?(record: EventRecord): void;
  beforeEventSave?(record: EventRecord): void;
  afterEventSave?(before: EventRecord | undefined, saved: EventRecord): void;
  /** A click on an entry while `usageMode` is "event_booking". */
  onStartBooking?(entry: Entry, isOccurrence: boolean): void;
  pageNotFound?(): void;
}

/** By pattern; the first that fits is entered, with the first part that it takes from the route. */
export interface CalendarRoutes {
  readonly [pattern: string]: 'showCalendar' | 'fetchEditEvent' | 'pageNotFound';
}

export const ExtensionCalendarRouter: CalendarRoutes = { '': 'showCalendar', '*notFound': 'pageNotFound' };

type ViewClass<Options> = new (options: Options) => AnyView;

export interface CalendarOptions {
  tileRegion: Region;
  /** Whose routes the calendar follows and writes. Without a tile it starts at the empty route and leaves the address alone. */
  tile?: Emitter & Pick<TileApplication, 'route' | 'navigate'>;
  customCalendarRouter?: CalendarRoutes;
  pluginApp?: PluginApp;

  /** The calendar record; fetched before each showing unless `fetchCalendarOnStart` is false. */
  model?: AnyRecord;
  fetchCalendarOnStart?: boolean;
  collection?: AnyList;
  eventOccurrenceCollection?: AnyList;
  eventModel?: EventClass;
  eventOccurrenceModel?: EventClass;
  filterModel?: new () => AnyRecord;
  /** The field of an event that gets the calendar record's id. */
  pluginCalendarIdAttr?: string;
  usageMode?: string;
  defaultView?: ViewType;
  allDaySlot?: boolean;

  /** A class; with `initialiseCalendarView` false, a ready view. */
  customCalendarView?: Calendar<any> | (new (options: CalendarViewOptions) => Calendar); // A ready view has options of its own.
  initialiseCalendarView?: boolean;
  customEventEditView?: ViewClass<EventEditOptions>;
  customEventEditDetails?: ViewClass<{ model: AnyRecord; readonly?: boolean }>;
  customEventFilterView?: ViewClass<{ model: AnyRecord }>;

  /** These are only kept, for the host's own views. */
  customEventItemView?: ViewClass<never>;
  customEventDetailView?: ViewClass<never>;
  bookingModel?: new (values?: Row) => AnyRecord;
  usageScenario?: unknown;
}
