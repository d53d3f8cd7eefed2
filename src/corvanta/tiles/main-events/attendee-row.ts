import { html, nothing } from 'lit-html';
import { compareIds, dayOf, momentOf } from '../../../lib/entity';
import { avatar, busy, icon, RowView } from '../../../lib/views';
import type { Event } from '../../records';
import { afterLease, isGoing, superTicketStatusEnum } from '../../values';
import { ProjectIcons } from '../../views';
import { guestsOf } from '../../events/card';
import type { Booking, Resident } from './attendance';
import type { PageOptions } from './given';

interface Options {
  model: Resident;
  booking: Booking;
  event: Event;
  page: PageOptions;
  /** Left out for whoever cannot be removed here. */
  removeResident?(): Promise<unknown>;
}

/** One resident of an event's lists. A press on the name opens their answer and "Remove". */
export class CorvantaEventAttendeesItemView extends RowView<Options> {
  static override tag = 'li';
  static override className = 'attendee';

  private isOpen = false;

  override onShow() {
    this.listenTo(this.options.booking, 'change', this.redraw);
  }

  override template() {
    const { model: resident, booking, event } = this.options;
    const name = resident.get('member_name') ?? '';
    // Two guests of one name are told apart by their rooms. Of those who live elsewhere staff do not learn it.
    // Whoever has moved out by then can no longer give their places back, and others may wait for them.
    const leaves = afterLease(resident, dayOf(momentOf(event.get('start')))) && `until ${resident.text('lease_end')}`;
    const house = this.isAtHome ? undefined : resident.related('property_id')?.get('name');
    const place = [house, resident.get('room_number'), leaves].filter(Boolean).join(', ');
    const guests = guestsOf(booking);
    return html`
      <button type="button" class="who" aria-expanded=${this.isOpen} @click=${this.toggle}>
        ${avatar(name)}
        <span>
          <b>${name}</b>
          <small>${place ? html`<span class=${house ? 'house' : ''}>${place}</span>` : nothing} <span>Ticket(s) Purchased: ${booking.get('quantity')}</span></small>
        </span>
      </button>
      <span class=${booking.get('event_sign_in') ? 'signed-in' : 'not-signed-in'} aria-live="polite">${this.checkIn()}</span>
      ${guests.length ? html`<details><summary>More Details (${guests.length})</summary>${guests.map(guest => html`<p>${guest}</p>`)}</details>` : nothing}
      ${this.isOpen ? this.more() : nothing}`;
  }

  /** On the page of one house its name would stand in nearly every row. */
  private get isAtHome() {
    const { scopedProperties } = this.options.page;
    return scopedProperties.length === 1 && compareIds(scopedProperties[0]!.id, this.model.get('property_id'));
  }

  private checkIn() {
    const { model: resident, booking, event, page } = this.options;
    if (!isGoing(booking.get('status'))) return nothing;
    if (booking.get('event_sign_in'))
      return html`<span class="badge" data-look="good">${icon(ProjectIcons.iconCheckedBox)}Checked in</span>`;
    const press = ({ currentTarget }: MouseEvent) => page.vent.trigger('trigger:signInStudentToEvent', resident, event, currentTarget);
    return html`<button type="button" class="button small secondary" @click=${press}>Check In</button>`;
  }

  private more() {
    const { booking, removeResident } = this.options;
    const answer = booking.get('custom_answer');
    return html`
      <div class="more">
        ${answer ? html`<p><span class="quiet">Answer:</span> ${answer}</p>` : nothing}
        ${
          removeResident && booking.get('status') !== superTicketStatusEnum.REMOVED
            ? html`
          <button type="button" class="button small danger" @click=${(press: MouseEvent) => busy(press, removeResident)}>Remove</button>`
            : nothing
        }
      </div>`;
  }

  private toggle() {
    this.isOpen = !this.isOpen;
    this.render();
  }
}
