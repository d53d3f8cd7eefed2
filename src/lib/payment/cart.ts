/*
 * Draws a cart as a table with command buttons and turns the buyer's presses into events on
 * `cartBus`. What the buyer typed or ticked lives only in the inputs of the rows: `edits` reads it
 * from there when a command is given, and the models keep the old quantities until the host
 * changes them. A press in the commands view goes up as "command" to the layout, which collects
 * the edits, refuses unreadable quantities and triggers the event for the host. The rows must
 * therefore be drawn before edits are asked for.
 */
import { html, nothing } from 'lit-html';
import type { AnyList, AnyRecord } from '../data';
import type { Id } from '../entity';
import { CollectionView, confirm, foundStatus, holdWork, settleWork, showMessage, View } from '../views';
import { cartBus } from './buses';
import { amountOf, heldList, showFor, type Hosted } from './invoice';

interface CartColumns {
  displayQuantity?: boolean;
  displayDiscount?: boolean;
  /** Hosts pass it on from their settings. The price shows in any case. */
  displayPrice?: boolean;
}
/** `model` holds `cart_line_items`, and has a `discount` and a `subtotal`. */
type CartOptions = CartColumns & { model: AnyRecord; displayBack?: boolean };
type Lines = CartColumns & { model: AnyRecord; collection: AnyList };

/** What the buyer wants of each line. One that is ticked for removal has the quantity 0. */
export type CartEdits = { id: Id; quantity: number }[];

const emptyQuestion = 'Are you sure you want to empty the cart?';

/** Shows a cart. It changes nothing itself: the host listens on `vent`. */
export const Cart = {
  vent: cartBus,
  createView: (options?: Hosted & CartOptions) => showFor('Payment.Cart', options, given => new PaymentCartLayout(given)),
};

export class PaymentCartLayout extends View<CartOptions> {
  static override tag = 'fieldset';
  static override className = 'card veska-payment-cart';

  /**
   * Field order matters: the table in the next field is built from `lines`. Table and commands
   * share this one object, and so the same list.
   */
  private readonly lines = { ...this.options, collection: heldList(this.model, 'cart_line_items') };
  private readonly table = new PaymentCart(this.lines);

  constructor(options: CartOptions) {
    super(options);
    // Work is held from the start and settled at each "sync" of the model, which is when the
    // host's answer has arrived.
    holdWork(this.el);
    this.listenTo(this.model, 'sync', () => settleWork(this.el));
  }

  /** Whether a quantity was changed that the host does not know yet. */
  get isEdited() {
    // `edits` keeps the order of the collection, so a position finds the same line in both. A
    // ticked line of 2 asks for 0 and counts as edited. So does an unreadable quantity, because
    // NaN differs from every number.
    return this.table.edits().some(({ quantity }, position) => quantity !== Number(this.lines.collection.at(position)!.get('quantity')));
  }

  /**
   * Lets a host start the checkout from outside the cart's own buttons. It takes the same way as a
   * press, including the check of the quantities.
   */
  checkOut(button?: Element) {
    this.command('Checkout', button);
  }

  override template() {
    // Back goes straight to the bus with an empty list of edits. It skips `command`, so an
    // unreadable quantity does not hold the buyer here.
    const back = html`<p class="back"><button type="button" class="button quiet veska-back-button"
      @click=${({ currentTarget }: Event) => cartBus.trigger('trigger:paymentCart:onBack', [], currentTarget)}>&lt;&lt; Back</button></p>`;
    const commands = () => new PaymentCartCommands(this.lines).on('command', (name, button) => this.command(name, button));
    // Counts the stored quantities, not the typed ones: lines of 2 and 3 give 5, even while
    // somebody is typing a 4.
    const pieces = this.lines.collection.models.reduce((sum, line) => sum + Number(line.get('quantity')), 0);
    return html`
      <legend>Cart</legend>
      ${this.options.displayBack ? back : nothing}
      <div class="veska-payment-cart-content">${this.place('table', () => this.table)}</div>
      ${this.place('commands', commands)}
      ${foundStatus(`${pieces} in the cart, sub-total ${amountOf(this.model, 'subtotal')}`)}`;
  }

  private command(name: string, button?: Element) {
    // Empty needs no edits, and without them the check below cannot stop it over a quantity that
    // is about to go anyway.
    const edits = name === 'Empty' ? [] : this.table.edits();
    // One NaN is enough to stop the whole command: the buyer sees the message and the host hears
    // nothing.
    if (edits.some(({ quantity }) => Number.isNaN(quantity))) return showMessage('alert', 'A quantity must be a whole number.');
    cartBus.trigger(`trigger:paymentCart:on${name}`, edits, button);
  }
}

export class PaymentCart extends View<Lines> {
  static override tag = 'table';
  static override className = 'amounts';

  private readonly rows = new CollectionView({
    tagName: 'tbody',
    collection: this.collection,
    // The overrides have to come after the spread. Each row gets its own line as `model` instead
    // of the cart, and the cart's list is taken out of its options.
    childView: (model: AnyRecord) => new PaymentCartLineItem({ ...this.options, model, collection: undefined }),
  });

  edits(): CartEdits {
    // Goes through the models and asks the row of each one, so every line gives one entry, changed
    // or not. A line without a drawn row would break this.
    return this.collection.models.map(line => ({ id: line.id!, quantity: (this.rows.viewOf(line) as PaymentCartLineItem).wanted }));
  }

