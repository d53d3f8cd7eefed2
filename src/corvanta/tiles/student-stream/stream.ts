import { recordAt } from '../../../lib/data';
import type { Id } from '../../../lib/entity';
import { isSignedIn } from '../../../lib/session';
import type { TileApplication } from '../../../lib/shell';
import { busy } from '../../../lib/views';
import { device } from '../../../platform/device';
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
  /** The event that the person has just looked at on a screen of its own. */
  lastVisited?: Event;

  constructor(readonly vent: TileApplication) {}

  listen() {
    const { vent } = this;
    for (const [name, call] of Object.entries(bookingCalls)) {
      vent.on(`trigger:${name}`, (event: Event, pressed?: Element) => busy<unknown>(pressed, () => call(vent, event)));
    }
    vent.on('trigger:submitNonce', submitNonce.bind(null, vent));
    vent.on('trigger:getAttendees', askWhoGoes);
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

  /**
   * Staff have the events of their calendar in the same list, drafts among them. Others have those that are out by the server's clock:
   * a newcomer's phone may still be on the time of another country.
   */
  cards(filter = (_event: Event) => true) {
    const isStaff = shared.currentUser && !shared.resident;
    const isListed = (event: Event) => (isStaff ? event.isShown : event.isOffered) && filter(event);
    return new EventSnippets({ collection: shared.currentEvents, filter: isListed, card: event => this.card(event) });
  }

  card(event: Event) {
    const card = new EventCard({ model: event, vent: this.vent, isSnippet: !this.opened.has(event), isLoggedOut: !isSignedIn() });
    return card.on('toggle', (isOpen: boolean) => (isOpen ? this.opened.add(event) : this.opened.delete(event)));
  }

  /** The other cards ask who goes when they are opened. */
  async refresh() {
    await refreshSharedState();
    await Promise.all([...this.opened].map(askWhoGoes));
  }
}

/** Each time anew: a phone keeps the app for days. Who is known stands meanwhile, and for as long as there is no connection. */
export const askWhoGoes = (event: Event) => getAttendeesFromEvent(event, device.isOnline());
