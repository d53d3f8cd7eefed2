/*
 * Prepares the hidden form that takes a buyer to Adyen. The values are fixed when the view is made
 * and drawn at first with an empty signature; once shown, the view has the server sign those same
 * values and draws again with the result. `signed`, `signature` and `hasFailed` are all that the
 * template depends on besides the settings and the payment's name.
 */
import { html, nothing } from 'lit-html';
import { action, AnyRecord } from '../../data';
import { View } from '../../views';
import { paymentSettings } from '../settings';
import { hiddenInputs } from './cards';
import type { ProviderOptions } from './providers';

const calculateSignature = action<object, [merchantSig: string, sessionValidity: string]>({
  path: '/feature/tollevo/tollevopaymentstile/calculate_signature',
  isForm: true,
});

/** The hidden form "adyenForm", signed by the server. The host submits it when the buyer presses its Next. */
export class AdyenPaymentForm extends View<ProviderOptions> {
  /**
   * No event of the model redraws this view. It changes when `sign` calls `render`.
   */
  static override redrawOn = {};

  private readonly signed = signedValuesOf(this.model);
  private signature = { merchantSig: '', sessionValidity: '' };
  private hasFailed = false;

  override template() {
    const { merchantReference, resURL, ...others } = this.signed;
    const { merchantSig, sessionValidity } = this.signature;
    return html`
      <form id="adyenForm" name="adyenForm" method="post" target="_parent" action=${paymentSettings().adyenAddress} hidden>
        ${hiddenInputs({ merchantReference, merchantSig, resURL, sessionValidity, ...others })}
        <input type="submit" value="Send">
      </form>
      <p>Click Next to go to the ${this.model.text('paymentName')} payment portal</p>
      ${this.hasFailed ? html`<small class="error" role="alert">This way to pay is not available at the moment.</small>` : nothing}`;
  }

  override onShow() {
    void this.sign();
  }

  private async sign() {
    try {
      // The whole object goes to the server, the same one that the template spreads into hidden
      // inputs, so a field added to it is both signed and sent.
      const [merchantSig, sessionValidity] = await calculateSignature(this.signed);
      this.signature = { merchantSig, sessionValidity };
    } catch {
      console.error('error calculating adyen signature');
      this.hasFailed = true;
    }
    // Needed after either outcome: it brings the signature into the inputs, or the message onto
    // the page.
    this.render();
  }
}

/** Made once for the form and for the signature: Adyen refuses a form that differs from what was signed. */
function signedValuesOf(type: AnyRecord) {
  const { merchantReference, merchantAccount, skinCode } = paymentSettings();
  // The method may be a record or a plain object, and each is read in its own way below. If
  // neither gives a reference, the type's own `brandCode` is used.
  const method = type.attributes._payment_method_id;
  // The amount is sent in hundredths as a whole number. 19.99 times 100 is 1998.9999999999998 in
  // floating point, which `Math.round` turns into 1999; cutting it off would lose a cent.
  return {
    merchantReference,
    merchantAccount,
    paymentAmount: String(Math.round(Number(Number(type.get('local_amount')).toFixed(2)) * 100)),
    currencyCode: type.text('local_currency'),
    skinCode,
    brandCode: String((method instanceof AnyRecord ? method.get('adyen_reference') : method?.adyen_reference) ?? type.text('brandCode')),
    issuerId: '',
    resURL: `${location.origin}/home/redirect`,
  };
}
