/*
 * Defines a small Diary model and builds the options that start a calendar on it. Duty and Turn
 * records hold no name or times of their own: both point through `event_id` to an Event, and
 * `toFullCalendar` reads them from there. `diary()` first puts its rows in memory, then returns
 * blank lists of the same two kinds along with the record classes.
 */
import type { CalendarOptions, EventRecord } from '../lib/calendar';
import { AnyRecord, behave, blank, draft } from '../lib/data';
import { date, dayOf, define, entity, entityOf, flag, isOn, longText, momentOf, number, one, text, time } from '../lib/entity';
import type { EntityName } from '../lib/entity';
import { keepInMemory } from './memory';

// A host for the calendar that exists only here. It stays out of the types, so that no screen can name it.
const named = (name: string) => `Diary.${name}` as EntityName;
const onAnEvent = () =>
  entity({ fields: { event_id: one(named('Event'), { owned: true, far: false }), diary_id: number() }, admin: false });

define('Diary', {
  Event: entity({
    fields: {
      name: text({ required: true }),
      description: longText(),
      start_date: date({ required: true }),
      end_date: date({ required: true }),
      start_time: time(),
      end_time: time(),
      is_full_day_event: flag(),
      is_recurring: flag(),
    },
    admin: false,
  }),
  Duty: onAnEvent(),
  Turn: onAnEvent(),
});

/** The day of that number in the present month. */
export const dayOfMonth = (day: number) => dayOf(new Date(new Date().getFullYear(), new Date().getMonth(), day));

class Duty extends AnyRecord implements EventRecord {
  toFullCalendar() {
    const core = this.related('event_id') as AnyRecord;
    // Date and time are joined into one string before parsing, as in "<date> 10:00:00". A missing
    // time counts as midnight.
    const [start, end] = ['start', 'end'].map(side => momentOf(`${core.get(`${side}_date`)} ${core.get(`${side}_time`) || '00:00'}`));
    return { id: this.id!, title: core.text('name'), start, end, allDay: isOn(core.get('is_full_day_event')) };
  }

  customEventStuctureForDisplay() {}
}
class Turn extends Duty {}

for (const [name, own] of Object.entries({ Duty, Turn })) {
  // Turn inherits from Duty, so each prototype gets its own `entity`; otherwise Turn would go by
  // Duty's.
  Object.assign(own.prototype, { entity: entityOf(named(name)) });
  behave(named(name) as never, own as never);
}

/**
 * One number stands for both ends: `[9]` lasts one day, `[16, 18]` three. `more` is spread last,
 * so it can replace the default times as well as add fields.
 */
const row = (id: number, name: string, [first, last = first]: [number, number?], more = {}) => ({
  id,
  event_id: id,
  _event_id: { id, name, start_date: dayOfMonth(first), end_date: dayOfMonth(last), start_time: '10:00:00', end_time: '11:30:00', ...more },
});

export function diary(): Omit<CalendarOptions, 'tileRegion'> {
  const monthly = { is_recurring: 1, recurringType: '2' };
  keepInMemory({
    'Diary.Duty': [
      row(1, 'Fire drill', [9], { description: 'Meet at the gate.' }),
      row(2, 'Room checks', [16, 18], { is_full_day_event: 1 }),
    ],
    'Diary.Turn': [row(1, 'Team meeting', [23], monthly)],
  });
  return {
    model: draft('Diary', { fields: { id: number(), name: text() } }, { id: 7, name: 'Duty roster' }),
    fetchCalendarOnStart: false,
    pluginCalendarIdAttr: 'diary_id',
    collection: blank.list(entityOf(named('Duty'))),
    eventOccurrenceCollection: blank.list(entityOf(named('Turn'))),
    eventModel: Duty,
    eventOccurrenceModel: Turn,
    filterModel: draft('DiaryFilter', { fields: { start_date: date() } }).constructor as new () => AnyRecord,
  };
}
