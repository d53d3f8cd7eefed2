/*
 * Leads an order through four slides: room, cart, payment and pick-up. The slides share one
 * `Pack`: they read from it, and each change goes to the server, whose answer fills it again. The
 * cart and the checkout are components drawn into a hosted region, and they report through their
 * vents, to which the wizard listens. A slide that has to wait for the server holds the wizard
 * back in `beforeNext`, and `leave` moves it on once the answer has come.
 */
import { html } from 'lit-html';
import { TextField } from '../../lib/controls';
import { listOf, type AnyList, type AnyRecord } from '../../lib/data';
import { Cart, Checkout, type CartEdits, type PaymentCartLayout, type ProviderForm } from '../../lib/payment';
import { parseQuery, screens, type TileApplication } from '../../lib/shell';
import { busy, onEnter, Order, Region, showMessage, View } from '../../lib/views';
import { WizardView, type Slide } from '../../lib/wizard';
import { Pack } from './pack';

interface Given {
  tile: TileApplication;
  pack: Pack;
  paymentTypes: AnyList;
}

/**
 * The places of the slides in the array of `packWizard`. Both must change together, as `leave`
 * compares these numbers with the current slide.
 */
const at = { room: 0, cart: 1, payment: 2, pickUp: 3 };

export default screens({
  title: 'Examples',
  needs: { pack: () => new Pack().load(), paymentTypes: () => listOf('Core.PaymentType').fetch({ where: { active: 1 }, sort: 'id' }) },
  routes: { '': packWizard },
});

function packWizard(given: Given) {
  const { tile, pack } = given;
  const { result } = parseQuery();
  // An order with `paid_by` opens at 3, whatever the address says. Otherwise any `result` in the
  // address opens the payment at 2, and without one the wizard begins at 0.
  const wizard = new WizardView({
    title: 'Move-in pack',
    slides: [roomSlide(pack), cartSlide(pack), paymentSlide(given), pickUpSlide(pack)],
    currentSlide: pack.get('paid_by') ? at.pickUp : result ? at.payment : at.room,
    vAlignButton: 'bottom',
    finishText: 'Start again',
  });
  if (result === 'cancel') showMessage('message', 'The payment was cancelled.');
  wizard.on('trigger:wizard:finished', () => busy(undefined, () => pack.startAnew().then(() => tile.navigate('', { replace: true }))));
  answerCart(wizard, pack);
  answerCheckout(wizard, pack);
  return wizard;
}

function answerCart(wizard: WizardView, pack: Pack) {
  // `on('Update', …)` listens for `trigger:paymentCart:onUpdate`. The button that came with the
  // event goes to `busy` along with the work.
  const on = (command: string, work: (quantities: CartEdits) => Promise<unknown>) =>
    wizard.listenTo(Cart.vent, `trigger:paymentCart:on${command}`, (edits, button) => busy(button, () => work(edits)));
  on('Update', quantities => pack.choose({ quantities }));
  on('Empty', () => pack.choose({ quantities: [] }));
  // The step waits for the answer, so the payment slide starts from the total that belongs to
  // these quantities.
  on('Checkout', quantities => pack.choose({ quantities }).then(() => leave(wizard, at.cart)));
}

function answerCheckout(wizard: WizardView, pack: Pack) {
  const on = (event: string, work: (type: AnyRecord, form: ProviderForm) => unknown) =>
    wizard.listenTo(Checkout.vent, `trigger:paymentCheckout:onPaymentCheckout${event}`, work);
  on('PromotionalCodeEvent', () => {
    // With the action `apply` and the code `MOVE10` this sends `{ code: 'MOVE10' }`, with another
    // action `{ code: null }`. The null is sent explicitly, since an undefined code would drop out
    // of the JSON.
    const promotion = pack.related('promotion_id')!;
    return busy(undefined, () => pack.choose({ code: promotion.get('action') === 'apply' ? promotion.text('code') : null }));
  });
  on('PaymentButtonClick', (type, form) =>
    busy(form.button, async () => {
      // False means that the browser is leaving for a provider. The wizard then stays where it is,
      // and the card's details stay on the payment type.
      if (!(await pack.payWith(type, form))) return;
      // Only after `payWith`, which reads the approved token out of `credit_card`. The payment
      // types outlive the slide, so a used token would otherwise stay with them.
      type.unset('credit_card');
      leave(wizard, at.payment);
    }),
  );
}

/** After an answer of the server, unless the person has gone elsewhere meanwhile. */
function leave(wizard: WizardView, slide: number, bypass = false) {
  if (!wizard.isDestroyed && wizard.options.currentSlide === slide) wizard.trigger('trigger:next', bypass);
}

/**
 * Gives back false so that a guard can show its reason and hold the wizard in a single `return`.
 */
