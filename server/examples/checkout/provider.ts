/*
 * Stands in for the payment providers with one page and a few routes, and places the order once
 * the buyer agrees. `begin` notes a payment and hands out its token, the browser brings that token
 * to the page, and `answer` takes the buyer's decision. Most types are completed there, but
 * PayPal's is only approved and waits for `confirm`. Payments are held in memory, so a restart
 * forgets those under way.
 */
import { randomUUID } from 'node:crypto';
import type { Context } from 'hono';
import { html } from 'hono/html';
import type { Row } from '../../database';
import { bodyOf } from '../../http/requests';
import { portalPage } from '../../pages';
import type { Person } from '../../person';
import { Problem } from '../../problem';
import type { Server } from '../../server';
import { amount, Order } from './orders';

export const providerAddress = '/examples/payment-provider';

/** One try to pay a stored order at a provider. Its token is PayPal's token, eWAY's access code and Adyen's signature. */
interface Payment {
  token: string;
  buyer: Person;
  type: Row;
  /**
   * In cents, as the order stood when the payment began. `complete` compares it with the order as
   * it stands then.
   */
  total: number;
  /** The page that the buyer came from. */
  back: string;
  /**
   * Set when the buyer presses Pay. `confirm` refuses a payment without it.
   */
  isApproved?: boolean;
}

/** One plain page that plays every payment provider. */
export class StandInProvider {
  /** The newest of each buyer and payment type. */
  private readonly payments = new Map<string, Payment>();

  constructor(private readonly server: Server) {
    const { app } = server;
    app.get(`${providerAddress}/button.svg`, c => c.body(button, 200, { 'content-type': 'image/svg+xml' }));
    app.get(providerAddress, c => this.page(c, this.find(c.req.query('token'))));
    app.post(providerAddress, c => this.arrive(c));
    app.post(`${providerAddress}/answer`, c => this.answer(c));
  }

  begin(c: Context, type: Row, order: Order) {
    const buyer = this.server.signedIn(c);
    // The app and the plain page show the same checkout, and the referer tells which of them to
    // return to.
    const isApp = /^\w+:\/\/[^/]+\/app\//.test(c.req.header('referer') ?? '');
    const payment = {
      token: randomUUID(),
      buyer,
      type,
      total: order.total,
      back: isApp ? '/app/#examples_checkout_tile' : '/examples/checkout#',
    };
    // A new try with the same payment type replaces the earlier one, whose token is then no longer
    // found.
    this.payments.set(`${buyer.user} ${type.id}`, payment);
    return payment.token;
  }

  /** The second step of a payment that the buyer has only approved so far. */
  confirm(c: Context, token: unknown) {
    const payment = this.find(token);
    if (!payment.isApproved || payment.buyer.user !== this.server.signedIn(c).user)
      throw new Problem(402, 'This payment has not been approved.');
    this.complete(payment);
  }

  /** A form that the browser posts. Of a card in it nothing is read. */
  private async arrive(c: Context) {
    // Both fields carry the payment's token, under the name that the imitated provider uses.
    const { EWAY_ACCESSCODE, merchantSig, paymentAmount } = await bodyOf(c);
    const { token, total } = this.find(EWAY_ACCESSCODE ?? merchantSig);
    // Checked only for a form with a signature. A form with an access code brings no amount that
    // is looked at.
    if (merchantSig && Number(paymentAmount) !== total) throw new Problem(422, 'This is not the amount that was signed.');
    // Status 303 turns the posted form into a GET of the page, so reloading it does not post
    // again.
    return c.redirect(`${providerAddress}?token=${token}`, 303);
  }

  private page(c: Context, { token, type, total }: Payment) {
    const content = html`
      <form class="card stack" method="post" action="${providerAddress}/answer">
        <h1>${type.name}: ${amount(total)}</h1>
        <p>This page stands in for every payment provider. Nothing is charged, and no card is read.</p>
        <input type="hidden" name="token" value="${token}">
        <div class="button-group">
          <button class="button" name="answer" value="pay">Pay</button>
          <button class="button quiet" name="answer" value="cancel">Cancel</button>
        </div>
      </form>`;
    return portalPage(this.server, c, { title: 'Payment provider', className: 'narrow', content });
  }

  private async answer(c: Context) {
    const { token, answer } = await bodyOf(c);
    const payment = this.find(token);
    // `back` contains a `#`, so the result lands in the fragment, as in
    // `/examples/checkout#?result=paid`. The browser's script reads it there, and it is not sent
    // to the server.
    const goBack = (query: Row) => c.redirect(`${payment.back}?${new URLSearchParams(query)}`, 303);
    // Anything but `pay` counts as cancelling. The payment is kept, so its page can still be
    // answered.
    if (answer !== 'pay') return goBack({ result: 'cancel' });
    payment.isApproved = true;
    // Returns before `complete`: the order stays open until the browser sends the token to `/pay`.
    if (payment.type.type === 'paypal') return goBack({ result: 'confirm', pid: payment.type.id, token, PayerID: 'STAND-IN' });
    this.complete(payment);
    return goBack({ result: 'paid' });
  }

  private complete({ buyer, type, total }: Payment) {
    // Loads the order again, since it may have changed after `begin`. Had it grown from 186.00 to
    // 801.00, `place` would answer 409. The payment is removed only after success, so an error
    // leaves it in the map.
    new Order(this.server.system, buyer).refuseUnlessPayable().place(type.name, amount(total));
    this.payments.delete(`${buyer.user} ${type.id}`);
  }

  /**
   * Searches the values, as the map's keys are buyer and type. A missing token matches none and
   * ends in the 404.
   */
  private find(token: unknown) {
    const payment = [...this.payments.values()].find(one => one.token === token);
    if (!payment) throw new Problem(404, 'This payment is not known. Please start it again.');
    return payment;
  }
}

const button = `<svg xmlns="http://www.w3.org/2000/svg" width="240" height="44"><rect width="240" height="44" rx="22" fill="#ffd766"/>
  <text x="120" y="27" font-family="sans-serif" font-size="15" font-weight="bold" text-anchor="middle">Check out (stand-in)</text></svg>`;
