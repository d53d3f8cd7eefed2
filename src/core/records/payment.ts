import { baseOf, behave, type AnyRecord, type SetOptions } from '../../lib/data';
import type { Row } from '../../lib/entity';

const Base = baseOf('Core.PaymentType') as new (values?: Row, options?: SetOptions) => AnyRecord;

class PaymentType extends Base {
  override checks = ({ credit_card: card }: Row) => (card?.isValid() ? undefined : { credit_card: 'Please check your card details' });

  constructor(values?: Row, options?: SetOptions) {
    super(values, options);
    if (this.isNew()) this.attributes.settings ??= {};
  }

  /** The card stays in memory. */
  override toJSON() {
    const { credit_card: _, ...sent } = super.toJSON();
    return sent;
  }
}

/** A card is read by whoever takes the payment. It is never saved, and gives nothing to a request, a table or a log. */
const card = (name: 'Core.PaymentCreditCard' | 'Core.EwayPaymentCreditCard') =>
  class extends (baseOf(name) as new (values?: Row) => AnyRecord) {
    override async save(): Promise<this> {
      throw new Error('A card is never saved: hand its values to the payment provider');
    }

    override toJSON() {
      return {};
    }
  };

behave('Core.PaymentType', PaymentType);
behave('Core.PaymentCreditCard', card('Core.PaymentCreditCard'));
behave('Core.EwayPaymentCreditCard', card('Core.EwayPaymentCreditCard'));

declare module '../../lib/data/types' {
  interface Behaviours {
    'Core.PaymentType': AnyRecord;
    'Core.PaymentCreditCard': AnyRecord;
    'Core.EwayPaymentCreditCard': AnyRecord;
  }
}
