import { recordAt } from '../../../lib/data';
import type { Id } from '../../../lib/entity';
import { isSignedIn } from '../../../lib/session';
import type { TileApplication } from '../../../lib/shell';
import { busy } from '../../../lib/views';
import { getAttendeesFromEvent, joinWaitlist, leaveEvent, leaveWaitlist, startEventTransaction, submitNonce } from '../../bookings';
import type { Event } from '../../records';
import { refreshSharedState, shared } from '../../state';
import { EventSnippets } from '../../views';
import { CorvantaMainEventsTileDetailsSidePanelView as EventCard } from '../../events/card';

const bookingCalls = { startEventTransaction, joinWaitlist, leaveWaitlist, leaveEvent };

/** One run of the tile: it carries out what the cards ask for, and remembers what its screens share. */
export class Stream {
  /** The cards that stand open, also after a look at who is going. */
  private readonly opened = new Set<Event>();
  private readonly attendeeRequests = new Map<Event, Promise<unknown>>();
  /** The event that the person has just looked at on a screen of its own. */
  lastVisited?: Event;

  constructor(readonly vent: TileApplication) {}

  listen() {
    const { vent } = this;
    for (const [name, call] of Object.entries(bookingCalls)) {
      vent.on(`trigger:${name}`, (event: Event, pressed?: Element) => busy<unknown>(pressed, () => call(vent, event)));
    }
    vent.on('trigger:submitNonce', submitNonce.bind(null, vent));
    vent.on('trigger:getAttendees', this.loadAttendees, this);
    vent.on('trigger:paymentReceived', () => this.attendeeRequests.clear());
    vent.on('trigger:viewAttendees', (event: Event) => vent.navigate(`event/${event.id}/attendees`));
    vent.on('trigger:refreshApplication', () => busy(null, () => this.refresh()));
    vent.on('trigger:showEventList', () => vent.navigate('', { replace: true }));
  }

  /** The board's own record, so that a booking shows on every screen. The board takes up an event that has come out since it was fetched. */
  async event(id: Id) {
    const { currentEvents } = shared;
    const event =
      currentEvents.get(id) ??
      (await recordAt('Corvanta.Event', id).fetch({ expand: ['feature_image', 'has_images', 'attendance_status'] }));
    if (!currentEvents.get(event.id)) currentEvents.add(event);
    return (this.lastVisited = currentEvents.get(event.id)!);
  }

  /** Staff have the events of their calendar in the same list, drafts among them. */
  cards(filter = (_event: Event) => true) {
    const isListed = (event: Event) => event.isShown && filter(event);
    return new EventSnippets({ collection: shared.currentEvents, filter: isListed, card: event => this.card(event) });
  }

  /** Once for each run of the tile, and again after the person has booked. */
  loadAttendees(event: Event, force = false) {
    if (force || !this.attendeeRequests.has(event)) this.attendeeRequests.set(event, this.askWhoGoes(event));
    return this.attendeeRequests.get(event)!;
  }

  /** An event without attendees may also be one whose answer did not arrive, so the next screen asks again. */
  private async askWhoGoes(event: Event) {
    await getAttendeesFromEvent(event, true);
    if (!event.related('students')?.length) this.attendeeRequests.delete(event);
  }

  card(event: Event) {
    const card = new EventCard({ model: event, vent: this.vent, isSnippet: !this.opened.has(event), isLoggedOut: !isSignedIn() });
    return card.on('toggle', (isOpen: boolean) => (isOpen ? this.opened.add(event) : this.opened.delete(event)));
  }

  /** Who goes to an event is asked anew too: at once for the open cards, for the others when they are opened. */
  async refresh() {
    await refreshSharedState();
    this.attendeeRequests.clear();
    await Promise.all([...this.opened].map(event => this.loadAttendees(event)));
  }
}