  /**
   * The columns of head, rows and foot have to add up. With the quantity shown and no discount
   * there are five: the note spans 3, then come the label and the sum. Without the quantity there
   * are four, and the note spans 2. The discount adds one cell to each.
   */
  override template() {
    const { model, displayQuantity, displayDiscount } = this.options;
    return html`
      <thead><tr>
        <th scope="col" class="remove">
          <input type="hidden" name="data[select_all]" id="veskaSelectAll_" value="0">
          <label class="tick"><input type="checkbox" class="veska-select-all" name="data[select_all]" value="1"
            aria-label="Remove all" @change=${this.selectAll}>Remove</label>
        </th>
        ${displayQuantity ? html`<th scope="col" class="quantity">Qty.</th>` : nothing}
        <th scope="col" class="name">Product(s)</th><th scope="col" class="price">Price</th>
        ${displayDiscount ? html`<th scope="col" class="discount">Discount</th>` : nothing}
        <th scope="col" class="total">Total</th>
      </tr></thead>
      ${this.place('rows', () => this.rows)}
      <tfoot><tr>
        <td colspan=${displayQuantity ? 3 : 2} class="notes">Please click on "Update" if you change the quantity or remove a product.</td>
        <th scope="row">Sub-total</th>
        ${displayDiscount ? html`<td class="discount">${amountOf(model, 'discount')}</td>` : nothing}
        <td class="sum">${amountOf(model, 'subtotal')}</td>
      </tr></tfoot>`;
  }

  /**
   * Once the last line has gone, a tick in the head would stay behind over an empty table, since
   * the template does not bind its state.
   */
  override afterRender() {
    if (!this.collection.length) this.el.querySelector<HTMLInputElement>('.veska-select-all')!.checked = false;
  }

  /**
   * Setting `checked` from code fires no change event on the rows' boxes. None is needed, because
   * `wanted` looks at their state only when it is asked.
   */
  private selectAll({ target }: Event) {
    for (const box of this.el.querySelectorAll<HTMLInputElement>('.veska-select-all-input'))
      box.checked = (target as HTMLInputElement).checked;
  }
}

export class PaymentCartLineItem extends View<CartColumns & { model: AnyRecord; collection?: undefined }> {
  static override tag = 'tr';

  /** The quantity that the row asks for; NaN when what was typed is none. */
  get wanted() {
    // The tick wins over whatever stands in the quantity field.
    if (this.el.querySelector('.veska-select-all-input:checked')) return 0;
    const typed = this.el.querySelector<HTMLInputElement>('.veska-payment-cart-quantity')?.value.trim();
    // Without the quantity column there is no input to read, so the line keeps the quantity it
    // has.
    if (typed === undefined) return Number(this.model.get('quantity'));
    // Digits only: " 3 " was trimmed and gives 3, while an empty field, "1.5" and "-1" give NaN. A
    // typed 0 passes and means the same as a tick.
    return /^\d+$/.test(typed) ? Number(typed) : NaN;
  }

  override template() {
    const { model, displayQuantity, displayDiscount } = this.options;
    const name = model.text('name');
    // lit-html compares a bound property with the value it set last. A redraw with the same stored
    // quantity therefore leaves what the buyer has typed.
    const quantity = html`<td class="quantity"><span class="veska-input"><input class="veska-payment-cart-quantity" inputmode="numeric"
      aria-label="Quantity of ${name}" .value=${model.text('quantity')}></span></td>`;
    return html`
      <td class="remove">
        <input type="hidden" name="data[multiple]" value="0">
        <label class="tick"><input type="checkbox" class="veska-select-all-input" name="data[multiple]" value=${model.id!} aria-label="Remove ${name}"></label>
      </td>
      ${displayQuantity ? quantity : nothing}
      <td class="name">${name}</td><td class="price">${amountOf(model, 'item_price')}</td>
      ${displayDiscount ? html`<td class="discount">${amountOf(model, 'item_discount')}</td>` : nothing}
      <td class="total">${amountOf(model, 'total')}</td>`;
  }
}

/** Raises "command" with the command's name and its button. */
export class PaymentCartCommands extends View<Lines> {
  static override tag = 'p';
  static override className = 'veska-payment-cart-commands';

  override template() {
    // `currentTarget` is read during the event itself, so the button that is passed on is the one
    // with the listener, even if something inside it was hit.
    const press = (name: string) => (event: Event) => this.trigger('command', name, event.currentTarget);
    return html`
      <button type="button" class="button secondary veska-update-button" @click=${press('Update')}>Update Cart</button>
      <button type="button" class="button quiet danger veska-empty-button" title=${emptyQuestion} @click=${this.askToEmpty}>Empty Cart</button>
      ${this.collection.length ? html`<button type="button" class="button veska-checkout-button" @click=${press('Checkout')}>Checkout</button>` : nothing}`;
  }

  /**
   * The button is taken out of the event before the `await`: by the time the question is answered,
   * the browser has reset `currentTarget` to null. When the buyer declines, no command is raised.
   */
  private async askToEmpty({ currentTarget: button }: Event) {
    if (await confirm(emptyQuestion, { warning: true })) this.trigger('command', 'Empty', button);
  }
}
