/*
 * Adapts Braintree's drop-in to the card form that the callers share. The library comes from the
 * given script, and a refused request becomes undefined instead of a rejection.
 */
import { libraryOf } from '../script';
import type { CardForm, PaymentMethod } from './form';

interface Braintree {
  dropin: {
    create(options: { authorization: string; container: HTMLElement }): Promise<{
      requestPaymentMethod(): Promise<PaymentMethod>;
      teardown(): Promise<void>;
    }>;
  };
}

export async function dropIn(container: HTMLElement, authorization: string, script: string): Promise<CardForm> {
  // The script must define a global named braintree.
  const { dropin } = await libraryOf<Braintree>('braintree', script);
  const form = await dropin.create({ authorization, container });
  return {
    requestPaymentMethod: () => form.requestPaymentMethod().catch(() => undefined), // The drop-in shows its own message.
    destroy: () => form.teardown(),
  };
}
