/*
 * Sets the rules for events, bookings and the records around them: computed fields, filters, what
 * answers hold back, and what happens around a save or a delete. The hooks of a save get a change
 * with the new values and the row as it was before, so that beforeSave can refuse or alter the
 * values and afterSave can act on the difference. The attendee count, a resident's attendance and
 * the booked events they find are all drawn from the bookings table.
 */
import { isGoing } from '../../../src/corvanta/values';
import { timestampOf, yearFirst, type EntityName } from '../../../src/lib/entity';
import type { Row } from '../../database';
import { isRecord } from '../../http/requests';
import { erase, idsIn, keepReserved, pointsAt, type Caller, type Change, type RulesByEntity } from '../../records';
import { anyOf, sql, tableOf } from '../../sql';
import { daysAgo, holdsPlace, isPastPublishDate, isRecent, when } from '../conditions';
import { announce } from '../notifications';
import { isEmployee, type Resident } from '../person';
import { aimAtProperties, respectOthersProperties, stampCreator } from '../publishing';
import { keepPayments } from './bookings/removal';
import { noteBookings, priceThen } from './reports';

const bookings = tableOf('Corvanta.StudentEvent');
/**
 * Refers to the event of the surrounding query, so it works only inside a subquery of one on the
 * events table.
 */
const ofThisEvent = sql`event_id = ${tableOf('Corvanta.Event')}.id`;
const residentName = { member_name: { of: 'student_id', field: 'member_name' } };

export const eventRules: RulesByEntity = {
  'Corvanta.Event': {
    indexes: ['start', '"end"'],
    computed: {
      // A booking without a quantity counts as one ticket: quantities 2 and null make 3. The outer
      // coalesce turns the null sum of no bookings into 0.
      attendee_count: () => sql`SELECT coalesce(sum(coalesce(quantity, 1)), 0) FROM ${bookings} WHERE ${ofThisEvent} AND ${holdsPlace}`,
      // The newest booking decides, since a scalar subquery takes the first row.
      attendance_status: ({ person }) => sql`coalesce((
        SELECT upper(status) FROM ${bookings} WHERE ${ofThisEvent} AND student_id = ${person?.resident?.id} ORDER BY id DESC
      ), 'NOT_GOING')`,
    },
    filters: {
      // An event is found wherever it is offered, not only where it belongs.
      property_id: (ids, { person }) => offeredAt(idsIn(ids), person?.resident),
      portfolio_id: ids => anyOf([pointsAt('Corvanta.Event', 'portfolios', idsIn(ids)), sql`portfolio_id IN ${idsIn(ids)}`]),
      // The reads condition keeps the filter from telling of bookings that the caller may not see.
      student_id: (ids, caller) =>
        sql`id IN (SELECT event_id FROM ${bookings} WHERE student_id IN ${idsIn(ids)} AND ${caller.reads('Corvanta.StudentEvent')})`,
      recent: when(isRecent),
      ended_last_60: when(() => sql`"end" BETWEEN ${daysAgo(60)} AND ${timestampOf()}`),
      past_publish_date: when(isPastPublishDate),
      // Together the two calendar filters find events that overlap the span, not just those that
      // start in it: one from the 3rd to the 5th is found from the 5th to the 9th.
      calendarStart: day => sql`is_library IS NOT 1 AND "end" >= ${yearFirst(day)}`,
      // Without date() an event at 10:00 on the last day would compare as later than that day and
      // drop out.
      calendarEnd: day => sql`is_library IS NOT 1 AND date(start) <= ${yearFirst(day)}`,
    },

    /** `students` would name those who wait or were removed too. Residents get the others by asking for the event's residents. */
    answer(events, { mayDoAnything, person }) {
      if (mayDoAnything || isEmployee(person)) return;
      for (const event of events) if (event.students) Object.assign(event, { students: [], _students: [] });
    },

    beforeSave(change, caller) {
      keepReserved(['students', 'student_events', 'posts', 'is_posted_facebook', 'facebook_post_id'], change, caller);
      keepPayments(change, caller);
      stampCreator(change, caller);
      respectOthersProperties('Corvanta.Event', change, caller);
      // A copy comes with the photos of its original, which would lose them.
      if (!change.before && !caller.mayDoAnything) change.values.has_images &&= change.values.has_images.filter((id: number) => !id);
    },
    // announce comes last because it looks up the event's stored propertys to find whom to tell.
    afterSave(change, caller) {
      aimAtProperties('Corvanta.Event', change, caller);
      announce(caller, 'Corvanta.Event', change);
    },
    /** Nobody is reminded of an event that will not take place. */
    beforeDelete({ id }, caller) {
      // Posts about the event that are not scheduled are left alone here.
      const reminders = sql`SELECT id FROM ${tableOf('Corvanta.Post')} WHERE event_id = ${id} AND is_scheduled = 1 AND is_library IS NOT 1`;
      for (const post of caller.database.column(reminders)) erase(caller, 'Corvanta.Post', post);
    },
  },

  'Corvanta.StudentEvent': {
    indexes: ['event_id, status, quantity, student_id', 'student_id, event_id'],
    computed: { ...residentName, ticket_price: () => priceThen },
    // The price is noted for a new booking and when one turns from not going to going. Other saves
    // leave the note as it is, so a later change of the event's price does not reach places
    // already booked.
    afterSave(change, caller) {
      const { id, values, before } = change;
      if (!before || (isGoing(values.status) && !isGoing(before.status))) noteBookings(caller.database, sql`id = ${id}`);
      endWithout('Corvanta.StudentEvent', 'student_id', 'event_id')(change, caller);
    },
    // A row without the key has had its guests withheld; one that has the key, even with null, is
    // left as it is.
    answer: (rows, caller) =>
      addGuestsFirstNames(
        caller,
        rows.filter(row => !('additional_attendees' in row)),
      ),
  },
  'Corvanta.StudentBookEvent': {
    computed: residentName,
    goesWith: ['student_id', 'book_event_id'],
    afterSave: endWithout('Corvanta.StudentBookEvent', 'student_id', 'book_event_id'),
  },
  'Corvanta.Attendee': { goesWith: ['event_id'] },

  'Corvanta.EventSharePostImage': {
    goesWith: ['event_id', 'image'],
    afterSave: endWithout('Corvanta.EventSharePostImage', 'event_id'),
  },
};

