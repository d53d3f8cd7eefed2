import { entity, many, number, one, text, tile } from '../../lib/entity';

// The server keeps only what the buyer has chosen, and works all of these out from it.

export const InvoiceLine = entity({
  stored: false,
  fields: {
    sku: text(),
    name: text(),
    quantity: number(),
    item_price: text(),
    item_discount: text(),
    discount_subtotal: text(),
    total: text(),
  },
});

export const InvoiceAddress = entity({
  stored: false,
  fields: { member_address_id: one('Core.MemberAddress', { far: false }), address: text(), suburb: text(), postcode: text() },
});

export const Promotion = entity({ stored: false, fields: { code: text(), action: text() } });

/** A move-in pack: first the cart, then the invoice. */
export const Invoice = entity({
  stored: false,
  fields: {
    room: text(),
    /** The name of the payment type, once the order is placed. */
    paid_by: text(),
    discount: text(),
    subtotal: text(),
    total: text(),
    member_id: one('Core.Member', { far: false }),
    invoice_address_id: one('Examples.InvoiceAddress', { far: false }),
    promotion_id: one('Examples.Promotion', { far: false }),
    cart_line_items: many('Examples.InvoiceLine', { far: false }),
    invoice_line_items: many('Examples.InvoiceLine', { far: false }),
  },
});

export const CheckoutTile = tile({ load: () => import('./screens') });
