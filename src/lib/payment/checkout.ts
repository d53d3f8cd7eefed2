/*
 * Puts together the checkout page of one invoice from the buyer's details, the order, the
 * promotion code and the payment. `createView` picks the layout or a plain message by the status,
 * and the layout decides from status and options which parts to place. All parts work on the same
 * invoice record, and its "sync" is what makes the layout and the payment part draw themselves
 * again. Events for the host go over `checkoutBus`.
 */
import { html, nothing } from 'lit-html';
import type { AnyList } from '../data';
import { authoredMarkup, View } from '../views';
import { checkoutBus } from './buses';
import { PaymentCheckoutDetailsLayout } from './details';
import { askForAddress, chosenAddressOf, heldList, heldRecord, showFor, type Hosted, type Invoice } from './invoice';
import { PaymentCheckoutOrderLayout, type OrderColumns } from './order';
import { PaymentForm } from './payment-form';
import { holdPayment, PaymentCheckoutPromotionForm } from './promotion';

interface CheckoutOptions extends OrderColumns {
  model: Invoice;
  /** "checkout" shows everything, "confirm" only order and payment. */
  status?: string;
  paymentTypes?: AnyList;
  displayAddress?: boolean;
  displayPromotion?: boolean;
  displayPayment?: boolean;
  /** Where a buyer who had to sign in goes afterwards. */
  redirect?: string;
}

/** Shows the checkout of an invoice. It saves only the buyer's addresses: all else is the host's, who listens on `vent`. */
export const Checkout = {
  vent: checkoutBus,

  /** With any other status than the two of the layout, the markup `message` is shown alone. */
  createView(options?: Hosted & CheckoutOptions & { message?: string }) {
    // A host that leaves these two columns out gets them hidden, since false is passed on
    // explicitly. `message` is taken out here and reaches only the message view.
    showFor('Payment.Checkout', options, ({ message, displayQuantity = false, displayDiscount = false, ...given }) =>
      given.status === 'checkout' || given.status === 'confirm'
        ? new PaymentCheckoutLayout({ ...given, displayQuantity, displayDiscount })
        : new PaymentCheckoutMessage({ message }),
    );
  },
};

export class PaymentCheckoutLayout extends View<CheckoutOptions> {
  static override className = 'veska-payment-checkout';
  static override redrawOn = { model: 'sync' };

  override template() {
    const { model: invoice, status = 'checkout', paymentTypes, redirect, displayAddress, displayPromotion, displayPayment } = this.options;
    // These defaults of true count only for a layout that is made directly; `createView` has
    // already filled in both.
    const { displayCode, displayQuantity = true, displayDiscount = true } = this.options;
    const member = heldRecord(invoice, 'member_id');
    // An invoice without a member record draws nothing at all. The next "sync" looks again.
    if (!member) return nothing;
    const [promotion, lines] = [heldRecord(invoice, 'promotion_id'), heldList(invoice, 'invoice_line_items')];
    // Outside "checkout" the address and the promotion stay away even if their options are true.
    // Within it, an option left unset counts as true, so only an explicit false hides a part.
    const isOpen = status === 'checkout';
    const details = () => new PaymentCheckoutDetailsLayout({ model: member, invoice, redirect });
    const order = () =>
      new PaymentCheckoutOrderLayout({ model: invoice, collection: lines, displayCode, displayQuantity, displayDiscount });
    const code = () => new PaymentCheckoutPromotionForm({ model: promotion!, invoice });
    const payment = () => new PaymentCheckoutPaymentLayout({ model: invoice, collection: paymentTypes });
    // In the capture phase `holdPayment` gets a submit before the handlers on the forms inside
    // this element, for the promotion code as well as for the payment.
    return html`
      <div>${isOpen && (displayAddress ?? true) ? this.place(member, details) : nothing}${this.place(lines, order)}</div>
      <div @submit=${{ handleEvent: holdPayment, capture: true }}>
        ${isOpen && promotion && (displayPromotion ?? true) ? this.place(promotion, code) : nothing}
        ${(displayPayment ?? true) ? this.place('payment', payment) : nothing}
      </div>`;
  }
}

export class PaymentCheckoutPaymentLayout extends View<{ model: Invoice; collection?: AnyList }> {
  static override tag = 'section';
  static override className = 'card payment-types';
  static override redrawOn = { model: 'sync' };

  override template() {
    const { model, collection } = this.options;
    // The choice is made anew at each "sync" of the invoice: while no address is chosen, the
    // request for one stands in place of the form.
    return chosenAddressOf(model) ? this.place('form', () => new PaymentForm({ model, collection })) : askForAddress();
  }
}

export class PaymentCheckoutMessage extends View<{ message?: string }> {
  override template() {
    return authoredMarkup(this.options.message);
  }
}
