/*
 * Lets a buyer apply or cancel a promotional code, and holds back a payment while a typed code is
 * not applied. A submit writes the wish into the promotion record and then tells the host, which
 * does the work. The form is drawn anew when the invoice syncs, and the promotion having an id or
 * not decides between 'Cancel' and 'Apply'.
 */
import { html } from 'lit-html';
import type { AnyRecord } from '../data';
import { showMessage, View } from '../views';
import { tellHost } from './buses';
import { askForAddress, chosenAddressOf, type Invoice } from './invoice';

type Given = { model: AnyRecord; invoice: Invoice };

/** Asks for a code. The promotion (`model`) has an id once the host has accepted it. */
export class PaymentCheckoutPromotionForm extends View<Given> {
  static override tag = 'fieldset';
  static override className = 'card promotion';

  constructor(options: Given) {
    super(options);
    this.listenTo(options.invoice, 'sync', this.redraw);
  }

  override template() {
    return html`<legend>Promotional Code</legend>${chosenAddressOf(this.options.invoice) ? this.form() : askForAddress()}`;
  }

  private form() {
    const isApplied = !this.model.isNew();
    return html`
      <p class="notes">If you have a promotional code, please enter it here, then press "Apply"</p>
      <form class="beside" @submit=${this.onSubmit}>
        <div class="veska-control">
          <label for="PromotionCode">Code</label>
          <span class="veska-input">
            <input id="PromotionCode" placeholder="Code" autocomplete="off" ?disabled=${isApplied} .value=${this.model.text('code')}>
          </span>
        </div>
        <button class="button ${isApplied ? 'danger alert' : 'secondary'}">${isApplied ? 'Cancel' : 'Apply'}</button>
      </form>`;
  }

  private onSubmit(event: Event) {
    event.preventDefault();
    // The record must be set before the host is told, since the event carries no details.
    // Cancelling leaves the code in the record as it was.
    this.model.set(this.model.isNew() ? { code: this.el.querySelector('input')!.value, action: 'apply' } : { action: 'cancel' });
    tellHost('PromotionalCodeEvent');
  }
}

/** Stops a payment while a code is typed that was not applied: the buyer would pay the price without it. */
export function holdPayment(payment: Event) {
  // The listener must sit on an element around the promotion form, or the field is not found. A
  // code already applied has its input disabled and so does not match.
  const code = (payment.currentTarget as Element).querySelector<HTMLInputElement>('#PromotionCode:enabled');
  // Blanks count as empty. The promotion form's own submit passes, or 'Apply' would be blocked by
  // the very code it is to apply.
  if (!code?.value.trim() || payment.target === code.form) return;
  payment.preventDefault();
  payment.stopPropagation();
  showMessage('alert', 'Please apply your promotional code first, or empty its field.');
  code.focus();
}
