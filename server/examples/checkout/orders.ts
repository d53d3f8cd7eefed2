/*
 * Keeps one move-in order for each user, stored as the buyer's choices in JSON, and works out
 * prices, discounts and totals from them whenever they are asked for. The constructor loads the
 * choices, the public methods check and change them, and `store` writes them back and returns the
 * order so that calls can be chained. An order with `paid_by` is placed and refuses changes until
 * `startAnew` clears it. `place` does not check the cart or the address itself, so call
 * `refuseUnlessPayable` first.
 */
import type { Row } from '../../database';
import { Problem } from '../../problem';
import type { Caller } from '../../records';

/** Prices are in cents. */
const products = [
  { id: 1, sku: 'LIN-S', name: 'Linen pack, single', price: 8900, usually: 1 },
  { id: 2, sku: 'KIT-1', name: 'Kitchen starter box', price: 4500, usually: 1 },
  { id: 3, sku: 'TOW-B', name: 'Bath towel', price: 1400, usually: 2 },
  { id: 4, sku: 'LAM-D', name: 'Desk lamp', price: 2400, usually: 1 },
];
const promotion = { id: 1, code: 'WELCOME10', share: 0.1 };
/**
 * The limit for one product, not for the whole cart.
 */
const mostOfOne = 20;

/** What a buyer has chosen. Every amount follows from it here, and none is taken from a request. */
interface Choices {
  room?: string;
  /** By product id. Missing: the usual pack. */
  quantities?: { [id: number]: number };
  /**
   * Only the id is kept. The address is looked up at each use, so a deleted one counts as missing.
   */
  address?: number;
  hasPromotion?: boolean;
  /**
   * The name of the payment type. Once set, it marks the order as placed.
   */
  paid_by?: string;
}

export const tables = 'CREATE TABLE IF NOT EXISTS example_orders (user INTEGER PRIMARY KEY, choices TEXT)';

/** One person's order. */
export class Order {
  private choices: Choices;

  constructor(
    private readonly caller: Caller,
    private readonly buyer: { user: number; member: number },
  ) {
    // A user without a row starts with no choices, which means the usual pack.
    const [row] = caller.database.all('SELECT choices FROM example_orders WHERE user = ?', [buyer.user]);
    this.choices = JSON.parse(row?.choices ?? '{}');
  }

  get total() {
    return this.lines().reduce((sum, line) => sum + line.total, 0);
  }

  choose({ room, quantities, member_address_id, code }: Row) {
    this.refuseIfPlaced();
    // Whoever comes from the first step to an empty cart finds the usual pack again.
    if (room !== undefined) Object.assign(this.choices, { room: String(room).slice(0, 255) }, !this.total && { quantities: undefined });
    // Comes after the room, which may reset an empty cart: quantities sent in the same request win
    // over that reset.
    if (quantities !== undefined) this.choices.quantities = quantitiesOf(quantities);
    // Null or 0 clears the address. Otherwise it is read through the caller's own records before
    // its id is kept.
    if (member_address_id !== undefined)
      this.choices.address = member_address_id && this.caller.records('Core.MemberAddress').get(member_address_id).id;
    // A missing code leaves the promotion as it is, null removes it, and ` welcome10 ` is
    // accepted. An error here leaves the stored order untouched, since writing comes last.
    if (code != null && String(code).trim().toUpperCase() !== promotion.code) throw new Problem(422, 'This code is not valid.');
    if (code !== undefined) this.choices.hasPromotion = code !== null;
    return this.store(this.choices);
  }

  refuseUnlessPayable() {
    this.refuseIfPlaced();
    if (!this.total) throw new Problem(422, 'Your cart is empty.');
    if (!this.address) throw new Problem(422, 'Please create or select an address to continue');
    return this;
  }

