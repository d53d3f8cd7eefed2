/*
 * Draws the checkout and its payment forms in a browser page and checks what a buyer sees, what a
 * request carries and what the host is told. Where a test sends requests, a stub given to
 * `connect` answers them and often records the body. The address, the configuration, the signed-in
 * user and the listeners on the bus are shared by the page, so the tests that change them put them
 * back when they finish.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import '../../entities';
import '../../core/late';
import { show } from '../../gallery/testing';
import { configure } from '../config';
import { connect, listOf, recordOf } from '../data';
import type { Row } from '../entity';
import { setUser } from '../session/session';
import { Checkout, checkoutBus, PaymentCheckoutPaymentLayout, PaymentForm } from '.';

/**
 * Shows a checkout and returns a function that reads the trimmed texts of the elements matching a
 * selector. It queries anew at each call, so it can be polled while the page changes.
 */
function checkoutOf(values: Row, options: Row) {
  const usual = {
    total: '12.5',
    _member_id: { id: 1 },
    _promotion_id: {},
    _invoice_address_id: { member_address_id: 1 },
    _invoice_line_items: [],
  };
  const model = Object.assign(recordOf('Examples.Invoice').set({ ...usual, ...values }, { fromServer: true }), { updateInvoice() {} });
  // Set when the checkout shows its view in the region. Without that the query would throw, so the
  // case with no buyer also proves that a view is shown, though an empty one.
  let el!: HTMLElement;
  Checkout.createView({ region: { show: view => ({ el } = show(() => view)) }, model, status: 'checkout', ...options });
  return (selector: string) => [...el.querySelectorAll(selector)].map(({ textContent }) => textContent.trim());
}

// The texts come in document order. 'Place Order' is the summary of the panel that stands in when
// no payment types are given, and 'Thanks' is found as a `b` element, so the message is drawn as
// markup.
test.each([
  ['checkout', {}, {}, ['Addresses', 'Your Order', 'Promotional Code', 'Place Order']],
  ['confirm', {}, { status: 'confirm' }, ['Your Order', 'Place Order']],
  ['no payment', {}, { displayPayment: false, displayAddress: false }, ['Your Order', 'Promotional Code']],
  ['no buyer', { _member_id: null }, {}, []],
  ['another status', {}, { status: 'done', message: '<b>Thanks</b>' }, ['Thanks']],
])('the sections of a checkout: %s', (_, values, options, sections) => {
  expect(checkoutOf(values, options)('legend, summary, b')).toEqual(sections);
});

test('in the app a buyer who is not signed in is asked to, and then for an address', async () => {
  // The same answer goes to whatever is requested, the login included.
  connect({ send: () => Response.json({ id: 1, _member: { id: 2, first_name: 'Mia' } }) });
  configure({ isApp: true });
  onTestFinished(() => {
    configure({ isApp: false });
    setUser();
    localStorage.clear();
  });
  // An empty member leads to the login, unlike the `null` in the table above, which leaves the
  // checkout without sections.
  const textsOf = checkoutOf({ _member_id: {} }, {});
  await page.getByLabelText('Email').first().fill('mia@example.com');
  await page.getByLabelText('Password').first().fill('secret');
  await page.getByRole('button', { name: 'Login', exact: true }).click();
  await expect.poll(() => textsOf('.checkout-details legend')).toEqual(['Addresses']);
});

test('back from PayPal, its token and payer id stand in the form', () => {
  const { href } = location;
  // The address must be changed before the form is made, because the query is read while it is
  // constructed.
  history.replaceState(null, '', '?result=confirm&token=T1&PayerID=P1');
  onTestFinished(() => history.replaceState(null, '', href));
  const { el } = show(() => new PaymentForm({ collection: listOf('Core.PaymentType', [{ name: 'PayPal', type: 'paypal' }]) }));
  expect(['Token', 'PayerId'].map(id => el.querySelector<HTMLInputElement>(`#PaymentPaypal${id}`)?.value)).toEqual(['T1', 'P1']);
});

test('without payment types an order is placed by one button, but not past a code that was typed and not applied', async () => {
  const placed = vi.fn();
  checkoutBus.on('trigger:paymentCheckout:onPaymentCheckoutPaymentButtonClick', type => placed(type.get('type')));
  onTestFinished(() => void checkoutBus.off());
  checkoutOf({}, {});
  const code = page.getByPlaceholder('Code');
  const order = page.getByRole('button', { name: 'Place Order' });
  await code.fill('WELCOME10');
  // This press is held back and moves the focus to the code. That the host hears of one press in
  // the end, not two, proves it.
  await order.click();
  await expect.element(code).toHaveFocus();
  await code.fill('');
  await order.click();
  await expect.poll(() => placed.mock.calls).toEqual([['placeorder']]);
});

