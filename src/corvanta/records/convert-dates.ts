import type { AnyRecord } from '../../lib/data';

/** Puts the dates that may come day-first year-first, for code outside that reads the plain values. `get` answers them so in any case. */
export function convertDates(record: AnyRecord) {
  for (const [key, { dayFirst }] of Object.entries(record.entity.fields)) {
    const date = dayFirst && record.get(key);
    if (date) record.attributes[key] = date;
  }
}
