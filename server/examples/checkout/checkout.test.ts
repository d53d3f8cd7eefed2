/*
 * Checks that the server's stored order, not the request, decides what is paid. Each test seeds a
 * site of its own, acts as a resident and goes through the HTTP routes.
 */
import { expect, test } from 'vitest';
import { serverForTest } from '../../testing';
import { checkout } from '.';

const order = '/custom/examples/move_in_pack';
const signature = '/feature/tollevo/tollevopaymentstile/calculate_signature';

test('only the amount of the stored order is signed, and only that amount pays it', async () => {
  const site = serverForTest();
  checkout.seed!(site.seed);
  const { member } = site.as('resident@example.com')!;
  const post = (address: string, body: object) => site.request('POST', address, body);
  // Without an address the signature would be refused with 422 as well, and the next check would
  // prove nothing about the amount.
  await site.request('PUT', order, { member_address_id: site.seed.insert('Core.MemberAddress', { member_id: member }) });

  expect((await post(signature, { paymentAmount: 1, currencyCode: 'AUD' })).status).toBe(422);
  // The usual pack in cents: 8900 + 4500 + 2 × 1400 + 2400 = 18600.
  const [token] = (await post(signature, { paymentAmount: 18_600, currencyCode: 'AUD' })).body;
  // The token is known but its payment is not approved yet, hence 402.
  expect((await post(`${order}/pay`, { payment_type_id: 2, token })).status).toBe(402);

  // Nine of product 1 and none of the rest make 80100 cents, no longer the signed 18600, so paying
  // answers 409.
  await site.request('PUT', order, { quantities: [{ id: 1, quantity: 9 }] });
  expect((await post('/examples/payment-provider/answer', { token, answer: 'pay' })).status).toBe(409);
  expect((await site.request('GET', order)).body).toMatchObject({ total: '801.00', paid_by: null });
});

test('an order without its address is not paid, also where that was deleted after it had been chosen', async () => {
  const site = serverForTest();
  checkout.seed!(site.seed);
  const { member } = site.as('resident@example.com')!;
  const member_address_id = site.seed.insert('Core.MemberAddress', { member_id: member });
  const { total } = (await site.request('PUT', order, { member_address_id })).body;
  // The order still holds the id of the address, but looking it up now finds nothing.
  await site.request('DELETE', `/feature/core/corememberaddress/api/${member_address_id}`);
  const { id } = site.server.records('Core.PaymentType').first({ type: 'banktransfer' })!;
  expect((await site.request('POST', `${order}/pay`, { payment_type_id: id, total })).body.message).toContain('select an address');
});
