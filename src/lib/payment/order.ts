/*
 * Draws an invoice as a table with a head, one row for each line and two rows of sums. The layout
 * frames the table and hands its options on; the table makes a row view for each record of the
 * collection. Head and rows both get their columns from the same function with the same invoice
 * and options, which keeps the cells under their headings. The sums are laid out by counting those
 * columns.
 */
import { html, nothing } from 'lit-html';
import type { AnyList, AnyRecord } from '../data';
import { CollectionView, View } from '../views';
import { amountOf } from './invoice';

export interface OrderColumns {
  displayCode?: boolean;
  displayQuantity?: boolean;
  /** The discount shows by itself while a promotion applies. */
  displayDiscount?: boolean;
}
type Given = OrderColumns & { model: AnyRecord; collection: AnyList };

const showsDiscount = (invoice: AnyRecord, { displayDiscount }: OrderColumns) => !!(displayDiscount || invoice.get('promotion_id'));

/**
 * A column without `isShown` counts as shown. With no options and no promotion three remain: name,
 * item price and total. A promotion adds the discount as a fourth.
 */
const columnsOf = (invoice: AnyRecord, shown: OrderColumns) =>
  [
    { heading: 'Code', key: 'sku', look: 'code', isShown: !!shown.displayCode },
    { heading: 'Qty', key: 'quantity', look: 'quantity', isShown: !!shown.displayQuantity },
    { heading: 'Items(s)', key: 'name', look: 'name' },
    { heading: 'Item Price', key: 'item_price', look: 'price', isAmount: true },
    { heading: 'Discount', key: 'discount_subtotal', look: 'discount', isAmount: true, isShown: showsDiscount(invoice, shown) },
    { heading: 'Total', key: 'total', look: 'total', isAmount: true },
  ].filter(({ isShown = true }) => isShown);

/** The lines (`collection`) and sums of an invoice (`model`). */
export class PaymentCheckoutOrderLayout extends View<Given> {
  static override tag = 'fieldset';
  static override className = 'card order';

  override template() {
    return html`<legend>Your Order</legend>${this.place('table', () => new PaymentCheckoutOrder(this.options))}`;
  }
}

export class PaymentCheckoutOrder extends View<Given> {
  static override tag = 'table';
  static override className = 'amounts';

  override template() {
    const { model: invoice, collection, ...shown } = this.options;
    const columns = columnsOf(invoice, shown);
    // The sums leave the columns that hold no amount empty, and their label stands under 'Item
    // Price'. With the quantity shown that is a colspan of 2, then label, discount if shown, and
    // total.
    const leading = columns.filter(({ isAmount }) => !isAmount).length;
    // The 'Total' row passes an empty text to get an empty cell: without it the sum would slip
    // under 'Discount'.
    const discount = (text: string) => (showsDiscount(invoice, shown) ? html`<td class="discount">${text}</td>` : nothing);
    // Rows need the invoice too, since its promotion decides on their discount cell. Their body is
    // placed under the number of columns, so a promotion that raises it from 3 to 4 asks for new
    // rows instead of keeping those with too few cells.
    const childView = (model: AnyRecord) => new PaymentCheckoutOrderLineItem({ ...shown, model, invoice });
    return html`
      <thead><tr>${columns.map(({ heading, look }) => html`<th scope="col" class=${look}>${heading}</th>`)}</tr></thead>
      ${this.place(columns.length, () => new CollectionView({ tagName: 'tbody', collection, childView }))}
      <tfoot>
        <tr>
          <td colspan=${leading}></td><th scope="row">Sub-total</th>${discount(amountOf(invoice, 'discount'))}
          <td class="total">${amountOf(invoice, 'subtotal')}</td>
        </tr>
        <tr class="due"><td colspan=${leading}></td><th scope="row">Total</th>${discount('')}<td class="sum">${amountOf(invoice, 'total')}</td></tr>
      </tfoot>`;
  }
}

export class PaymentCheckoutOrderLineItem extends View<OrderColumns & { model: AnyRecord; invoice: AnyRecord }> {
  static override tag = 'tr';

  override template() {
    const { model, invoice } = this.options;
    return columnsOf(invoice, this.options).map(
      ({ key, look, isAmount }) => html`<td class=${look}>${isAmount ? amountOf(model, key) : model.text(key)}</td>`,
    );
  }
}
