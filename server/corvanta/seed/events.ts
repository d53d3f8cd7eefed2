/*
 * Fills the seeded world with events, bookings, photos and a calendar for each house, at dates
 * counted from today. `seedEvents` draws up plans, `seedEvent` stores each one and passes
 * published events to `seedBookings`, which chooses the residents and lets `seedBooking` write the
 * rows. Houses, their residents and the corporate manager must be in the world beforehand. Every
 * draw comes from the same `chance`, so adding or moving one changes the results of those after
 * it.
 */
import type { TicketStatus } from '../../../src/corvanta/values';
import type { Row } from '../../database';
import { always } from '../../sql';
import { noteBookings } from '../events/reports';
import { at, minutesAgo } from './clock';
import { someFirstName, someLastName } from './names';
import { ideas, type Idea } from './programme';
import type { House, World } from './world';

interface Plan {
  idea: Idea;
  days: number;
  /** The share of the places that is taken. */
  fill?: number;
  /** The booking of the first resident of the house, who can sign in as resident@example.com. */
  own?: TicketStatus;
  /**
   * Spread last over the computed values, so they also replace random ones such as `has_waitlist`.
   */
  values?: Row;
}

/**
 * The dinner is kept out of the draw for single houses, because it is held for all houses of a
 * portfolio together.
 */
const { dinner, ...houseIdeas } = ideas;

/** The coming days at the first house: one event in each state that a resident or a member of staff can meet. */
const showcase: Plan[] = [
  { idea: ideas.swap, days: -4, fill: 0.7, own: 'GOING', values: { shared_on_mobile_app: 1 } },
  { idea: ideas.film, days: 2, fill: 0.6 },
  { idea: ideas.swim, days: 3, fill: 0.6, own: 'GOING' },
  { idea: ideas.dumplings, days: 6, fill: 1, own: 'WAITLISTED', values: { has_waitlist: 1 } },
  { idea: ideas.trivia, days: 8, fill: 1, values: { has_waitlist: 0 } },
  { idea: ideas.plants, days: 10, fill: 0.3 },
  { idea: ideas.futsal, days: 12, fill: 1, values: { has_waitlist: 1 } },
  { idea: ideas.swap, days: 16, values: { is_published: 0 } },
  { idea: ideas.film, days: 23, fill: 0, values: { schedule_publish: 1 } },
];

/** Ten months back and two ahead. */
export function seedEvents(world: World) {
  const { seed, chance, houses, corporateManager } = world;
  const ofHeadOffice = { corporate_manager_id: corporateManager };
  for (const house of houses) {
    const isFirst = house === houses[0];
    const plans = isFirst ? [...showcase] : [];
    // Events follow each other at gaps of 5 to 11 days. The first house skips days -6 to 25, which
    // the showcase covers: day 12 is dropped there, day 30 is not.
    for (let days = chance.between(-305, -298); days < 60; days += chance.between(5, 11)) {
      if (!isFirst || days < -6 || days > 25) plans.push({ idea: chance.pick(Object.values(houseIdeas)), days });
    }
    const has_events = plans.map(plan => seedEvent(world, [house], plan, { property_id: house.id, pelbrook_staff_id: house.host }));
    seed.insert('Corvanta.Calendar', { name: `${house.name} events`, property_id: house.id, has_events });
  }
  for (const portfolio_id of new Set(houses.map(({ portfolio }) => portfolio))) {
    const own = houses.filter(({ portfolio }) => portfolio === portfolio_id);
    const values = { venue: `${own[0]!.town} town hall` };
    for (const days of [-255, -165, -45, 14]) seedEvent(world, own, { idea: dinner, days, values }, { portfolio_id, ...ofHeadOffice });
  }
  for (const idea of Object.values(houseIdeas)) {
    seed.insert('Corvanta.Event', { ...valuesOf(world, idea, -300), is_library: 1, is_published: 0, ...ofHeadOffice });
  }
  // Has to wait until all bookings are stored; `always` puts no limit on the events it covers.
  noteBookings(seed.database, always);
}

/**
 * For an event in 10 days, the deadline is day 9, publishing day 3 and creation day -11. For one
 * in 30 days, creation would fall on day 9, so the minimum holds it at day -2.
 */
function valuesOf({ picture }: World, idea: Idea, days: number) {
  const asks = Number(Boolean(idea.custom_question));
  return {
    ...idea,
    feature_image: picture(idea.picture),
    start: at(days, idea.time),
    end: at(days, idea.time, idea.minutes),
    rsvp_deadline: at(days - 1, idea.time),
    publish_date: at(days - 7, idea.time),
    max_tickets: idea.ticket_price ? 4 : 1,
    custom_question_required: asks,
    custom_answer_required: asks,
    is_published: 1,
    created: at(Math.min(days - 21, -2), '11:00'),
  };
}

