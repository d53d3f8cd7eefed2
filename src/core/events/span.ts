import { date, momentOf, time, type Row } from '../../lib/entity';

/** The fields that say when an event, or one occurrence of it, takes place. */
export const spanFields = {
  start_date: date({ dayFirst: true, label: 'Start Date' }),
  end_date: date({ dayFirst: true, label: 'End Date' }),
  start_time: time({ label: 'Start Time' }),
  end_time: time({ label: 'End Time' }),
};

/** Refuses an end before the start. Without an end date the span lies within one day. */
export const spanChecks = {
  end_date: ({ start_date, end_date }: Row) =>
    Number(momentOf(end_date)) < Number(momentOf(start_date)) && 'End Date must not be before Start Date',

  end_time({ start_date, end_date, start_time, end_time, is_full_day_event }: Row) {
    const isOneDay = !end_date || Number(momentOf(end_date)) === Number(momentOf(start_date));
    return isOneDay && !is_full_day_event && minutesOf(end_time) < minutesOf(start_time) && 'End Time must not be before Start Time';
  },
};

/** Not a number for what is no time, so that no comparison holds. */
function minutesOf(time: unknown) {
  const [hours, minutes] = String(time).split(':');
  return Number(hours) * 60 + Number(minutes);
}
