import { html, nothing } from 'lit-html';
import { isOn } from '../../lib/entity';
import { busy, failedState, failureText, loadingState, Widget } from '../../lib/views';
import type { CardForm, PaymentMethod } from '../../platform/cards';
import { bookButton, situationOf } from '../events/card/booking';
import type { Event } from '../records';
import { fetchAttendance } from './attendance';
import { hasPresentPrice, type Order } from './order';
import { cardFormIn, refusalOf, requestClientToken, submitNonce } from './payment';
import { heading, mainButton, Slide } from './slide';

/** Why the event cannot be booked as it was shown: much may have happened while the dialog was open. */
function obstacleTo(event: Event, order: Order) {
  if (isWithdrawn(event)) return 'This event has been withdrawn. Nothing was charged.';
  if (event.get('start') !== order.start) return 'The event has been moved. Nothing was charged; please start again.';
  if (bookButton(situationOf(event)).press === 'trigger:startEventTransaction') {
    return hasPresentPrice(order, event) ? undefined : 'The price has changed. Nothing was charged; please start again.';
  }
  if (event.isAttending) return 'You have a place at this event already.';
  return event.isFull ? 'This event is full.' : 'Bookings for this event have closed.';
}

/** A server may go on answering with such an event. Where it does not say whether one is published, it offers it. */
const isWithdrawn = ({ attributes }: Event) => !isOn(attributes.is_published ?? 1);

/** Takes the card. A free place is booked as soon as this slide is reached. */
export class PaymentView extends Slide {
  private cardForm?: CardForm;

  override onShow() {
    this.listenTo(this.vent, 'trigger:paymentReceived', this.onPaymentReceived);
    this.listenTo(this.vent, 'trigger:payment:tokenReady trigger:payment:tokenFailed', this.redraw);
    if (this.event.isFree) this.submit(null);
  }

  override template() {
    if (this.event.isFree) return html`${heading('Booking your place')}${loadingState()}`;
    return html`${heading('Payment')}${this.ticket()}${this.card()}${mainButton('Pay Now', press => busy(press, () => this.pay()), !!this.cardForm)}`;
  }

  private card() {
    const token = this.model.get('token');
    if (token) return this.place('card', () => new Widget(undefined, el => this.startCardForm(el, token)));
    if (!this.model.hasTokenFailed) return loadingState();
    return failedState({ text: 'The card form could not be loaded.', retry: () => this.askForToken() });
  }

  private async startCardForm(el: HTMLElement, token: { token: string }) {
    this.cardForm = await cardFormIn(el, token);
    this.redraw();
    return this.cardForm;
  }

  private askForToken() {
    void requestClientToken(this.options, this.model);
    this.redraw();
  }

  /** The server charges the present price, whatever was shown, and for the present day. The resident may have booked on another phone, too. */
  private async pay() {
    const payload = await this.cardForm?.requestPaymentMethod();
    if (!payload || this.isDestroyed) return;
    const failure = await fetchAttendance(this.event).then(() => undefined, failureText);
    if (this.isDestroyed) return;
    if (failure) return this.refuse(`${failure} Nothing was charged.`);
    this.submit(payload);
    await this.model.submission;
  }

  private submit(payload: PaymentMethod | null) {
    const { event, model: order, vent } = this;
    const obstacle = obstacleTo(event, order);
    if (obstacle) return this.refuse(obstacle);
    vent.trigger('trigger:submitNonce', payload, event, order);
    // The app's tile has heard that and sends the order. Another, on which code outside has begun the purchase, may not.
    void submitNonce(this.options, payload, event, order);
  }

  private refuse(message: string) {
    this.model.set({ receipt: { success: false, message } });
    this.vent.trigger('trigger:payment:error', this.model);
  }

  private onPaymentReceived(order: Order) {
    if (order === this.model) this.vent.trigger(this.event.isFree ? 'trigger:payment:success' : 'trigger:next-slide');
  }
}

export class ReceiptView extends Slide {
  override template() {
    const { id, creditCard } = this.model.get('receipt')?.transaction ?? {};
    return html`
      ${heading('Payment Received')}
      <div class="ticket receipt">
        <p>${creditCard?.imageUrl ? html`<img src=${creditCard.imageUrl} alt="">` : nothing}<strong>${this.event.get('name')}</strong></p>
        <dl>
          <div><dt>Receipt ID:</dt><dd>${id}</dd></div>
          ${creditCard ? html`<div><dt>Card Ending In:</dt><dd>${creditCard.last4}</dd></div>` : nothing}
        </dl>
      </div>
      ${mainButton('Done', () => this.vent.trigger('trigger:payment:success'))}`;
  }
}

export class ErrorView extends Slide {
  override template() {
    return html`
      ${heading('Payment Unsuccessful')}
      <p class="form-errors" role="alert">Error: ${refusalOf(this.model)}</p>
      ${
        this.model.get('receipt')
          ? mainButton('OK', () => this.vent.trigger('trigger:payment:retry'))
          : html`<p>Your booking may have arrived all the same. Close this, and we will check before you ${this.event.isFree ? 'book' : 'pay'} again.</p>`
      }`;
  }
}
