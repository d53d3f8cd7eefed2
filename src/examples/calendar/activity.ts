/*
 * Turns an activity into entries for the calendar, taking name, dates and times from the Core
 * event it holds. `behave` ties the class to the entity's name.
 */
import type { Entry, EventRecord } from '../../lib/calendar';
import { baseOf, behave, type AnyRecord } from '../../lib/data';
import { isOn, momentOf } from '../../lib/entity';
import '../definitions';

export class Activity extends baseOf('Examples.Activity') implements EventRecord {
  /** One entry for each occurrence that the server has made, or else one for the event. Each opens the whole activity. */
  toFullCalendar(): Entry[] {
    const event = this.related('event_id');
    if (!event) return [];
    const entry = { id: this.id!, title: event.text('name'), allDay: isOn(event.get('is_full_day_event')) || !event.get('start_time') };
    const occurrences = event.related('event_occurrences')?.models ?? [];
    if (!occurrences.length) return [{ ...entry, ...spanOf(event) }];
    // The choice above counts cancelled occurrences too, so an event whose occurrences are all
    // cancelled gives no entries, rather than falling back to its own dates.
    return occurrences.filter(one => one.get('status') !== 'cancelled').map(one => ({ ...entry, ...spanOf(one), editable: false }));
  }

  customEventStuctureForDisplay() {}
}

/**
 * Fills gaps so that an entry has a whole span: without times it runs from 00:00 to 23:59, and
 * without an end date it ends on the day it starts.
 */
const spanOf = (record: AnyRecord) => ({
  start: momentOf(`${record.get('start_date')} ${record.text('start_time') || '00:00'}`),
  end: momentOf(`${record.get('end_date') ?? record.get('start_date')} ${record.text('end_time') || '23:59'}`),
});

behave('Examples.Activity', Activity);

declare module '../../lib/data/types' {
  interface Behaviours {
    'Examples.Activity': Activity;
  }
}
