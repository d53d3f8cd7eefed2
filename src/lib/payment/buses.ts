import { Emitter } from '../data';

/**
 * What the checkout tells its host, each name beginning with "trigger:paymentCheckout:onPaymentCheckout":
 * "AddressChanged"; "PromotionalCodeEvent", when the promotion's `action` is "apply" or "cancel"; "PaymentButtonClick" (payment type, form).
 */
export const checkoutBus = /* @__PURE__ */ new Emitter();

/**
 * What the cart tells its host, each name beginning with "trigger:paymentCart:on": "Back", "Update", "Empty" and "Checkout".
 * Each comes with the edits and with the pressed button, for `busy`.
 */
export const cartBus = /* @__PURE__ */ new Emitter();

export const tellHost = (event: 'AddressChanged' | 'PromotionalCodeEvent' | 'PaymentButtonClick', ...details: unknown[]) =>
  checkoutBus.trigger(`trigger:paymentCheckout:onPaymentCheckout${event}`, ...details);
