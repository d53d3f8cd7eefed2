/*
 * Works out the figures of an event from its attendee lists, counts the answers to its question
 * and lists its ids. Nothing is kept between renders: the lists are read again each time through
 * `attendeeLists`. Figures and answers wait for `whenLoaded`, while the table of ids needs only
 * the event's properties and is placed at once.
 */
import { html, nothing } from 'lit-html';
import { listOf } from '../../../lib/data';
import { TableView } from '../../../lib/views';
import type { Event } from '../../records';
import type { Property } from '../../places';
import { actionBar } from '../../views/action-bar';
import { priceText } from '../../events/card/wording';
import { isPaid } from '../../values';
import { attendeeLists, isLookedAfter, ticketsOf, type Attendee } from './attendance';
import { AttendeesTab } from './attendees-tab';
import { closeAction } from './given';

/** The "Report" tab: the event in numbers, the answers to its question, and its ids at each property. */
export class CorvantaMainEventsTileEventReportPanelView extends AttendeesTab {
  override template() {
    const event = this.model;
    const { GOING } = attendeeLists(event);
    return html`
      <div class="panel-body stack event-report" tabindex="0">
        <div>${this.heading()}</div>
        ${this.whenLoaded(() => [this.numbers(), this.elsewhere(GOING, 'They are not counted here.'), answers(event, GOING)])}
        ${this.place('ids', () => new CorvantaMainEventsTileEventPropertyIdListView(event))}
      </div>
      ${actionBar([closeAction(this.options.page)])}`;
  }

  /**
   * Only paid bookings of those who are going add to the ticket value; waitlisted and removed
   * residents are merely counted.
   */
  private numbers() {
    const event = this.model;
    const { GOING, WAITLISTED, REMOVED } = attendeeLists(event);
    const paid = GOING.filter(({ booking }) => isPaid(booking.get('status')));
    // The price noted on the booking comes before the event's present one, and a noted 0 counts as
    // a price. With 2 paid tickets noted at 10.50 and 1 without a price at an event that costs 12,
    // the income is 21 + 12 = 33.
    const priceOf = ({ booking }: Attendee) => booking.get('ticket_price') ?? event.get('ticket_price') ?? 0;
    const income = paid.reduce((sum, attendee) => sum + ticketsOf([attendee]) * priceOf(attendee), 0);
    // The rows appear in the order of these keys. Without income the spread adds no row. Rounding
    // to cents removes what adding fractions leaves: 0.30000000000000004 becomes 0.3.
    const numbers = {
      'Residents going': GOING.length,
      'Checked in': GOING.filter(({ booking }) => booking.get('event_sign_in')).length, // Their guests are not counted at the door.
      Tickets: ticketsOf(GOING),
      Waitlisted: WAITLISTED.length,
      Removed: REMOVED.length,
      ...(income > 0 && { 'Ticket value': priceText(Math.round(income * 100) / 100) }),
    };
    return html`<dl>${Object.entries(numbers).map(([name, value]) => html`<div><dt>${name}</dt><dd>${value}</dd></div>`)}</dl>`;
  }
}

/** Equal answers stand together, the most frequent first. */
function answers(event: Event, attendees: readonly Attendee[]) {
  const question = event.get('custom_question');
  const counts = new Map<string, number>();
  // Answers are trimmed, and missing or blank ones drop out through the empty array. Case still
  // matters: "Yes" and "yes" are counted apart.
  for (const answer of attendees.flatMap(({ booking }) => booking.get('custom_answer')?.trim() || []))
    counts.set(answer, (counts.get(answer) ?? 0) + 1);
  // Where "Can you swim?" has only good answers, staff must know that there may be others.
  const isPartial = question && !attendees.every(isLookedAfter);
  // With no answers at all the question is still shown if some may be missing, so that the note
  // below has its heading. An empty attendee list is not partial, since `every` holds for it.
  if (!counts.size && !isPartial) return nothing;
  // The sort is stable, so equal counts keep the order in which they were first met: Yes 1, No 3,
  // Maybe 1 becomes No, Yes, Maybe.
  const inOrder = [...counts].sort(([, one], [, other]) => other - one);
  return html`
    <h3>${question}</h3>
    <ul>${inOrder.map(([answer, count]) => html`<li><span>${answer}</span> <b>${count}</b></li>`)}</ul>
    ${isPartial ? html`<p class="notes">Answers of guests from other houses are missing here: ask their staff or head office.</p>` : nothing}`;
}

/**
 * One row for each property of the event, or an empty table if it has none. For event 12 at
 * property 5 the last column reads "e-12p-5".
 */
class CorvantaMainEventsTileEventPropertyIdListView extends TableView<Property> {
  constructor(event: Event) {
    super({
      collection: listOf('Corvanta.Property', event.related('propertys')?.models ?? []),
      columns: {
        'Property Name': property => property.displayText,
        'Property ID': ({ id }) => `property-${id}`,
        'Unique ID': ({ id }) => `e-${event.id}p-${id}`,
      },
    });
  }
}
