import { dayOf, isOn, timestampOf, type EntityName } from '../../src/lib/entity';
import { sql, tableOf, type Sql } from '../sql';

/** The ids of the records that meet a condition, to stand behind IN. */
export const idsOf = (name: EntityName, where: Sql) => sql`(SELECT id FROM ${tableOf(name)} WHERE ${where})`;

export const daysAgo = (days: number) => timestampOf(new Date(Date.now() - days * 24 * 60 * 60 * 1000));

/** SQL condition on the table of bookings: the booking holds a place. Texts are compared whatever their case. */
export const holdsPlace = sql`status IN ('GOING', 'PAID')`;

/** SQL condition on the table of events: it is not kept back until a later date. */
export const isPastPublishDate = () => sql`(schedule_publish IS NOT 1 OR coalesce(publish_date, '') <= ${timestampOf()})`;
export const isPublishedEvent = () => sql`is_published = 1 AND is_library IS NOT 1 AND ${isPastPublishDate()}`;
/** SQL condition on the table of events: it is to be on boards, which show an event until a day after its end. */
export const isRecent = () => sql`"end" >= ${daysAgo(1)}`;

/** SQL condition on the table of posts: published, no template, and its time has come. */
export const isPublishedPost = () =>
  sql`is_published = 1 AND is_library IS NOT 1 AND (is_scheduled IS NOT 1 OR coalesce(schedule_date, '') <= ${timestampOf()})`;

/** SQL condition on the table of residents: under 18. Without a date of birth they are neither under nor over. */
export function isUnder18() {
  // Tomorrow's day, since who was born on 29 February comes of age on the 28th.
  const now = new Date();
  const tomorrow = dayOf(new Date(now.getFullYear(), now.getMonth(), now.getDate() + 1));
  return sql`dob >= ${`${parseInt(tomorrow) - 18}${tomorrow.slice('YYYY'.length)}`}`;
}

/** A filter that is switched on by 1 or true. */
export const when = (condition: () => Sql) => (value: string) => (isOn(value) || value === 'true' ? condition() : undefined);
