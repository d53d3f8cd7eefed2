/*
 * Lists who is going to one event, with the guests they bring. The names are read from the event
 * record at each drawing; loading fills that record and does not hand the names over. Whoever is
 * known already therefore stays on the screen while newer names are fetched.
 */
import people from '@tabler/icons/outline/users.svg?raw';
import { html, nothing } from 'lit-html';
import { avatar, emptyState, failedState, icon, loadingState, View } from '../../../lib/views';
import type { Event } from '../../records';
import { adornMenus, barInPage, ProjectIcons } from '../../views';
import { attendeesOf, type Attending } from '../../events/card';
import { closingBar } from './closing-bar';
import { askWhoGoes, type Stream } from './stream';

/** Who else is going. */
export class CorvantaEventAttendeesMobileView extends View<{ model: Event; stream: Stream }> {
  static override className = 'corvanta-event-attendees-view';

  /**
   * Close only triggers an event on the stream's vent. The way back to the board is taken by the
   * handler that Stream.listen has put there.
   */
  private readonly bar = closingBar('Attendees', this.options.stream.vent);
  private isLoading = true;

  override onShow() {
    adornMenus(this, this.bar).renderAdornMenus();
    // An event that is read again lets go of its attendees where the answer names others.
    this.listenTo(this.model, 'change:students', () => this.model.related('students') || this.load());
    void this.load();
  }

  override template() {
    return html`
      ${barInPage(this, () => this.bar)}
      <h1>
        ${this.model.get('name')}
        ${this.model.isAttending ? html`<span class="badge" data-look="good">${icon(ProjectIcons.checkedIn)}Going</span>` : nothing}
      </h1>
      ${this.list()}`;
  }

  /**
   * The order of the checks matters: known names win over the loading sign, and that wins over the
   * two messages. Without names and after loading, an attendee_count of 3 gives the failure with
   * its retry, a count of 0 the invitation to be the first.
   */
  private list() {
    const attendees = attendeesOf(this.model);
    if (attendees.length) return html`<ul class="card rows corvanta-attendees-collection-wrapper">${attendees.map(row)}</ul>`;
    if (this.isLoading) return loadingState();
    // Places are taken, so an empty list is one that did not arrive.
    if (this.model.get('attendee_count')) return failedState({ text: 'The attendees could not be loaded.', retry: () => void this.load() });
    return emptyState({ text: 'No Attendees, be the first!', picture: people });
  }

  /**
   * The first redraw brings the loading sign back on a retry, the second shows what has come.
   */
  private async load() {
    this.isLoading = true;
    this.redraw();
    await askWhoGoes(this.model);
    this.isLoading = false;
    this.redraw();
  }
}

const row = ({ firstName, property, guests }: Attending) => html`
  <li>
    ${avatar(firstName)}
    <p><b>${firstName}</b> <small>${property}</small></p>
    ${guests.length ? guestList(guests) : nothing}
  </li>`;

const guestList = (guests: readonly string[]) =>
  html`<details><summary>More Details (${guests.length})</summary>${guests.map(name => html`<p>${name}</p>`)}</details>`;
