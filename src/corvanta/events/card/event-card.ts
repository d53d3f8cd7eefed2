import right from '@tabler/icons/outline/chevron-right.svg?raw';
import check from '@tabler/icons/outline/check.svg?raw';
import clock from '@tabler/icons/outline/clock-stop.svg?raw';
import hourglass from '@tabler/icons/outline/hourglass.svg?raw';
import pin from '@tabler/icons/outline/map-pin.svg?raw';
import ticket from '@tabler/icons/outline/ticket.svg?raw';
import { html, nothing } from 'lit-html';
import type { Emitter } from '../../../lib/data';
import { compareIds } from '../../../lib/entity';
import { upperCaseFirst } from '../../../lib/text';
import { avatar, confirm, icon, View } from '../../../lib/views';
import type { Event } from '../../records';
import { shared } from '../../state';
import { eventPostColourEnum } from '../../values';
import { ProjectIcons } from '../../views/icons';
import { pictureOf } from '../../views/marks';
import { attendeesOf } from './attendees';
import { bookButton, leaveLink, situationOf } from './booking';
import { dayOfMonth, fullTime, placesOf, priceText, shortMonth, weekdayAndTime } from './wording';
import './event-card.css';

interface Options {
  model: Event;
  /** The tile's bus. What needs the server is raised there, with the event and the button that waits for the answer. */
  vent: Emitter;
  /** It starts closed. */
  isSnippet?: boolean;
  /** It fills a screen of its own, and cannot be closed. */
  expanded?: boolean;
  /** A visitor reads about the event, but neither books nor sees who goes. */
  isLoggedOut?: boolean;
}

const facesShown = 4;

/** An event as residents see it. It raises "toggle" with whether it is open now. */
export class CorvantaMainEventsTileDetailsSidePanelView extends View<Options> {
  static override tag = 'article';
  static override className = 'card event';

  private isOpen = !this.options.isSnippet;

  override onShow() {
    this.listenTo(this.options.vent, 'trigger:toggleAttending trigger:waitlistJoined trigger:removedFromWaitlist', this.followBooking);
    if (shared.resident) this.listenTo(shared.resident, 'change:property_id', this.redraw);
    // An event that is read again lets go of its attendees where the answer names others.
    this.listenTo(this.model, 'change:students', () => this.isOpen && !this.model.related('students') && this.askWhoGoes());
    this.el.addEventListener('click', () => this.isOpen || this.toggleForm());
    if (this.isOpen) this.askWhoGoes();
  }

  override template() {
    const event = this.model;
    const venue = this.places.at(-1);
    return html`
      ${this.picture()}
      <header>
        <div>
          <h2>${event.get('name')}</h2>
          <p ?hidden=${this.isOpen}><b>${weekdayAndTime(event.get('start'))}</b>${venue ? html`<span>${venue}</span>` : nothing}</p>
        </div>
        <span class="price" ?hidden=${this.isOpen}>${priceText(event.get('ticket_price'))}</span>
        ${
          this.options.expanded
            ? nothing
            : html`
          <button type="button" class="round" aria-label=${event.get('name') ?? 'Event'} aria-description=${[fullTime(event.get('start')), ...this.places, priceText(event.get('ticket_price')), this.state.text].filter(Boolean).join(', ')}
            aria-expanded=${this.isOpen} @click=${this.toggleForm}>
            ${icon(ProjectIcons.iconArrowDown)}
          </button>`
        }
      </header>
      ${this.isOpen ? [this.details(), this.options.isLoggedOut ? nothing : this.booking()] : nothing}`;
  }

  override afterRender() {
    this.el.ariaLabel = this.model.get('name'); // Whoever leaves the event goes on at the card: the button has gone.
    const colour = eventPostColourEnum.find(({ value }) => value === this.model.get('post_colour'));
    this.el.style.setProperty('--hue', colour ? String(colour.hue) : null);
    this.el.classList.toggle('expanded', this.isOpen);
    this.el.classList.toggle('snippet', !this.isOpen);
  }

  /** Residents know the house, unless they have moved since they booked: the new one has a "Shared kitchen" too. */
  private get places() {
    const { model, options } = this;
    const isElsewhere = shared.resident && !compareIds(model.get('property_id'), shared.resident.get('property_id'));
    return options.isLoggedOut || isElsewhere ? placesOf(model) : [model.get('venue')].filter(Boolean);
  }

  /** What a closed card says of the resident's place, such as "Going" or "Event Full". */
  private get state() {
    const { label, classes, press, state = press ? undefined : label } = bookButton(situationOf(this.model));
    return { classes, text: this.isOpen || this.options.isLoggedOut ? undefined : state };
  }

