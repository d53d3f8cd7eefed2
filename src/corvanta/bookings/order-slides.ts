/*
 * Draws the steps of a purchase that come before the payment: the waiver, the event's question,
 * the number of tickets and the names of the guests. The slides share one order as `this.model`,
 * write the resident's choices into it and move on with `next` once their own step is complete.
 * The ticket slide fits the order's `collection` to the chosen number, and the attendee slide then
 * draws a form for each guest it finds there.
 */
import external from '@tabler/icons/outline/external-link.svg?raw';
import minus from '@tabler/icons/outline/minus.svg?raw';
import plus from '@tabler/icons/outline/plus.svg?raw';
import { html, nothing } from 'lit-html';
import { config } from '../../lib/config';
import { focusRefused, settle, TextArea, TextField } from '../../lib/controls';
import { serverAddress, type RecordOf } from '../../lib/data';
import { isOn } from '../../lib/entity';
import { alert, foundStatus, icon, onEnter, View } from '../../lib/views';
import { device } from '../../platform/device';
import { ownMember } from '../state';
import { provideGuests } from './guests';
import { chooseTickets } from './order';
import { dollars, heading, mainButton, Slide } from './slide';

export class EventWaiverView extends Slide {
  override template() {
    return html`
      ${heading('Waiver Required')}
      <p>By booking for this event you agree to sign the following waiver:</p>
      <a class="with-icon waiver" href=${serverAddress(config.waiverUrl)} @click=${openOutside}>View waiver form${icon(external)}</a>
      ${mainButton('Agree To Waiver', this.next)}`;
  }
}

function openOutside(click: Event) {
  // Without this the link would also open inside the app. `currentTarget` is the link itself, even
  // when the icon in it was pressed.
  click.preventDefault();
  void device.openApp((click.currentTarget as HTMLAnchorElement).href);
}

export class EventQuestionView extends Slide {
  private readonly answer = new TextArea({ model: this.model, name: 'answer', required: isOn(this.event.get('custom_answer_required')) });

  override template() {
    return html`${heading(this.event.get('custom_question'))}${this.place('answer', () => this.answer)}${mainButton('Next', this.proceed)}`;
  }

  private async proceed() {
    // The field may still hold text that has not reached the order, so it settles before the
    // answer is read. The slide can be gone by then, hence the check that follows. Spaces alone do
    // not answer a required question.
    await this.answer.settle();
    if (this.isDestroyed) return;
    if (!this.answer.isRequired || this.model.get('answer')?.trim()) return this.next();
    this.answer.showRefusal('Please answer this question.');
    this.answer.focus();
  }
}

export class TicketDetailsView extends Slide {
  /** What stands in the field while it is being typed in; it may be no count that can be bought. */
  private typed?: string;
  private isCorrected = false;

  override template() {
    const [count, most] = [this.model.get('ticket_count') ?? 1, this.model.get('max_tickets') ?? 1];
    // A button at its limit is only marked as disabled and can still be pressed. That does no
    // harm: with 4 of 4 tickets, "5" is ignored by `chooseTickets` and the count stays 4.
    const step = (label: string, sign: string, to: number) => html`
      <button type="button" class="round" aria-label=${label} aria-disabled=${to < 1 || to > most} @click=${() => this.enter(String(to))}>
        ${icon(sign)}
      </button>`;
    return html`
      ${heading('Ticket Details')}
      ${this.ticket()}
      <div class="veska-control">
        <label for="ticketAmount">Ticket Amount: (max. ${most})</label>
        <span class="veska-input stepper">
          ${step('One fewer', minus, count - 1)}
          <input id="ticketAmount" inputmode="numeric" autocomplete="off" .value=${this.typed ?? String(count)}
            @input=${this.type} @keydown=${({ key }: KeyboardEvent) => key === 'Enter' && this.proceed()}>
          ${step('One more', plus, count + 1)}
        </span>
        ${this.isCorrected ? html`<small class="error" role="alert">The Ticket Amount is now ${count}.</small>` : nothing}
      </div>
      ${foundStatus(`${count} ${count === 1 ? 'ticket' : 'tickets'}, ${dollars(this.model.get('total'))}`)}
      ${mainButton('Proceed to Payment', this.proceed)}`;
  }

  private type({ target }: Event) {
    const { value } = target as HTMLInputElement;
    this.enter(value, value);
  }

  /**
   * The field keeps the typed text while the order keeps the last count that can be bought. A step
   * button passes no `typed`, so the field shows the count again.
   */
  private enter(text: string, typed?: string) {
    this.typed = typed;
    this.isCorrected = false;
    chooseTickets(this.model, this.event, text);
    this.redraw();
  }

  private proceed() {
    const count = this.model.get('ticket_count')!;
    const guests = this.model.get('collection')!;
    // Who has typed more tickets than they can have would pay for another number unawares.
    if (Number(this.typed ?? count) !== count) return this.showCount();
    this.vent.trigger('trigger:eventAttendanceSubmitDetails', count, guests, this.event);
    provideGuests(count, guests); // Whoever has heard that may have added some, also after a step back.
    this.next();
  }

  /** The true number takes the place of the typed one, which is seen but not heard. */
  private showCount() {
    // While `typed` is set it wins over the count in the template, so it has to go before the
    // redraw.
    this.typed = undefined;
    this.isCorrected = true;
    this.redraw();
    this.el.querySelector('input')!.focus();
  }
}

export class CorvantaEventExtraAttendeesView extends Slide {
  override onShow() {
    onEnter(this.el, () => this.proceed());
  }

  private get guests() {
    return this.model.get('collection')?.models ?? [];
  }

  override template() {
    const member = ownMember();
    return html`
      ${heading('Please add the details of the other attendees')}
      <p class="guest own"><span>${member.get('firstname')}</span> <span>${member.get('lastname')}</span></p>
      ${this.guests.map((model, position) => this.place(model, () => new UnknownAttendeeView({ model, position })))}
      <div class="button-group">
        <button type="button" class="button secondary" @click=${() => this.vent.trigger('trigger:previous-slide')}>Back</button>
        <button type="button" class="button" @click=${this.proceed}>Next</button>
      </div>`;
  }

  private async proceed() {
    const isWhole = await settle(this.el);
    if (this.isDestroyed) return;
    // `filter` validates every guest, where `some` would stop at the first incomplete one and
    // leave the later ones unchecked. It also stands before `isWhole`, so the guests are checked
    // even when a field did not settle.
    if (!this.guests.filter(guest => guest.validate()).length && isWhole) return this.next();
    await alert('All attendees must be completed!');
    // The focus moves only after the alert has been closed.
    focusRefused(this.el);
  }
}

const missingNames = { first_name: 'First name must be set', last_name: 'Last name must be set' };

class UnknownAttendeeView extends View<{ model: RecordOf<'Corvanta.Attendee'>; position: number }> {
  static override className = 'guest';

  override onShow() {
    Object.assign(this.el, { role: 'group', ariaLabel: `Guest ${this.options.position + 1}` });
    // The rule is put on the record, where `validate` in the attendee slide's `proceed` relies on
    // it, so the form must have been shown first. It answers a message for each blank name and an
    // empty object when both are filled in.
    this.model.checks = values => Object.fromEntries(Object.entries(missingNames).filter(([name]) => !values[name]?.trim()));
  }

  override template() {
    const field = (name: string, placeholder: string) =>
      this.place(name, () => new TextField({ model: this.model, name, label: '', placeholder }));
    return [field('first_name', 'First Name'), field('last_name', 'Last Name')];
  }
}
