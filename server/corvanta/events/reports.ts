// What reports tell of events. It stays as it was when residents move or leave, and when an event gets another price.
import { timestampOf } from '../../../src/lib/entity';
import type { Database } from '../../database';
import { pairsOf, pointsAt } from '../../records';
import { column, raw, sql, tableOf, type Sql } from '../../sql';
import { holdsPlace, idsOf, isPublishedEvent } from '../conditions';

const [bookings, residents, events] = (['StudentEvent', 'Student', 'Event'] as const).map(name => tableOf(`Corvanta.${name}`));

/** For each booking: where its resident lived then, and what each ticket cost. */
export const bookedThenTable = 'CREATE TABLE IF NOT EXISTS booked_then (booking INTEGER PRIMARY KEY, house INTEGER, price NUMERIC);';

/** Notes it for these bookings, which have just got their places. */
export const noteBookings = (database: Database, which: Sql) =>
  database.run(sql`
    INSERT OR REPLACE INTO booked_then
    SELECT booking.id, resident.property_id, event.ticket_price FROM (SELECT * FROM ${bookings} WHERE ${which}) booking
    JOIN ${residents} resident ON resident.id = student_id JOIN ${events} event ON event.id = event_id`);

/** What each ticket of a booking cost. */
export const priceThen = sql`SELECT price FROM booked_then WHERE booking = ${bookings}.id`;

/** Leaves a resident's places at past events without a name, for reports to count, while all else about them is deleted. */
export const keepPastPlaces = (database: Database, resident: number) =>
  database.run(sql`
    UPDATE ${bookings} SET student_id = NULL, transaction_id = NULL, custom_answer = NULL, additional_attendees = NULL
    WHERE student_id = ${resident} AND ${holdsPlace} AND event_id IN ${idsOf('Corvanta.Event', sql`start <= ${timestampOf()}`)}`);

/**
 * The events of a property, each with what counts there of its bookings. An event that several properties share counts for each resident
 * where they lived, and for guests from elsewhere at the first property.
 */
export function eventsAt(database: Database, property: number, which: Sql) {
  const { table, own, other } = pairsOf('Corvanta.Event', 'propertys');
  const house = sql`(SELECT house FROM booked_then WHERE booking = place.id)`;
  const countsFor = sql`(
    SELECT ${column(other)} FROM ${raw(table)} WHERE ${column(own)} = event.id
    ORDER BY ${column(other)} IS ${house} DESC, ${column(other)} LIMIT 1)`;
  return database.all(sql`
    SELECT event.*, count(place.id) AS bookings, count(event_sign_in) AS signed_in,
      total(coalesce(quantity, 1)) FILTER (WHERE place.id) AS tickets,
      round(total(coalesce(quantity, 1) * coalesce(price, ticket_price)) FILTER (WHERE status = 'PAID'), 2) AS income
    FROM (
      SELECT id, name, event_categories, start, "end", ticket_price, ticket_count FROM ${events}
      WHERE ${which} AND ${pointsAt('Corvanta.Event', 'propertys', [property])}) event
    LEFT JOIN ${bookings} place ON event_id = event.id AND ${holdsPlace} AND ${countsFor} = ${property}
    LEFT JOIN booked_then ON booking = place.id
    GROUP BY event.id ORDER BY start, event.id`);
}

/** Those that are published, as reports tell of them. */
export const reportedEvents = (database: Database, property: number, which: Sql) =>
  eventsAt(database, property, sql`${isPublishedEvent()} AND ${which}`);