  private picture() {
    const start = this.model.get('start');
    const address = pictureOf(this.model.related('feature_image'));
    const { text, classes } = this.state;
    return html`
      <div class="event-picture">
        ${address ? html`<img loading="lazy" alt="" src=${address}>` : nothing}
        <time datetime=${start ?? nothing}><span>${shortMonth(start)}</span> <b>${dayOfMonth(start)}</b></time>
        ${text ? html`<span class="state ${classes}">${this.model.isAttending ? icon(check) : nothing}${text}</span>` : nothing}
      </div>`;
  }

  private details() {
    const event = this.model;
    const [summary, terms] = [event.get('summary'), event.get('terms')];
    return html`
      <dl class="facts">
        ${fact(ProjectIcons.iconEvents, 'Start', fullTime(event.get('start')))}
        ${fact(clock, 'End', fullTime(event.get('end')))}
        ${fact(hourglass, 'Cutoff', fullTime(event.get('rsvp_deadline')))}
        ${fact(pin, 'Venue', this.places.join(', '))}
        ${fact(ticket, 'Price', priceText(event.get('ticket_price')))}
      </dl>
      ${summary ? html`<p class="summary">${upperCaseFirst(summary)}</p>` : nothing}
      ${terms ? html`<p class="terms">${terms}</p>` : nothing}`;
  }

  private booking() {
    const situation = situationOf(this.model);
    const { label, classes, press } = bookButton(situation);
    const leave = leaveLink(situation);
    // The faces may come after a press. Back finds the button by its name, which must not change with them.
    const faces = attendeesOf(this.model).slice(0, facesShown);
    return html`
      <button type="button" class="people" aria-label="Attendees" @click=${() => this.raise('trigger:viewAttendees')}>
        Attendees<span>${faces.map(({ firstName }) => avatar(firstName))}</span>${icon(right)}
      </button>
      <button type="button" class="button expand bookEventButton event-${this.model.id} ${classes}" aria-disabled=${!press} aria-live="polite"
        @click=${this.bookEvent}>${situation.isGoing ? icon(check) : nothing}${label}</button>
      ${situation.isWaiting && situation.isFull ? html`<small class="quiet">A place that comes free goes to whoever books it first.</small>` : nothing}
      ${leave ? html`<button type="button" class="button small quiet leave" @click=${this.leave}>${leave.label}</button>` : nothing}`;
  }

  private toggleForm(click?: MouseEvent) {
    click?.stopPropagation(); // The card would take it for a tap on itself, and open again.
    this.isOpen = !this.isOpen;
    this.render().trigger('toggle', this.isOpen);
    this.el.scrollIntoView({ block: 'nearest' });
    if (this.isOpen) this.askWhoGoes();
  }

  private askWhoGoes() {
    if (!this.options.isLoggedOut) this.raise('trigger:getAttendees');
  }

  private bookEvent({ currentTarget }: MouseEvent) {
    // Decided again: the deadline may have passed since the card was drawn.
    const { press } = bookButton(situationOf(this.model));
    if (press) this.raise(press, currentTarget);
    else this.render();
  }

  private async leave({ currentTarget }: MouseEvent) {
    const { press } = leaveLink(situationOf(this.model)) ?? {};
    if (!press) this.render();
    else if (press === 'trigger:leaveWaitlist' || (await confirmLeaving(this.model))) this.raise(press, currentTarget);
  }

  /** Code outside may book with a record of its own. */
  private followBooking(_isAttending: boolean, event: Event) {
    if (!compareIds(event.id, this.model.id)) return;
    if (event !== this.model) this.model.set({ attendance_status: event.get('attendance_status') }, { fromServer: true });
    this.redraw();
  }

  private raise(name: string, ...details: unknown[]) {
    this.options.vent.trigger(name, this.model, ...details);
  }
}

const fact = (picture: string, name: string, value: string | null) =>
  value ? html`<div>${icon(picture)}<dt>${name}</dt><dd>${value}</dd></div>` : nothing;

/** The button says "me", and takes back the whole booking. It stands far below the name of its event, and there may be one every week. */
function confirmLeaving(event: Event) {
  const guests = (event.get('max_tickets') ?? 1) > 1 ? '\nAny tickets for others go too.' : '';
  const message = `You are about to leave an event. There are no refunds available${guests}\n${event.displayText}, ${fullTime(event.get('start'))}`;
  return confirm(message, { title: 'Are you sure?', warning: true });
}
