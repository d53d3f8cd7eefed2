import { isGoing, superTicketStatusEnum } from '../../../../src/corvanta/values';
import { momentOf, timestampOf } from '../../../../src/lib/entity';
import type { Row } from '../../../database';
import { Problem } from '../../../problem';
import type { Server } from '../../../server';
import { sql, tableOf } from '../../../sql';
import type { Resident } from '../../person';
import { publishedTo } from '../../scopes';

const { WAITLISTED, REMOVED, NOT_GOING } = superTicketStatusEnum;

/** Where one resident stands with one event, and what they may do about it. Asking for what is so already changes nothing. */
export class Attendance {
  readonly event: Row;
  private readonly booking?: Row;

  constructor(
    private readonly server: Server,
    readonly resident: Resident,
    eventId: unknown,
  ) {
    const { database } = server;
    const [id] = database.column(sql`
      SELECT id FROM ${tableOf('Corvanta.Event')} WHERE id = ${Number(eventId) || 0} AND ${publishedTo(resident, 'Corvanta.Event')}`);
    if (!id) throw new Problem(404, 'This event is no longer offered.');
    this.event = server.records('Corvanta.Event').get(id);
    // One that was paid for and given back is left as it is: nothing else tells of that payment.
    this.booking = database.get(sql`
      SELECT * FROM ${tableOf('Corvanta.StudentEvent')} WHERE event_id = ${id} AND student_id = ${resident.id}
        AND (status IS NOT ${NOT_GOING} OR transaction_id IS NULL) ORDER BY id DESC`);
  }

  joinWaitlist() {
    if (this.status === WAITLISTED) return;
    this.refuseGoingOrRemoved();
    if (!this.event.has_waitlist) refuse('This event has no waiting list.');
    // Those who wait may book after the deadline, so the list must not be a way around it.
    if (this.placesLeft) refuse('There are places left, so there is no need to wait.');
    this.store({ status: WAITLISTED, waitlist_join: timestampOf() });
  }

  leaveWaitlist() {
    if (isGoing(this.status)) refuse('You have a place at this event already.');
    if (this.status === WAITLISTED) this.store({ status: NOT_GOING, waitlist_join: null });
  }

  /** The booking stays, since it may tell of a payment. */
  leaveEvent() {
    if (this.status === NOT_GOING) return;
    if (!isGoing(this.status)) refuse('You have no place at this event.');
    if (this.isPastDeadline) refuse('The RSVP deadline has passed, so you can no longer leave this event.');
    this.store({ status: NOT_GOING });
  }

  refuseUnlessBookable(tickets: number) {
    this.refuseGoingOrRemoved();
    const mayComeLate = this.status === WAITLISTED && !isPast(this.event.start);
    if (this.isPastDeadline && !mayComeLate) refuse('Bookings for this event have closed.');
    if (!this.placesLeft) refuse('This event is full.');
    if (tickets > this.placesLeft) refuse(this.placesLeft === 1 ? 'Only 1 place is left.' : `Only ${this.placesLeft} places are left.`);
  }

  /** A resident has one booking for an event, however often they come and go, beside those that they have paid for and given back. */
  store(values: Row) {
    const whose = { event_id: this.event.id, student_id: this.resident.id };
    return this.server.records('Corvanta.StudentEvent').store({ ...whose, ...values }, this.booking?.id);
  }

  private get status(): string {
    return this.booking?.status?.toUpperCase() ?? NOT_GOING;
  }
  private get placesLeft() {
    return Math.max(0, (this.event.ticket_count ?? Infinity) - this.event.attendee_count);
  }
  private get isPastDeadline() {
    return isPast(this.event.rsvp_deadline ?? this.event.start);
  }

  private refuseGoingOrRemoved() {
    if (isGoing(this.status)) refuse('You have a place at this event already.');
    if (this.status === REMOVED) refuse('You have been removed from this event.');
  }
}

const isPast = (time: string) => Number(momentOf(time)) <= Date.now();

function refuse(message: string): never {
  throw new Problem(409, message);
}
