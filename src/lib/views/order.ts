/*
 * Draws an order as a table to read, with a row for each line item and a footer of sums. `columns`
 * shapes both the header and the cells of the rows, which keeps them aligned. The rows read their
 * fields from the line items, the footer from the order itself.
 */
import { html } from 'lit-html';
import type { AnyList, AnyRecord } from '../data';
import { CollectionView } from './collection-view';
import { View } from './view';

/**
 * The footer does not follow this list: its cells span 1 + 2 + 1 + 1 + 1 = 6 columns by hand, so a
 * column added or removed here needs a change there too.
 */
const columns = [
  { heading: 'Code', key: 'sku', look: 'code' },
  { heading: 'Qty', key: 'quantity', look: 'number' },
  { heading: 'Items(s)', key: 'name', look: '' },
  { heading: 'Price', key: 'item_price', look: 'number' },
  { heading: 'Discount', key: 'discount_subtotal', look: 'number' },
  { heading: 'Total', key: 'total', look: 'number' },
];

/**
 * Without a `discount` field the footer's discount cell stays empty, since lit draws undefined as
 * nothing.
 */
const sums = [
  { label: 'Sub-total', discount: 'discount', total: 'total_less_postage' },
  { label: 'Shipping', total: 'postage' },
  { label: 'Total', total: 'total' },
];

/** An order (`model`) with its line items (`collection`) and its sums, to be read. */
export class Order extends View<{ model: AnyRecord; collection: AnyList }> {
  static override className = 'table-frame';

  override template() {
    const { model, collection } = this.options;
    return html`
      <table class="veska-table" id="veskaTemplatePaymentOrder">
        <thead><tr>${columns.map(({ heading, look }) => html`<th scope="col" class=${look}>${heading}</th>`)}</tr></thead>
        ${this.place('items', () => new CollectionView({ tagName: 'tbody', collection, childView: model => new OrderLineItem({ model }) }))}
        <tfoot>${sums.map(
          ({ label, discount, total }) => html`
          <tr>
            <td class="code"></td><td colspan="2"></td>
            <th scope="row" class="number">${label}</th>
            <td class="number">${discount && model.text(discount)}</td>
            <td class="number">${model.text(total)}</td>
          </tr>`,
        )}
        </tfoot>
      </table>`;
  }
}

export class OrderLineItem extends View<{ model: AnyRecord }> {
  static override tag = 'tr';

  override template() {
    return columns.map(({ key, look }) => html`<td class=${look}>${this.model.text(key)}</td>`);
  }
}
