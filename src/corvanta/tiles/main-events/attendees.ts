/*
 * Shows an event's guests in one of three lists and lets staff write to them or remove them. Two
 * fields hold the state: the name of the shown list, and a composer that takes the place of the
 * list and its action bar while it is set. Guests arrive through loadAttendees, the listeners of
 * the base class redraw on each change, and attendeeLists sorts them anew at each drawing.
 * Switching lists and finishing a message both end in showList, which drops the composer.
 */
import mail from '@tabler/icons/outline/mail.svg?raw';
import people from '@tabler/icons/outline/users.svg?raw';
import { html, nothing } from 'lit-html';
import { repeat } from 'lit-html/directives/repeat.js';
import { ComboButtons } from '../../../lib/controls';
import { isOn } from '../../../lib/entity';
import { busy, emptyState, foundStatus, icon, mayLeave } from '../../../lib/views';
import { ProjectIcons } from '../../views';
import { actionBar } from '../../views/action-bar';
import { attendeeLists, isLookedAfter, loadAttendees, type Attendee, type ListName } from './attendance';
import { CorvantaEventAttendeesItemView } from './attendee-row';
import { AttendeesTab } from './attendees-tab';
import { closeAction } from './given';
import { messageComposer, removeResident } from './notices';

/**
 * The mapped type makes the compiler ask for a label when a list name is added. The keys also give
 * the switcher its options, in this order.
 */
const messageButtons: { [Name in ListName]: string } = {
  GOING: 'Send Message To Attendees',
  WAITLISTED: 'Send Message To Waitlisted',
  REMOVED: 'Send Message To Removed',
};

/** The "Attendees" tab: who goes, who waits and who was removed. It is also the list at the door. */
export class CorvantaEventAttendeesWebView extends AttendeesTab {
  private shown: ListName = 'GOING';
  /**
   * Set only while a message is being written; its presence alone decides what the template shows.
   */
  private composer?: ReturnType<typeof messageComposer>;

  override onShow() {
    super.onShow();
    this.listenTo(this.options.page.vent, 'trigger:refreshAttendeeList', this.redraw);
  }

  /**
   * The switcher stays beside an open composer, as a way back to the lists, while the custom
   * question, Refresh and the close button give way to it.
   */
  override template() {
    const { composer, model: event } = this;
    return html`
      <div class="attendees-head stack">
        <div>${this.heading()}${this.statistics()}</div>
        ${
          isOn(event.get('custom_question_required')) && !composer
            ? html`
          <div><h3>Custom Question: ${event.get('custom_question')}</h3><p class="notes">Click on user name for question answer</p></div>`
            : nothing
        }
        ${this.place('switcher', () => this.switcher())}
      </div>
      ${
        composer
          ? this.place(composer, () => composer)
          : html`
        <div class="panel-body stack attendee-lists">${this.whenLoaded(() => this.list())}</div>
        ${actionBar([{ label: 'Refresh', icon: ProjectIcons.iconRefresh, run: () => loadAttendees(event) }, closeAction(this.options.page)])}`
      }`;
  }

  private statistics() {
    const [taken, places] = [this.model.get('attendee_count') ?? 0, this.model.get('ticket_count')];
    // Only null leaves out the limit; an event with 0 places still gets the bar.
    if (places === null) return html`<p class="places"><b>${taken}</b> attending</p>`;
    // 30 taken of 40 fills 75%. Overbooking stops at 100%, and 0 places are divided as 1, so that
    // the width is never NaN.
    return html`
      <p class="places">
        <b>${taken}</b> attending out of ${places} tickets
        <i aria-hidden="true" style="--filled:${Math.min(100, (100 * taken) / (places || 1))}%"></i>
      </p>`;
  }

  private switcher() {
    const options = Object.keys(messageButtons).map(name => ({ value: name, option: name }));
    const switcher = new ComboButtons({ options, value: this.shown });
    // The control has changed already when it asks. If staff choose to stay, the old name is
    // written back, or it would name a list that is not shown.
    return switcher.on('trigger:onSelectionChanged', async (name: ListName) => {
      if (await mayLeave(this.el)) this.showList(name);
      else switcher.write(this.shown);
    });
  }

  private list() {
    const attendees = attendeeLists(this.model)[this.shown];
    const { length } = attendees;
    // Guests whom these staff do not look after are left out of the sum, so their tickets count as
    // held elsewhere although they are listed.
    const notes =
      this.shown === 'GOING'
        ? this.elsewhere(attendees.filter(isLookedAfter), 'Only their own staff and head office can write to them or remove them.')
        : undefined;
    // While loading, no count is given, and a note about tickets elsewhere keeps "No Attendees"
    // away.
    return html`
      ${length ? this.rows(attendees) : nothing}
      ${foundStatus(
        this.residents.isLoading ? undefined : `${length} ${this.shown.toLowerCase()}`,
        length || notes ? undefined : emptyState({ text: 'No Attendees', picture: people }),
      )}
      ${notes}`;
  }

  private rows(attendees: readonly Attendee[]) {
    const message = html`
      <button type="button" class="button small quiet" @click=${(press: MouseEvent) => busy(press, () => this.messageResidents())}>
        ${icon(mail)}${messageButtons[this.shown]}
      </button>`;
    // Keyed by booking, so a row stays with its guest when the order changes.
    return html`
      ${attendees.some(isLookedAfter) ? message : nothing}
      <ul>${repeat(
        attendees,
        ({ booking }) => booking,
        attendee => this.place(attendee.booking, () => this.row(attendee)),
      )}</ul>`;
  }

  private row(attendee: Attendee) {
    const { model: event, page } = this.options;
    const { resident, booking } = attendee;
    // Without this function the row has nothing to remove the guest with.
    const remove = isLookedAfter(attendee) ? () => removeResident(resident, event, page) : undefined;
    return new CorvantaEventAttendeesItemView({ model: resident, booking, event, page, removeResident: remove });
  }

  private showList(name = this.shown) {
    this.shown = name;
    this.composer = undefined;
    this.render();
  }

  /** To those who are on the list now: whoever has booked since it was loaded would not hear that the event is off. */
  private async messageResidents() {
    // Remembered before the wait, during which staff may switch lists.
    const { shown } = this;
    await loadAttendees(this.model);
    const attendees = attendeeLists(this.model)[shown];
    if (shown !== this.shown || !attendees.some(isLookedAfter)) return; // Meanwhile another list was chosen, or all have left this one.
    const composer = (this.composer = messageComposer(
      attendees,
      this.model,
      this.options.page,
      () => composer === this.composer && this.showList(), // A late answer leaves the next message alone.
    ));
    // Drawn first, because an element outside the page cannot take the focus.
    this.render();
    composer.focus();
  }
}
