import type { Context } from 'hono';
import { bodyOf } from '../../http/requests';
import { Problem } from '../../problem';
import type { Host } from '../host';
import { Order, tables } from './orders';
import { providerAddress, StandInProvider } from './provider';

const path = '/custom/examples/move_in_pack';
const paymentTypes = [
  { name: 'IntegraPay' },
  { name: 'PayPal' },
  { name: 'BankTransfer', description: 'Transfer the total within three days, with your room as the reference.' },
  { name: 'eWAY' },
  { name: 'Adyen' },
];

export const checkout: Host = {
  name: 'Move-in pack',
  about: 'A wizard with a cart and a checkout. The code is WELCOME10; one plain page stands in for the providers, and nothing is charged.',
  links: [
    { text: 'Order a pack', address: '/examples/checkout' },
    { text: 'In the app', address: '/app/#examples_checkout_tile' },
  ],
  tables,
  config: () => ({ payment: { adyenAddress: providerAddress, paypalButton: `${providerAddress}/button.svg` } }),

  routes(server) {
    const { app } = server;
    const provider = new StandInProvider(server);
    const orderOf = (c: Context) => new Order(server.callerOf(c), server.signedIn(c));
    // An inactive type is refused just like an unknown one.
    const offered = (wanted: { id?: number; type?: string }) => {
      const type = server.records('Core.PaymentType').first({ ...wanted, active: 1 });
      if (!type) throw new Problem(422, 'This way to pay is not offered.');
      return type;
    };

    app.get(path, c => c.json(orderOf(c).answer()));
    app.delete(path, c => c.json(orderOf(c).startAnew().answer()));
    app.put(path, async c => {
      // The body is awaited before the order is loaded. From there, loading, changing and storing
      // run without a pause, so no other request in this process can slip in between and be
      // overwritten.
      const choices = await bodyOf(c);
      return c.json(orderOf(c).choose(choices).answer());
    });

    app.post(`${path}/pay`, async c => {
      const { payment_type_id, total, token } = await bodyOf(c);
      // The order is checked before the payment type, so an empty cart or missing address is
      // reported first. An id that is not a number becomes 0.
      const [order, type] = [orderOf(c).refuseUnlessPayable(), offered({ id: Number(payment_type_id) || 0 })];
      // A token means the second step of a payment already begun. Without one, two types place the
      // order here against the total that the buyer saw, and the others get the provider's address
      // and a new token.
      if (token) provider.confirm(c, token);
      else if (['integrapay', 'banktransfer'].includes(type.type)) order.place(type.name, total);
      else return c.json({ provider: providerAddress, token: provider.begin(c, type, order) });
      return c.json({});
    });

    app.post('/feature/tollevo/tollevopaymentstile/calculate_signature', async c => {
      const { paymentAmount, currencyCode } = await bodyOf(c);
      const order = orderOf(c).refuseUnlessPayable();
      // The amount is in cents, as in `order.total`. It is only compared: the payment takes its
      // total from the order.
      if (Number(paymentAmount) !== order.total || currencyCode !== 'AUD') throw new Problem(422, 'This is not the amount of your order.');
      return c.json([provider.begin(c, offered({ type: 'adyen' }), order), new Date(Date.now() + 3_600_000).toISOString()]);
    });
  },

  seed(seed) {
    // The lower-case name becomes the type, so `BankTransfer` is stored as `banktransfer`, the
    // spelling that the routes compare with.
    for (const type of paymentTypes) seed.save('Core.PaymentType', { ...type, type: type.name.toLowerCase(), active: 1, settings: {} });
    seed.page({ name: 'Move-in pack', slug: 'examples/checkout', show: 0, security_scheme: 'members' }, [
      { tile: 'Examples.CheckoutTile' },
    ]);
  },
};
