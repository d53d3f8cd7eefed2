// Events, their reminders, and who comes.
import { expect } from 'vitest';
import { bookButton, situationOf } from '../../../../src/corvanta/events/card/booking';
import { dropReminders, followPublishing, scheduledPosts, updateReminder } from '../../../../src/corvanta/events/reminders';
import '../../../../src/corvanta/model';
import { isGoing, type TicketStatus } from '../../../../src/corvanta/values';
import { recordOf } from '../../../../src/lib/data';
import { timestampOf } from '../../../../src/lib/entity';
import type { Row } from '../../../database';
import { at } from '../../seed/clock';
import { addressOf } from '../small-firm';
import { canSignIn, hasResidentsApp, office, type Booking, type Firm, type Gathering, type Person } from '.';

const actions = '/custom/corvanta/corvantaevent';

export const isWaiting = (status?: TicketStatus) => status === 'WAITLISTED';
export const bookingOf = (event: Gathering, person: Person) => event.bookings.findLast(booking => booking.person === person);
/** How many places are taken, and what was paid for them: in all, or what counts for one of the houses that share the event. */
export function bookedFor({ bookings, propertys }: Gathering, only?: number) {
  const counts = ({ house }: Booking) => !only || only === (propertys.includes(house) ? house : Math.min(...propertys));
  const held = bookings.filter(booking => isGoing(booking.status) && counts(booking));
  return [held.reduce((sum, { count }) => sum + count, 0), held.reduce((sum, { paid }) => sum + paid, 0)] as const;
}

/** The times of an event. After the deadline, only those who wait can get a place. */
export function evening(firm: Firm) {
  const days = firm.below(80) + 1;
  return { start: at(days, '19:00'), end: at(days, '22:00'), rsvp_deadline: at(days - firm.below(9), '19:00') };
}
export const price = (firm: Firm) => firm.pick([0, 7.5, 20]);

/** By head office, or by one of the staff for houses that they look after. */
export async function announce(firm: Firm, author?: Person) {
  const houses = author ? firm.housesOf(author) : firm.houses.map(({ id }) => id);
  const propertys = firm.pick([[firm.pick(houses)], houses]);
  const values = { name: firm.word(), ...evening(firm), ticket_price: price(firm), ticket_count: 2, is_published: 1, propertys };
  const more = { max_tickets: 3, has_waitlist: 1, feature_image: firm.server.records('Core.Image').first()!.id };
  const { id } = await firm.ask(author?.email ?? office, 'POST', addressOf('Event'), { ...values, ...more });
  firm.events.push({ id, ...values, author: author?.PelbrookStaff, bookings: [] });
  await followPublishing(await onScreen(firm, firm.events.at(-1)!, author?.email));
  await book(firm);
}
export const announceAsStaff = (firm: Firm) =>
  announce(firm, firm.pick(firm.having('PelbrookStaff').filter(one => canSignIn(one) && !one.CorporateManager && !one.Administator)));

/** The event as somebody has it before them. What their screens do after a save is done here too. */
function onScreen({ site }: Firm, { id }: Gathering, email = office) {
  site.as(email);
  return recordOf('Corvanta.Event', { id }).fetch({ expand: ['feature_image', 'propertys', 'portfolios'] });
}
/** Head office changes all events, and staff their own, as long as they look after one of its houses. */
export function mayChange(firm: Firm, person: Person, { author, propertys }: Gathering) {
  const isTheirs = !!author && author === person.PelbrookStaff;
  const houses = firm.housesOf(person);
  return (
    !!(person.CorporateManager || person.Administator) ||
    (isTheirs && (!propertys.length || propertys.some((id: number) => houses.includes(id))))
  );
}
export async function publish(firm: Firm, is_published: 0 | 1) {
  const event = firm.event();
  if (event.is_published === is_published) return;
  await firm.save('Event', event, { is_published });
  await followPublishing(await onScreen(firm, event));
  event.isReminded = false;
}
export async function change(firm: Firm, event: Gathering, values: Row) {
  const [before, { start, propertys }] = [await onScreen(firm, event), event];
  await firm.save('Event', event, values);
  await updateReminder(await onScreen(firm, event), before);
  if (start !== event.start || propertys.join() !== event.propertys.join()) event.isReminded = false;
}
export async function cancel(firm: Firm) {
  const event = firm.event();
  const reminders = await scheduledPosts(await onScreen(firm, event));
  await firm.ask(office, 'DELETE', addressOf('Event', event.id));
  await dropReminders(reminders);
  firm.events.splice(firm.events.indexOf(event), 1);
}