/** A resident also finds what they have booked among the events of their house, wherever they or the event have moved since. */
function offeredAt(houses: readonly number[], resident?: Resident) {
  const isOffered = pointsAt('Corvanta.Event', 'propertys', houses);
  // Booked events are added only if the resident's own house is among those asked for; a search in
  // other houses gives just what is offered there.
  if (!resident || !houses.includes(resident.property)) return isOffered;
  const isBooked = sql`student_id = ${resident.id} AND (${holdsPlace} OR status = 'WAITLISTED')`;
  return anyOf([isOffered, sql`id IN (SELECT event_id FROM ${bookings} WHERE ${isBooked})`]);
}

/** A row that was taken out of a record's list belongs to nothing any more. */
function endWithout(name: EntityName, ...ends: string[]) {
  return ({ id, values, before }: Change & { id: number }, caller: Caller) => {
    // The comparison is strict: undefined means that the save did not mention the key, and such a
    // row stays.
    if (ends.some(key => before?.[key] && values[key] === null)) erase(caller, name, id);
  };
}

function addGuestsFirstNames({ database }: Caller, othersBookings: readonly Row[]) {
  if (!othersBookings.length) return;
  // json() fails on malformed text, so json_valid drops those rows first; their bookings end up
  // with null, as do those without guests.
  const rest = sql`FROM ${bookings} WHERE id IN ${othersBookings.map(({ id }) => id)} AND json_valid(additional_attendees)`;
  const guests = new Map(database.tuples([sql`id`, sql`json(additional_attendees)`], rest).map(([id, named]) => [id, [named].flat()]));
  for (const booking of othersBookings) {
    // Last names go no further: a guest with first_name “Ann” and last_name “Lee” is passed on as
    // first_name “Ann” alone.
    const firstNames = guests
      .get(booking.id)
      ?.filter(isRecord)
      .map(({ first_name }) => ({ first_name }));
    booking.additional_attendees = firstNames ? JSON.stringify(firstNames) : null;
  }
}
