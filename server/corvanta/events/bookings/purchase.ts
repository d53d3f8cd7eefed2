/*
 * Books an event for a resident from the fields that an app posts, and charges a card if the
 * booking costs something. The ticket count is settled first, because the bookable check, the
 * number of guests and the price all depend on it. What is wrong with the request is thrown by
 * refuse as a Problem with status 422, before the card is charged or the booking stored. The
 * booking is stored after the charge, as PAID and with its transaction id; a free one is stored as
 * GOING with none.
 */
import { mostTicketsInOneBooking, superTicketStatusEnum } from '../../../../src/corvanta/values';
import { check, entityOf } from '../../../../src/lib/entity';
import type { Row } from '../../../database';
import { isRecord } from '../../../http/requests';
import { Problem } from '../../../problem';
import type { Server } from '../../../server';
import type { Attendance } from './attendance';
import { charge } from './cards';

/** Answers the card's transaction; a free booking has none. The card is charged last, when nothing else can stand in the way. */
export function purchase(server: Server, attendance: Attendance, sent: Row) {
  const { event, resident } = attendance;
  const quantity = ticketsOf(sent, event);
  attendance.refuseUnlessBookable(quantity);
  const booking = { quantity, custom_answer: answerOf(sent, event), additional_attendees: guestsOf(sent, quantity - 1) };

  // Rounding takes off what floating point adds: 3 tickets at 1.1 make 3.3000000000000003 dollars,
  // hence 330 cents. A missing or negative price makes the booking free.
  const cents = Math.max(0, centsOf(quantity * (event.ticket_price ?? 0)));
  // A missing total becomes NaN, which equals nothing, so it is refused as well.
  if (cents && centsOf(sent['order[total]']) !== cents) refuse('The price has changed. Nothing was charged; please start again.');
  const card = { nonce: textOf(sent['payload[nonce]']), last4: textOf(sent['payload[details][lastFour]']).slice(-4) };
  const transaction = cents ? charge(server, { ...card, cents, resident, item: `${quantity} × ${event.name}` }) : undefined;

  const { PAID, GOING } = superTicketStatusEnum;
  const status = transaction ? PAID : GOING;
  attendance.store({ ...booking, status, transaction_id: transaction?.id ?? null, event_sign_in: null });
  return transaction;
}

function ticketsOf(sent: Row, event: Row) {
  const tickets = Number(sent['order[ticket_count]']);
  // An event without max_tickets allows one ticket.
  const most = Math.min(event.max_tickets ?? 1, mostTicketsInOneBooking);
  if (Number.isInteger(tickets) && tickets >= 1 && tickets <= most) return tickets;
  return refuse(most === 1 ? 'You can book one ticket.' : `You can book from 1 to ${most} tickets.`);
}

function answerOf(sent: Row, event: Row) {
  const answer = textOf(sent['order[answer]']);
  if (!answer && event.custom_question_required && event.custom_answer_required) refuse('Please answer the question of this event.');
  return answer || null;
}

/** Older apps send no names. */
function guestsOf(sent: Row, expected: number) {
  const given = textOf(sent['order[additional_attendees]']);
  if (!given) return null;
  const guests = listIn(given)
    .filter(isRecord)
    .map(guest => ({ first_name: textOf(guest.first_name), last_name: textOf(guest.last_name) }));
  const isComplete = (guest: Row) => !Object.keys(check(entityOf('Corvanta.Attendee'), guest)).length;
  // The one who books is not among the guests: 3 tickets call for exactly 2 names.
  if (guests.length !== expected || !guests.every(isComplete)) refuse('All attendees must be completed!');
  return JSON.stringify(guests);
}

function listIn(json: string): unknown[] {
  try {
    // A single object becomes a list of one.
    return [JSON.parse(json)].flat();
  } catch {
    return refuse('The names of the attendees could not be read.');
  }
}

const centsOf = (dollars: unknown) => Math.round(Number(dollars) * 100);
const textOf = (value: unknown) => (typeof value === 'string' ? value.trim() : '');

function refuse(message: string): never {
  throw new Problem(422, message);
}
