// A host imports 'core/late' as well: the payment types and cards are late records.
export { checkoutBus } from './buses';
export { Cart, PaymentCart, PaymentCartCommands, PaymentCartLayout, PaymentCartLineItem, type CartEdits } from './cart';
export { Checkout, PaymentCheckoutLayout, PaymentCheckoutMessage, PaymentCheckoutPaymentLayout } from './checkout';
export { PaymentCheckoutDetailsLayout } from './details';
export { AdyenPaymentForm } from './forms/adyen';
export { CreditCardForm, EwayCreditCardForm } from './forms/cards';
export * from './forms/providers';
export type { Invoice } from './invoice';
export { PaymentCheckoutOrder, PaymentCheckoutOrderLayout, PaymentCheckoutOrderLineItem } from './order';
export { PaymentForm } from './payment-form';
export { PaymentCheckoutPromotionForm } from './promotion';