function seedEvent(world: World, houses: readonly House[], plan: Plan, owner: Row) {
  const { seed, chance } = world;
  const { idea, days } = plan;
  const values: Row = {
    ...valuesOf(world, idea, days),
    ...owner,
    propertys: houses.map(({ id }) => id),
    portfolios: [houses[0]!.portfolio],
    has_waitlist: Number(chance.happens(0.5)),
    is_published: Number(days < 35),
    shared_on_mobile_app: Number(chance.happens(0.3) && days < 0),
    ...plan.values,
  };
  // Falsy unless the event is shared; otherwise the day after it, which also dates the photo and
  // the change.
  const sharedAt = values.shared_on_mobile_app && at(days + 1);
  const id = seed.insert(
    'Corvanta.Event',
    sharedAt ? { ...values, post_summary: idea.review, shared_on_website: 1, modified: sharedAt } : values,
  );
  if (sharedAt) seed.insert('Corvanta.EventSharePostImage', { event_id: id, image: values.feature_image, created: sharedAt });
  if (values.is_published) seedBookings(world, houses, plan, { ...values, id });
  return id;
}

function seedBookings(world: World, houses: readonly House[], plan: Plan, event: Row) {
  const { chance } = world;
  const { idea, days } = plan;
  // Past events fill from 40 to 95 percent, coming ones from 10 to 70. A planned fill of 0 is
  // kept, because `??` replaces only a missing value.
  const fill = plan.fill ?? (days < 0 ? 0.4 + chance.next() * 0.55 : 0.1 + chance.next() * 0.6);
  // The first resident stays out of the random queue, so they cannot get a second booking beside
  // the one in `own`.
  const [first, ...others] = houses.flatMap(({ residents }) => residents);
  const book = (student_id: number, booking: Row) => seedBooking(world, plan, { event_id: event.id, student_id, ...booking });
  // Three more than there are places, so that a full event still has people for the waiting list.
  // The loop relies on enough other residents, since `pop` on an empty queue gives undefined.
  const queue = chance.some(others, idea.ticket_count + 3);
  let left = Math.round(idea.ticket_count * fill);
  while (left > 0) {
    // With 20 places and a fill of 0.6, 12 are to go; a double booking for the last one is cut to
    // a single.
    const quantity = Math.min(left, idea.ticket_price && chance.happens(0.2) ? 2 : 1);
    book(queue.pop()!, { quantity });
    left -= quantity;
  }
  if (fill === 1 && event.has_waitlist) for (const resident of queue.slice(0, 3)) book(resident, { status: 'WAITLISTED' });
  if (!plan.own) return;
  book(first!, { status: plan.own });
  world.seed.insert('Corvanta.StudentBookEvent', { student_id: first, book_event_id: event.id, expired: days < 0 ? 'Yes' : 'No' });
}

function seedBooking({ seed, chance }: World, { idea, days }: Plan, booking: Row) {
  // An event in 3 days was booked 2 to 6 days ago, one held 10 days ago 12 to 16 days ago, between
  // 08:00 and 21:20. Events more than a week ahead get recent bookings instead.
  const created =
    days > 7 ? minutesAgo(chance.between(30, 2000)) : at(Math.min(days, 0) - chance.between(2, 6), '08:00', chance.between(0, 800));
  const someGuest = () => {
    const guest = { first_name: someFirstName(chance), last_name: someLastName(chance) };
    if (days > 0) seed.insert('Corvanta.Attendee', { ...guest, event_id: booking.event_id });
    return guest;
  };
  const isWaiting = booking.status === 'WAITLISTED';
  // The booking is spread last, so a status from the plan beats PAID or GOING. The range for the
  // transaction number gives exactly six digits in base 36, from 100000 to zzzzzz.
  seed.insert(
    'Corvanta.StudentEvent',
    isWaiting
      ? { ...booking, created, waitlist_join: created }
      : {
          status: idea.ticket_price ? 'PAID' : 'GOING',
          created,
          transaction_id: idea.ticket_price ? chance.between(36 ** 5, 36 ** 6 - 1).toString(36) : null,
          custom_answer: idea.custom_question && chance.weighted({ No: 7, Peanuts: 1, 'No pork, please': 1, Vegetarian: 2 }),
          additional_attendees: booking.quantity > 1 ? JSON.stringify([someGuest()]) : null,
          event_sign_in: days < 0 && chance.happens(0.85) ? at(days, idea.time, chance.between(-10, 20)) : null,
          ...booking,
        },
  );
}