function refuse(reason: string) {
  showMessage('alert', reason);
  return false;
}

function roomSlide(pack: Pack): Slide {
  let field: InstanceType<typeof TextField>;
  const notes = 'The pack waits for you at the front desk, marked with this number.';
  return {
    name: 'Your room',
    // Kept in the closure because `onRender` and `beforeNext` need the same field that is on show.
    layout: () => (field = new TextField({ label: 'Room', required: true, notes, value: pack.get('room'), className: 'card' })),
    onRender() {
      // Enter asks for the next step without a bypass, so it passes through `beforeNext` as well.
      onEnter(field.el, () => this.trigger('trigger:next'));
    },
    beforeNext(wizard) {
      // A placed order lets the person through without sending the room again.
      if (pack.get('paid_by')) return true;
      // `' 12 '` is stored as `'12'`, and a field with nothing but spaces counts as empty.
      const room = field.value.trim();
      // The bypass is needed here: `beforeNext` returns false as long as the order is not placed,
      // so a plain step would send the room again instead of moving on.
      if (room) void busy(undefined, () => pack.choose({ room }).then(() => leave(wizard, at.room, true)));
      else field.showError('Room is required');
      // Holds the wizard in both cases: the room is still on its way, or it is missing.
      return false;
    },
  };
}

function cartSlide(pack: Pack): Slide {
  let cart: Region;
  // Remembers the region when the component starts, because `beforeNext` later asks its current
  // view whether the quantities were edited.
  const start = (region: Region) => Cart.createView({ region: (cart = region), model: pack, displayQuantity: true });
  return {
    name: 'Cart',
    layout: () => new Hosting({ start }),
    beforeNext() {
      if (!pack.related('cart_line_items')!.length) return refuse('Your cart is empty. Going back a step fills it again.');
      const view = cart.currentView as PaymentCartLayout;
      if (!view.isEdited) return true;
      view.checkOut(); // Stores the quantities first, and then goes on.
      return false;
    },
  };
}

function paymentSlide({ tile, pack, paymentTypes }: Given): Slide {
  // May find nothing when no such payment type is active; `tellAdyen` then does nothing.
  const adyen = paymentTypes.models.find(type => type.get('type') === 'adyen');
  const tellAdyen = () => adyen?.set({ local_amount: pack.get('total'), local_currency: 'AUD', brandCode: 'visa', paymentName: 'Adyen' });
  function start(region: Region) {
    // `paid_by` goes before this. With `result=confirm` an unpaid order shows `confirm`; `cancel`,
    // or no result at all, shows `checkout`.
    const status = parseQuery().result === 'confirm' ? 'confirm' : 'checkout';
    const message = '<p class="card">This order has been placed.</p>';
    tellAdyen();
    Checkout.createView({
      region,
      model: pack,
      paymentTypes,
      message,
      displayQuantity: true,
      status: pack.get('paid_by') ? 'placed' : status,
    });
  }
  return {
    name: 'Payment',
    // `Pack` triggers `sync` after each answer, so a total that a promotional code has changed
    // reaches the payment type too.
    layout: () => new Hosting({ start }).listenTo(pack, 'sync', tellAdyen),
    beforeNext({ el }) {
      if (pack.get('paid_by')) return true;
      // Looks only inside an element that is open. A missing signature field and an empty one are
      // refused alike.
      const signed = el.querySelector<HTMLInputElement>('[open] [name=merchantSig]');
      if (!signed?.value) return refuse('Please pay first.');
      signed.form!.requestSubmit(); // Unlike `submit`, it can be held back: a promotional code may still wait in its field.
      return false;
    },
    // What a provider has put into the address must not outlast this slide.
    beforeDestroy: () => tile.navigate('', { replace: true, trigger: false }),
  };
}

const pickUpSlide = (pack: Pack): Slide => ({
  name: 'Pick-up',
  layout: () => new PickUp({ model: pack }),
});

/** A slide that lends its room to a component. */
class Hosting extends View<{ start(region: Region): void }> {
  private readonly region = new Region();

  override template() {
    return this.place('region', () => this.region);
  }

  /**
   * The template has to place the region first; only then does the component get it to draw in.
   */
  override onShow() {
    this.options.start(this.region);
  }
}

/**
 * Shows the placed order from its invoice lines, whereas the cart slide checks the cart lines.
 */
class PickUp extends View<{ model: Pack }> {
  static override className = 'stack';

  override template() {
    const { model } = this;
    return html`
      <section class="card stack">
        <h2>Thank you</h2>
        <p>Your pack for room ${model.text('room')} waits at the front desk. You chose ${model.text('paid_by')}; in this example nothing is charged.</p>
      </section>
      ${this.place('order', () => new Order({ model, collection: model.related('invoice_line_items')! }))}`;
  }
}
