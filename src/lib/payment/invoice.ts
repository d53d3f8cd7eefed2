import { html } from 'lit-html';
import type { AnyList, AnyRecord } from '../data';
import { getLogger } from '../log';
import type { AnyView } from '../views';
import './payment.css';

/**
 * The host's record of an order. It has the amounts `discount`, `subtotal` and `total`,
 * and holds `member_id`, `invoice_address_id`, `promotion_id` and `invoice_line_items`.
 */
export interface Invoice extends AnyRecord {
  /** Called when the address has changed. The host works the invoice out anew, and reports its own failures. */
  updateInvoice(): unknown;
}

export const heldRecord = (record: AnyRecord, key: string) => record.related(key) as AnyRecord | null;
export const heldList = (record: AnyRecord, key: string) => record.related(key) as AnyList;

export const chosenAddressOf = (invoice: Invoice) => heldRecord(invoice, 'invoice_address_id')?.get('member_address_id');
export const askForAddress = () => html`<h3 class="needs-address">Please create or select an address to continue</h3>`;

/** An amount with two decimals. */
export const amountOf = (record: AnyRecord, key: string) => (Number.parseFloat(String(record.get(key))) || 0).toFixed(2);

export interface Hosted {
  region?: { show(view: AnyView): void };
}

/** Shows the view in the host's region. A host that names none finds why in the trace log. */
export function showFor<Options extends Hosted>(name: string, options: Options | undefined, make: (options: Options) => AnyView) {
  if (options?.region) options.region.show(make(options));
  else getLogger(`VESKA.${name}`).trace(`${name} createView ${options ? 'region' : 'options'} required`);
}