  /** `agreed` is the total that the buyer saw: since then another tab or device may have changed the order. */
  place(paid_by: string, agreed: unknown) {
    // Compares formatted text: 18600 cents agree with `'186.00'`, but not with the number 186.
    if (agreed !== amount(this.total))
      throw new Problem(409, 'The order has changed, so nothing was paid. Please check its total and pay again.');
    const body = `${amount(this.total)} for a move-in pack, by ${paid_by}. Nothing was charged.`;
    this.caller.server.outbox.put({ kind: 'payment', to: paid_by, subject: 'Move-in pack', body });
    return this.store({ ...this.choices, paid_by });
  }

  /**
   * Also works on a placed order, which is how a buyer gets from a finished order to a new one.
   */
  startAnew() {
    return this.store({});
  }

  answer() {
    const { room = null, paid_by = null, hasPromotion } = this.choices;
    const member = this.caller.records('Core.Member').get(this.buyer.member, 'member_addresss');
    const { address } = this;
    // Dividing by the quantity cannot fail, because `lines` leaves out products with none. Two
    // towels with the promotion have a discount of 280 cents, so `item_discount` is `'1.40'`.
    const lines = this.lines().map(({ id, sku, name, quantity, price, discount, total }) => ({
      id,
      sku,
      name,
      quantity,
      item_price: amount(price),
      item_discount: amount(discount / quantity),
      discount_subtotal: amount(discount),
      total: amount(total),
    }));
    // Already less the discount. `subtotal` and `total_less_postage` repeat it, as postage is 0.
    const total = amount(this.total);
    return {
      id: this.buyer.user,
      room,
      paid_by,
      discount: amount(this.lines().reduce((sum, line) => sum + line.discount, 0)),
      subtotal: total,
      total_less_postage: total,
      postage: amount(0),
      total,
      _member_id: member,
      _invoice_address_id: { ...address, id: this.buyer.user, member_address_id: address?.id ?? 0 },
      _promotion_id: hasPromotion ? { id: promotion.id, code: promotion.code } : { code: null },
      _cart_line_items: lines,
      _invoice_line_items: lines,
    };
  }

  /** Nothing once it has been deleted. */
  private get address() {
    return this.caller.records('Core.MemberAddress').first({ id: this.choices.address ?? 0 });
  }

  private lines() {
    const { quantities, hasPromotion } = this.choices;
    return products.flatMap(product => {
      // Without stored quantities each product counts as often as usual. Once there are some, a
      // product missing from them counts as 0.
      const quantity = quantities ? (quantities[product.id] ?? 0) : product.usually;
      // Rounded once for the whole line, which keeps every total in whole cents.
      const discount = hasPromotion ? Math.round(product.price * quantity * promotion.share) : 0;
      return quantity ? { ...product, quantity, discount, total: product.price * quantity - discount } : [];
    });
  }

  private refuseIfPlaced() {
    if (this.choices.paid_by) throw new Problem(409, 'This order has been placed already.');
  }

  private store(choices: Choices) {
    this.choices = choices;
    // `user` is the primary key, so this replaces the user's earlier row.
    this.caller.database.run('INSERT OR REPLACE INTO example_orders VALUES (?, ?)', [this.buyer.user, JSON.stringify(choices)]);
    return this;
  }
}

export const amount = (cents: number) => (cents / 100).toFixed(2);

/**
 * An empty list is valid and empties the cart. Unknown product ids are ignored, the first of two
 * lines for one product counts, and products not sent get 0, so the result replaces the whole
 * cart.
 */
function quantitiesOf(sent: unknown) {
  // `line?.` lets a null entry fail the check with a 422 instead of a type error.
  const isQuantity = (line: Row) => Number.isInteger(line?.quantity) && line.quantity >= 0 && line.quantity <= mostOfOne;
  if (!Array.isArray(sent) || !sent.every(isQuantity)) throw new Problem(422, `A quantity must be a whole number up to ${mostOfOne}.`);
  return Object.fromEntries(products.map(({ id }) => [id, sent.find(line => line.id === id)?.quantity ?? 0]));
}
