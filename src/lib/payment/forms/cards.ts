/*
 * Draws the inputs for a payment card, bound to a record. A list of tuples says which inputs a
 * form has and under which record key, a shared table gives the settings for each kind of input,
 * and the base class joins the two into a row of columns. One concrete form also replaces the
 * record's validity check, which the check on its payment type calls later. The other adds hidden
 * inputs, among them an access code that is filled in just before the form is posted.
 */
import { html, nothing } from 'lit-html';
import { fieldView, type FieldSettings } from '../../controls';
import type { AnyRecord } from '../../data';
import { View } from '../../views';

const monthNames = ['JAN', 'FEB', 'MAR', 'APR', 'MAY', 'JUN', 'JUL', 'AUG', 'SEP', 'OCT', 'NOV', 'DEC'];
/**
 * The values have two digits and start at one: 'JAN' at index 0 becomes '01', 'DEC' at index 11
 * becomes '12'.
 */
const months = monthNames.map((option, index) => ({ value: String(index + 1).padStart(2, '0'), option }));
/**
 * A function, so that the current year is read at each draw. In 2030 it gives the strings '2030'
 * to '2044'.
 */
const years = () => Array.from({ length: 15 }, (_, index) => String(new Date().getFullYear() + index));

const typed = (label: string, autocomplete: string, placeholder = label) => ({ label, placeholder, autocomplete, maxlength: 255 });
const picked = (label: string, empty: string, options?: readonly unknown[]) => ({ control: 'ComboBox', label, empty, options }) as const;

/** Closes the gaps in what was typed: people copy a card's number as it is printed, in groups of four. */
function closeUp(this: { typed?: string }) {
  // Spaces and hyphens go, so '4111 1111-1111 1111' becomes '4111111111111111'. With nothing typed
  // the value stays undefined.
  this.typed = this.typed?.replace(/[\s-]/g, '');
}

/** What both kinds of card ask for. */
const asked = {
  holder: () => ({ width: 'medium-6', ...typed('Card Holders Name', 'cc-name') }),
  brand: () => ({ width: 'medium-6', ...picked('Card Type', 'Card Type') }),
  number: () => ({ width: 'medium-6', ...typed('Card Number', 'cc-number'), keyboardType: 'numeric', onInputChange: closeUp }),
  cvn: () => ({ width: 'medium-4', ...typed('Card Cvn', 'cc-csc', 'Card CVN'), keyboardType: 'numeric' }),
  month: () => ({ width: 'small-6 medium-4', ...picked('Expiry Month', 'Month', months) }),
  year: () => ({ width: 'small-6 medium-4', ...picked('Expiry Year', 'Year', years()) }),
};
type CardField = [what: keyof typeof asked, name: string, idSuffix: string, tooltip: string];

abstract class CardFields<Options extends object> extends View<Options & { model: AnyRecord; formId: string }> {
  static override className = 'card-fields';
  static override redrawOn = {};

  /**
   * The width is split off for the column and the rest goes to the field, where tooltip and id
   * come last and so win over the shared settings. The record key also names the place, so it must
   * be unique within a form. With the formId 'PaymentIntegrapayCreditCard' the number's id is
   * 'PaymentIntegrapayCreditCardCardNumber'.
   */
  protected fields(fields: readonly CardField[]) {
    const { model, formId } = this.options;
    return html`<div class="row form-fields">${fields.map(([what, name, idSuffix, tooltip]) => {
      const { width, ...settings } = asked[what]();
      const make = () => fieldView(model, name, { ...(settings as FieldSettings), tooltip, fieldId: formId + idSuffix });
      return html`<div class="columns ${width}">${this.place(name, make)}</div>`;
    })}</div>`;
  }
}

const plainFields: CardField[] = [
  ['holder', 'card_holders_name', 'CardHoldersName', 'Card Holders Name'],
  ['brand', 'card_type', 'CardType', 'Card Type'],
  ['number', 'card_number', 'CardNumber', 'Card Number'],
  ['cvn', 'card_cvn', 'CardCvn', 'Card CVN'],
  ['month', 'card_expiry_month', 'CardExpiryMonth', 'Expiry Month'],
  ['year', 'card_expiry_year', 'CardExpiryYear', 'Expiry Year'],
];

/** The fields of a `PaymentCreditCard`. Without `showCardType` this one card is valid without a type. */
export class CreditCardForm extends CardFields<{ showCardType?: boolean }> {
  constructor(options: { model: AnyRecord; formId: string; showCardType?: boolean }) {
    super(options);
    const { model, showCardType } = options;
    // `validate` gives something truthy when a rule is broken, hence the negation. Its list names
    // the keys to leave out: a buyer who is shown no card type could not satisfy a rule about it.
    // The function is set on this one record, so other cards keep their own check.
    model.isValid = () => !model.validate(showCardType ? [] : ['card_type']);
  }

  override template() {
    return this.fields(plainFields.filter(([what]) => what !== 'brand' || this.options.showCardType));
  }
}

const cvnTip = 'The card verification number, also commonly called ccv or cvc. This is usually found on the back of the card';
const ewayFields: CardField[] = [
  ['holder', 'EWAY_CARDNAME', 'EwayCardname', 'The name on the credit card'],
  ['number', 'EWAY_CARDNUMBER', 'EwayCardnumber', 'The number on the credit card'],
  ['cvn', 'EWAY_CARDCVN', 'EwayCardcvn', cvnTip],
  ['month', 'EWAY_CARDEXPIRYMONTH', 'EwayCardexpirymonth', 'The month that the card expires'],
  ['year', 'EWAY_CARDEXPIRYYEAR', 'EwayCardexpiryyear', 'The year that the card expires'],
];

/** The fields of an `EwayPaymentCreditCard`, with all else that eWAY wants posted. */
export class EwayCreditCardForm extends CardFields<{ hiddenFields?: { [name: string]: string } }> {
  /**
   * `EwayPaymentForm.post` finds the access code input by its id and overwrites the value, so the
   * two must change together.
   */
  override template() {
    return html`
      ${this.fields(ewayFields)}
      <input type="hidden" id="EwayPaymenttype" name="EWAY_PAYMENTTYPE" value="Credit Card">
      <input type="hidden" id="EwayAccesscode" name="EWAY_ACCESSCODE" value="<<AccessCode Goes Here>>">
      ${this.options.hiddenFields ? hiddenInputs(this.options.hiddenFields) : nothing}`;
  }
}

export const hiddenInputs = (values: { [name: string]: string }) =>
  Object.entries(values).map(([name, value]) => html`<input type="hidden" name=${name} value=${value}>`);
