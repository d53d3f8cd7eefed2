import { AnyRecord } from '../data';
import { dayOf, isOn, timestampOf, type Row } from '../entity';
import type { Span } from './widget/settings';

export const RecurringTypeEnum = [
  { value: '0', option: 'Daily' },
  { value: '1', option: 'Weekly' },
  { value: '2', option: 'Monthly' },
  { value: '3', option: 'Yearly' },
];

/** The name, dates and times that belong to a host's event. `isRecurring` is the host's to set. */
export function coreEventOf(record: AnyRecord): (AnyRecord & { isRecurring?: boolean }) | undefined {
  const core = record.related('event_id');
  return core instanceof AnyRecord ? core : undefined;
}

export function isRecurring(record: AnyRecord | undefined) {
  const core = record && coreEventOf(record);
  return !!core?.isRecurring || isOn(core?.get('is_recurring'));
}

/**
 * For a form that is about to check an event. One that is given a pattern repeats, and one that loses it no longer does. Whoever only says
 * that it repeats is asked how: it would take place once.
 */
export function repeatByPattern(event: AnyRecord) {
  const pattern = event.related('recurring_pattern_id') as AnyRecord | null;
  const isWithout = !pattern && !event.get('recurring_pattern_id');
  const changed = event.changedKeys();
  const isAsked = isWithout && changed.includes('is_recurring') && isOn(event.get('is_recurring'));
  event.checks = () => (isAsked ? { recurring_pattern_id: 'Please add the pattern by which the event repeats' } : undefined);
  if (pattern?.isNew()) event.set({ is_recurring: 1 });
  else if (isWithout && !isAsked && changed.includes('recurring_pattern_id')) event.set({ is_recurring: 0 });
}

/** The fields for a span of the calendar. Whole days end there at the next midnight, and here on the last of them. */
export function timesOf({ start, end, allDay }: Span & { allDay?: boolean }): Row {
  const last = allDay ? new Date(Number(end) - 1000) : end;
  const timeOf = (moment: Date) => timestampOf(moment).slice(11);
  const times = { start_date: dayOf(start), start_time: timeOf(start), end_date: dayOf(last), end_time: timeOf(last) };
  return allDay ? { ...times, is_full_day_event: 1 } : times;
}

/** Stored values under the names that the form has for them. */
export const formValuesOf = (stored: Row): Row => ({
  AllDay: Number(isOn(stored.is_full_day_event)),
  EventDescription: stored.description ?? '',
  recurringType: stored.recurringType ?? repeatTypeOf(stored._recurring_pattern_id) ?? 1,
});

function repeatTypeOf(pattern?: Row | null) {
  const stored = pattern instanceof AnyRecord ? pattern.get('recurring_type') : pattern?.recurring_type;
  return RecurringTypeEnum.find(({ option }) => option.toLowerCase() === stored)?.value;
}

/** Gives a repeating event the pattern that was chosen in its form. One that was not fetched stays as it is: the form has not shown it. */
export function repeatAsChosen(event: AnyRecord) {
  const chosen = RecurringTypeEnum.find(({ value }) => value === String(event.get('recurringType')));
  if (!chosen || !isOn(event.get('is_recurring')) || !event.entity.fields.recurring_pattern_id) return;
  const recurring_type = chosen.option.toLowerCase();
  const pattern = event.related('recurring_pattern_id');
  if (pattern instanceof AnyRecord) pattern.set({ recurring_type });
  else if (!event.get('recurring_pattern_id')) event.set({ _recurring_pattern_id: { recurring_type } });
}

/** Entered values under the names of the stored fields. A form of the host's own may have neither of the two. */
export const storedValuesOf = (entered: Row): Row => ({
  ...('AllDay' in entered && { is_full_day_event: Number(isOn(entered.AllDay)) }),
  ...('EventDescription' in entered && { description: entered.EventDescription }),
});