/** The events that a resident's app shows. */
export function boardOf(firm: Firm, { email, Student }: Person): Promise<Row[]> {
  const query = `CorvantaEvent_property_id=${Student!.property_id}&CorvantaEvent_is_published=1&past_publish_date=1&expand=attendance_status&sort=id`;
  return firm.ask(email, 'GET', `${addressOf('Event')}?${query}`);
}
/** Some residents press what their cards of an event offer: of the newest, or of one where a place may have come free. */
export async function book(firm: Firm, event = firm.events.at(-1)!) {
  for (const person of firm.some(firm.people.filter(hasResidentsApp))) {
    const shown = (await boardOf(firm, person)).find(({ id }) => id === event.id);
    if (!shown) continue;
    const card = recordOf('Corvanta.Event').set(shown, { fromServer: true });
    const { press } = bookButton(situationOf(card));
    if (press === 'trigger:startEventTransaction') await pay(firm, event, person, Math.min(firm.below(3) + 1, card.placesLeft));
    if (press === 'trigger:joinWaitlist') {
      await firm.ask(person.email, 'POST', `${actions}/joinWaitlist/${event.id}`);
      note(event, { person, status: 'WAITLISTED', count: 1, paid: 0, house: person.Student!.property_id });
    }
  }
}
async function pay(firm: Firm, event: Gathering, person: Person, count: number) {
  const [paid, nonce] = [event.ticket_price * count, `stand-in-accepted-${firm.word()}`];
  const order = { event_id: event.id, 'order[ticket_count]': count, 'order[total]': paid, 'payload[nonce]': nonce };
  const { message } = await firm.ask(person.email, 'POST', `${actions}/submitPayment`, order);
  expect(message, 'the booking is refused').toBeUndefined();
  note(event, { person, status: paid ? 'PAID' : 'GOING', count, paid, house: person.Student!.property_id });
}
/** A new booking takes the place of the former one, unless that was paid for. */
function note(event: Gathering, booking: Booking) {
  event.bookings = [...event.bookings.filter(({ person, paid }) => person !== booking.person || paid), booking];
}

/** What somebody with the app has at an event that can still be left. */
function bookingWith(firm: Firm, has: (status: TicketStatus) => boolean) {
  const coming = firm.events.filter(event => event.is_published && event.rsvp_deadline > timestampOf());
  const bookings = coming.flatMap(event => event.bookings.map(booking => ({ event, booking, person: booking.person! })));
  return firm.pick(bookings.filter(({ booking, person }) => has(booking.status) && hasResidentsApp(person)));
}
export async function leave(firm: Firm) {
  const { event, booking, person } = bookingWith(firm, isGoing);
  await firm.ask(person.email, 'POST', `${actions}/leaveEvent/${event.id}`);
  booking.status = 'NOT_GOING';
  await book(firm, event);
}
export async function waitNoLonger(firm: Firm) {
  const { event, booking, person } = bookingWith(firm, isWaiting);
  await firm.ask(person.email, 'POST', `${actions}/leaveWaitlist/${event.id}`);
  booking.status = 'NOT_GOING';
}
export async function removeGuest(firm: Firm) {
  const { event, booking, person } = bookingWith(firm, status => isGoing(status) || isWaiting(status));
  await firm.ask(office, 'POST', `${actions}/removeResidentFromEvent`, { student_id: person.Student!.id, event_id: event.id });
  booking.status = 'REMOVED';
  await book(firm, event);
}
