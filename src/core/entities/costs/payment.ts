import { choice, entity, flag, json, text } from '../../../lib/entity';

const urls = { front: '/feature/paymenttype/api', admin: '/admin/paymenttype/api' };

/** One way to pay that the site offers. While it is being paid with, it holds a card under `credit_card`. */
export const PaymentType = entity({
  urls,
  fields: {
    active: flag({ initial: 0 }),
    type: text(),
    name: text(),
    description: text(),
    settings: json<{ account_app_id?: string }>(),
    has_token: flag({ initial: 0 }),
    has_recurring: flag({ initial: 0 }),
    enable_token: flag({ initial: 0 }),
    enable_recurring: flag({ initial: 0 }),
  },
  access: { read: ['signedIn'] },
  admin: false,
});

const digits = (shortest: number, longest: number, message?: string) =>
  text({ required: true, length: [shortest, longest], pattern: 'digits', message });

export const PaymentCreditCard = entity({
  urls,
  stored: false,
  fields: {
    type: text({ initial: 'eway' }),
    card_holders_name: text({ required: true }),
    card_type: choice(['VISA', 'MASTERCARD'], { required: true }),
    card_number: digits(14, 16),
    card_cvn: digits(3, 4),
    card_expiry_month: digits(2, 2),
    card_expiry_year: digits(4, 4),
  },
});

/** A card under the names by which eWAY takes it. */
export const EwayPaymentCreditCard = entity({
  urls,
  stored: false,
  fields: {
    EWAY_CARDNAME: text({ required: true, message: 'Card name is missing or invalid' }),
    EWAY_CARDNUMBER: digits(14, 16, 'Card number is missing or invalid'),
    EWAY_CARDCVN: digits(3, 4, 'Card cvn is missing or invalid'),
    EWAY_CARDEXPIRYMONTH: digits(2, 2, 'Expiry month is missing or invalid'),
    EWAY_CARDEXPIRYYEAR: digits(4, 4, 'Expiry year is  missing or invalid'),
  },
});
