/** Stands for a card in one payment. */
export interface PaymentMethod {
  nonce: string;
  type?: string;
  details?: { cardType?: string; lastFour?: string };
}

export interface CardForm {
  /** Nothing while the form is incomplete: it then says itself what is missing. */
  requestPaymentMethod(): Promise<PaymentMethod | undefined>;
  destroy(): Promise<void>;
}
