/*
 * Checks that the token decides which card form is drawn, and that both kinds answer through the
 * same two methods.
 */
import { expect, test } from 'vitest';
import { createCardForm } from '.';

test('the stand-in gives a fresh nonce for the chosen card each time', async () => {
  const container = document.createElement('div');
  // The script address stays empty because this form loads none.
  const form = await createCardForm(container, 'stand-in', '');
  const [first, second] = [await form.requestPaymentMethod(), await form.requestPaymentMethod()];
  container.querySelector('select')!.selectedIndex = 1;
  expect(first!.nonce).toMatch(/^stand-in-accepted-/);
  expect(second!.nonce).not.toBe(first!.nonce);
  expect((await form.requestPaymentMethod())!.nonce).toMatch(/^stand-in-declined-/);
});

// The script is a data address that defines the global library itself, so no network is needed. It
// writes the token into the container, which shows that the token was handed on.
test('any other token goes to the drop-in, whose refusal gives no payment method', async () => {
  const script = `braintree = { dropin: { async create({ authorization, container }) {
    container.append(authorization);
    return { requestPaymentMethod: () => Promise.reject(new Error('No payment method is available.')) };
  } } }`;
  const container = document.createElement('div');
  const form = await createCardForm(container, 'sandbox_key', `data:text/javascript,${encodeURIComponent(script)}`);
  expect([container.textContent, await form.requestPaymentMethod()]).toEqual(['sandbox_key', undefined]);
});
