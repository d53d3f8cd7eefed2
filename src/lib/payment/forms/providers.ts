import { html } from 'lit-html';
import { Form, type FormOptions } from '../../controls';
import { draft, recordOf, type AnyRecord } from '../../data';
import { text, type Row } from '../../entity';
import { parseQuery } from '../../shell';
import { paymentSettings } from '../settings';
import { CreditCardForm, EwayCreditCardForm } from './cards';

export interface ProviderOptions extends Pick<FormOptions<AnyRecord>, 'formClass' | 'fieldset' | 'legend' | 'saveLabel'> {
  /** The payment type. */
  model: AnyRecord;
  formId: string;
  /** The host's own note that this is the second step of a payment. */
  confirm?: boolean;
  /** The window or frame into which a form is posted. */
  target?: string;
  hiddenFields?: { [name: string]: string };
}

/** Checks what a provider needs and raises "trigger:formSubmit" (payment type, form). It saves nothing: the host takes the payment. */
export class ProviderForm extends Form<AnyRecord> {
  constructor(given: ProviderOptions, credit_card: AnyRecord, own: FormOptions<AnyRecord> = {}) {
    given.model.set({ credit_card }, { silent: true });
    super({ saveLabel: 'Pay Now', ...given, ...own, cancelLabel: false, save: false });
  }

  /** For `busy`: while the host marks it, the form takes no second press. */
  get button() {
    return this.el.querySelector('.veska-submit-button');
  }
}

/** What stands for the card where none is asked for. It has no rules. */
const noCard = (values?: { token?: string; payer_id?: string }) =>
  draft('Payment', { fields: { token: text(), payer_id: text() } }, values);

export class EwayPaymentForm extends ProviderForm {
  constructor(private readonly given: ProviderOptions) {
    const { formId, hiddenFields } = given;
    const model = recordOf('Core.EwayPaymentCreditCard');
    super(given, model, {
      content: form => html`
        <p class="veska-eway-form-warning">Please don't refresh the page after submitting your payment details</p>
        <div class="veska-payment-form-eway-credit-card">${form.place('card', () => new EwayCreditCardForm({ model, formId, hiddenFields }))}</div>`,
    });
  }

  private get form() {
    return this.el.querySelector('form')!;
  }

  override afterRender() {
    Object.assign(this.form, { method: 'POST', target: this.given.target ?? '' });
  }

  /** Sends the card from the browser straight to eWAY, once the host has got both from there. Nothing else posts this form. */
  post(formActionUrl: string, accessCode: string) {
    if (!/^(https:\/)?\/\w/.test(formActionUrl) || !accessCode) throw new Error('A card is posted only over HTTPS, with an access code');
    this.form.querySelector<HTMLInputElement>('#EwayAccesscode')!.value = accessCode;
    Object.assign(this.form, { action: formActionUrl }).submit();
  }
}

export class IntegrapayPaymentForm extends ProviderForm {
  constructor(given: ProviderOptions) {
    // What was typed outlasts a step back to the cart, which makes this form anew.
    const model = (given.model.get('credit_card') as AnyRecord | null) ?? recordOf('Core.PaymentCreditCard');
    const card = () => new CreditCardForm({ model, formId: `${given.formId}CreditCard` });
    given.model.checks = ({ credit_card }: Row) =>
      credit_card?.isValid() ? undefined : { credit_card: 'Please check your credit card details' };
    super(given, model, {
      content: form => html`<h3>Credit Card</h3><div class="veska-payment-form-integra-credit-card">${form.place('card', card)}</div>`,
    });
  }
}

/** In two passes: the button that leads to PayPal, and on the way back "Pay Now" with what PayPal has put into the address. */
export class PaypalPaymentForm extends ProviderForm {
  constructor(given: ProviderOptions) {
    const { result, token, PayerID } = parseQuery();
    const isBack = result === 'confirm';
    const card = noCard(isBack ? { token, payer_id: PayerID } : undefined);
    const settings = given.model.get('settings') as Row | null;
    if (!isBack && settings && !settings.account_app_id) given.model.set({ confirm: true });
    const returned = (form: Form<AnyRecord>) => ['token', 'payer_id'].map(name => form.field(name, { control: 'HiddenField' }, card));
    super(given, card, isBack ? { content: returned } : { content: paypalButton, saveLabel: false });
  }
}

const paypalButton = () => html`
  <button class="veska-submit-button paypal-button" data-paypal-button="true"><img src=${paymentSettings().paypalButton} alt="Checkout"></button>`;

export class BanktransferPaymentForm extends ProviderForm {
  constructor(given: ProviderOptions) {
    const about = given.model.text('description');
    super(given, noCard(), { content: () => about && html`<p>${about}</p>`, saveLabel: given.saveLabel ?? 'Place Order' });
  }
}

export class PlaceorderPaymentForm extends ProviderForm {
  constructor(given: ProviderOptions) {
    super(given, noCard(), { saveLabel: 'Place Order' });
  }
}
