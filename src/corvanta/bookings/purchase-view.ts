import { html } from 'lit-html';
import { TextArea } from '../../lib/controls';
import { isOn } from '../../lib/entity';
import { busy, showMessage, View } from '../../lib/views';
import { refreshAttendance } from './attendance';
import { refusalOf, submitNonce } from './payment';
import type { PurchaseOptions } from './purchase';

/** The content of the purchase dialog. It books one free ticket with the answer to the event's question; it has no card step yet. */
export class CorvantaEventPurchaseTicketView extends View<PurchaseOptions> {
  static override className = 'stack';

  private readonly answer = new TextArea({
    model: this.model,
    name: 'answer',
    label: this.options.event.get('custom_question') ?? undefined,
    required: isOn(this.options.event.get('custom_answer_required')),
  });

  override template() {
    return this.options.event.isFree ? this.question() : this.noPaymentYet();
  }

  private question() {
    return html`
      ${this.place('answer', () => this.answer)}
      <button type="button" class="button expand" @click=${(press: Event) => busy(press, () => this.book())}>Book my place</button>`;
  }

  private noPaymentYet() {
    return html`
      <p>Paying for tickets in the app is not available yet. Nothing has been booked or charged.</p>
      <button type="button" class="button expand" @click=${() => this.close(false)}>OK</button>`;
  }

  private async book() {
    await this.answer.settle();
    if (this.answer.isRequired && !this.model.get('answer')?.trim()) {
      this.answer.showRefusal('Please answer this question.');
      return this.answer.focus();
    }
    const receipt = await submitNonce(this.options, null, this.options.event, this.model);
    if (!receipt?.success) showMessage('alert', refusalOf(this.model));
    // A dialog that was closed meanwhile has checked the attendance too early, and must not end the next purchase.
    else if (this.isDestroyed) await refreshAttendance(this.options.event);
    else this.close(true);
  }

  private close(isBooked: boolean) {
    this.options.vent.trigger('trigger:payment:close', isBooked);
  }
}
