/*
 * Turns the payment types on offer into forms and passes a press of their buttons on to the host.
 * The list is first reduced to panels, one for each type that has a form here, and the panels are
 * then drawn as sections or as a single bare form. A map leads from a panel's key to the form
 * class and its icon. The forms are kept in named places across redraws, so what a buyer has typed
 * outlasts a change of the invoice.
 */
import bank from '@tabler/icons/outline/building-bank.svg?raw';
import down from '@tabler/icons/outline/chevron-down.svg?raw';
import card from '@tabler/icons/outline/credit-card.svg?raw';
import parcel from '@tabler/icons/outline/package.svg?raw';
import wallet from '@tabler/icons/outline/wallet.svg?raw';
import { html } from 'lit-html';
import { recordOf, type AnyList, type AnyRecord } from '../data';
import { compareIds } from '../entity';
import { getLogger } from '../log';
import { parseQuery } from '../shell';
import { tableName, upperCaseFirst } from '../text';
import { icon, View, type AnyView } from '../views';
import { tellHost } from './buses';
import { AdyenPaymentForm } from './forms/adyen';
import * as forms from './forms/providers';

interface Provider {
  Form: new (options: forms.ProviderOptions) => AnyView;
  sign: string;
  /** Its form has had the amount signed, and is of no use for another. */
  isForAmount?: boolean;
}

/** By the key of a payment type: its name as a table would be called. */
const providers = new Map<string, Provider>([
  ['eway', { Form: forms.EwayPaymentForm, sign: card }],
  ['integrapay', { Form: forms.IntegrapayPaymentForm, sign: card }],
  ['paypal', { Form: forms.PaypalPaymentForm, sign: wallet }],
  ['adyen', { Form: AdyenPaymentForm, sign: wallet, isForAmount: true }],
  ['banktransfer', { Form: forms.BanktransferPaymentForm, sign: bank }],
  ['placeorder', { Form: forms.PlaceorderPaymentForm, sign: parcel }],
]);

interface Panel {
  id: string;
  key: string;
  name: string;
  type: AnyRecord;
}
type Given = Pick<forms.ProviderOptions, 'confirm' | 'target' | 'hiddenFields'> & { model?: AnyRecord; collection?: AnyList };

/** One form for each payment type (`collection`), of which one is open at a time. */
export class PaymentForm extends View<Given> {
  static override redrawOn = { model: 'sync' };

  /**
   * Worked out once, when the view is made: a type that joins the collection later gets no panel.
   */
  private readonly panels = panelsOf(this.options.collection?.models ?? []);

  override template() {
    // This counts the types that were given, not the panels. Two types of which one has no form
    // still show a section with a summary, and so does the 'Place Order' that stands in for a
    // missing collection.
    if (this.options.collection?.length === 1) return this.panels.map(panel => this.formOf(panel));
    // The shared `name` makes the browser close one section when another opens. The first starts
    // open; lit writes the attribute again only if its value changes, so a redraw leaves the
    // buyer's choice alone.
    return this.panels.map(
      (panel, index) => html`
      <details name="payment" id=${panel.id} ?open=${!index}>
        <summary>${icon(providers.get(panel.key)!.sign)}${panel.name}${icon(down)}</summary>
        ${this.formOf(panel)}
      </details>`,
    );
  }

  private formOf({ key, type: model }: Panel) {
    const { confirm, target, hiddenFields, model: invoice } = this.options;
    const { Form, isForAmount } = providers.get(key)!;
    const form = () => new Form({ model, formId: `Payment${upperCaseFirst(key)}`, confirm, target, hiddenFields });
    // A form that is bound to an amount has the total in its place name. When the total goes from
    // 20 to 18 the name changes and a new form is made, while the other forms keep theirs.
    const place = isForAmount ? `${key} ${invoice?.text('total')}` : key;
    return this.place(place, () => form().on('trigger:formSubmit', (...details) => tellHost('PaymentButtonClick', ...details)));
  }
}

function panelsOf(types: readonly AnyRecord[]): Panel[] {
  if (!types.length) {
    const name = 'Place Order';
    return [{ id: tableName(name), key: 'placeorder', name, type: recordOf('Core.PaymentType', { type: 'placeorder', name }) }];
  }
  // Back from a provider's page, only the type that was begun with is left.
  const { result, pid } = parseQuery();
  // If the id in the address matches no type, the whole list is shown.
  const begun = result === 'confirm' && types.find(({ id }) => compareIds(id, pid));
  return (begun ? [begun] : types).flatMap(listed => {
    // The name of the listed type gives the key, but the record handed to the form is the first
    // one whose `type` equals that key. If the key has no provider or no record has that type, the
    // entry is dropped with a warning.
    const name = listed.text('name');
    const key = tableName(name);
    const type = providers.has(key) && types.find(other => other.get('type') === key);
    if (!type) getLogger('VESKA.Payment.Checkout').warn(`There is no form for the payment type "${name}"`);
    return type ? [{ id: key, key, name, type }] : [];
  });
}
