import type { AnyList, AnyRecord, QueryParams } from '../data';
import { dayOf, type Row } from '../entity';
import type { CalendarOptions, EventKind, EventRecord } from './options';
import type { Entry, Span } from './widget/settings';

const expands = { event: 'event', occurrence: 'event_occurrence' };

/** What goes with every request for events or occurrences. */
export function withExpand(kind: EventKind, { pluginApp }: CalendarOptions, given: Row = {}): QueryParams {
  const parameters = { ...given, expand: expands[kind] };
  pluginApp?.customExpandParams?.(kind, parameters);
  return parameters;
}

/** Fills the host's lists with a range, side by side. The server makes the occurrences; none is worked out here. */
export async function fetchEvents(range: Span, config: CalendarOptions, filter?: AnyRecord) {
  const { collection, eventOccurrenceCollection: occurrences, pluginApp } = config;
  if (!collection) throw new Error('A calendar that fetches its entries needs a collection');
  await Promise.all([fetchRange(collection, 'event'), occurrences && fetchRange(occurrences, 'occurrence')]);
  await pluginApp?.customProcessEventsAfterFetch?.(collection, occurrences, filter);

  async function fetchRange(list: AnyList, kind: EventKind) {
    const own = list.query;
    const parameters = { ...own.params, calendarStart: dayOf(range.start), calendarEnd: dayOf(range.end) };
    if (filter) pluginApp?.customEventFilterQueryParams?.(filter, parameters);
    const fetching = list.fetch({ ...own, params: withExpand(kind, config, parameters) });
    list.query = own; // Or a filter that was taken away would go on filtering.
    await fetching;
  }
}

/** What the calendar draws: the events, then their occurrences, which the event class turns into entries too. */
export function entriesOf({ collection, eventOccurrenceCollection, eventModel }: CalendarOptions): Entry[] {
  const convert: EventRecord['toFullCalendar'] = eventModel?.prototype.toFullCalendar;
  const events = [...(collection ?? [])].flatMap((record: EventRecord) => record.toFullCalendar?.() ?? []);
  const occurrences = [...(eventOccurrenceCollection ?? [])].flatMap(record => convert?.call(record) ?? []);
  return [...events, ...occurrences.map(entry => ({ ...entry, isOccurrence: true }))];
}