test('Adyen is posted exactly what was signed', async () => {
  let asked = {};
  connect({
    // Keeps the fields of the request for comparison, then answers with the signature and the end
    // of its validity, in that order.
    send: (_, { body }) => ((asked = Object.fromEntries(new URLSearchParams(String(body)))), Response.json(['signature', 'until'])),
  });
  // The amount is sent in hundredths and rounded: 19.999 becomes '2000'. The payment method's
  // reference 'visa' wins over the type's own brand code 'other'.
  const type = { name: 'Adyen', type: 'adyen', local_amount: 19.999, brandCode: 'other', _payment_method_id: { adyen_reference: 'visa' } };
  const { el } = show(() => new PaymentForm({ collection: listOf('Core.PaymentType', [type]) }));
  const posted = () => Object.fromEntries(new FormData(el.querySelector('form')!));
  // The signature arrives later than the form, so the comparisons below must wait for it.
  await expect.poll(() => posted().merchantSig).toBe('signature');
  expect(asked).toMatchObject({ paymentAmount: '2000', brandCode: 'visa' });
  expect(posted()).toEqual({ ...asked, merchantSig: 'signature', sessionValidity: 'until' });
  // A single payment type is shown without a section to open.
  expect(el.querySelector('details')).toBeNull();
});

test('another total leaves the chosen way to pay open, with the card that was typed, and only Adyen begins anew', async () => {
  const amounts: unknown[] = [];
  connect({
    send: (_, { body }) => (amounts.push(new URLSearchParams(String(body)).get('paymentAmount')), Response.json(['signature', 'until'])),
  });
  const paymentTypes = listOf('Core.PaymentType', [
    { name: 'Adyen', type: 'adyen', local_amount: 20 },
    { name: 'eWAY', type: 'eway' },
  ]);
  const invoice = recordOf('Examples.Invoice').set({ total: '20', _invoice_address_id: { member_address_id: 1 } });
  show(() => new PaymentCheckoutPaymentLayout({ model: Object.assign(invoice, { updateInvoice() {} }), collection: paymentTypes }));
  await page.getByText('eWAY').click();
  const number = page.getByRole('textbox', { name: 'Card Number' });
  await number.fill('4111111111111111');

  // Both amounts have to change: `local_amount` is what gets signed, while the invoice's total
  // decides whether a new Adyen form is made. The 'sync' comes last, as it sets off the redraw.
  paymentTypes.at(0)!.set({ local_amount: 18 });
  invoice.set({ total: '18' }).trigger('sync', invoice);
  // Two requests, one for each total, show that the form was made anew once.
  await expect.poll(() => amounts).toEqual(['2000', '1800']);
  await expect.element(number).toBeVisible();
  await expect.element(number).toHaveValue('4111111111111111');
});

test('a card is checked with its payment type, and goes into no request', async () => {
  const good = { card_holders_name: 'Mia', card_type: 'VISA', card_cvn: '123', card_expiry_month: '01', card_expiry_year: '2040' };
  const card = recordOf('Core.PaymentCreditCard').set(good);
  const type = recordOf('Core.PaymentType').set({ credit_card: card });
  // Sets a number of that many fours and returns the payment type's complaint about its card, if
  // there is one. Lengths of 13 and 17 are refused, 14 and 16 pass.
  const errorWith = (digits: number) => (card.set({ card_number: '4'.repeat(digits) }), type.validate()?.credit_card);
  const refusal = 'Please check your card details';
  expect([13, 17, 14, 16].map(errorWith)).toEqual([refusal, refusal, undefined, undefined]);
  // The card holds sixteen fours by now, so a leak into the JSON of either record would show.
  expect(JSON.stringify([type, card])).not.toContain('4444');
  await expect(card.save()).rejects.toThrow('never saved');
});

test('a card number may be typed as it is printed', async () => {
  const type = recordOf('Core.PaymentType').set({ name: 'IntegraPay', type: 'integrapay' });
  show(() => new PaymentForm({ collection: listOf('Core.PaymentType', [type]) }));
  const number = page.getByRole('textbox', { name: 'Card Number' });
  await number.fill('4111 1111-1111 1111');
  // Moves the focus out of the number's field before its value is checked.
  await page.getByRole('textbox', { name: 'Card Holders Name' }).click();
  await expect.element(number).toHaveValue('4111111111111111');
});
