import { config } from '../../lib/config';
import { action, type AnyRecord } from '../../lib/data';
import type { Id } from '../../lib/entity';
import { getLogger } from '../../lib/log';
import { createCardForm, type PaymentMethod } from '../../platform/cards';
import type { Event } from '../records';
import type { BookingHost } from './host';
import type { Order, Receipt } from './order';

type Host = Pick<BookingHost, 'vent'>;

const braintreeGetToken = action<void, { token: string }>({
  method: 'GET',
  path: '/custom/corvanta/corvantaevent/braintreeGetToken',
  suppressSpinner: true,
});

const submitPayment = action<{ payload: PaymentMethod | null; event_id?: Id; order: object }, Receipt>({
  path: '/custom/corvanta/corvantaevent/submitPayment',
  isForm: true,
  changes: ['Corvanta.Event', 'Corvanta.StudentEvent'],
});

export async function requestClientToken({ vent }: Host, order: Order) {
  order.hasTokenFailed = false;
  try {
    order.set({ token: await braintreeGetToken() });
  } catch (problem) {
    getLogger('VESKA.Corvanta').error('The card form got no token', problem);
    order.hasTokenFailed = true;
    return void vent.trigger('trigger:payment:tokenFailed');
  }
  vent.trigger('trigger:payment:tokenReady');
}

/** For the payment step, once the order has its token. What the form gives is the `payload` of `submitNonce`. */
export const cardFormIn = (container: HTMLElement, { token }: { token: string }) =>
  createCardForm(container, token, config.braintreeScript);

/**
 * Books and pays; a free ticket has no `payload`. Answers the receipt, which is missing when the server has given none.
 * An order that is on its way does not go again.
 */
export async function submitNonce({ vent }: Host, payload: PaymentMethod | null, event: Event, order: Order) {
  if (order.isSubmitting) return order.submission;
  order.isSubmitting = true;
  order.submission = submitPayment({ payload, event_id: event.id, order: sentOf(order) }).catch(problem => {
    getLogger('VESKA.Corvanta').error('The payment got no answer', problem);
    return null;
  });
  const receipt = await order.submission;
  order.isSubmitting = false;
  order.set({ receipt });
  vent.trigger(receipt?.success ? 'trigger:paymentReceived' : 'trigger:payment:error', order);
  return receipt;
}

export const refusalOf = (order: Order) => order.get('receipt')?.message ?? 'Cannot connect to the payment server';

function sentOf(order: Order) {
  const { collection, ...fields } = order.attributes;
  const guests = collection?.models.map((guest: AnyRecord) => ({ first_name: guest.get('first_name'), last_name: guest.get('last_name') }));
  return { ...fields, ...(guests?.length && { additional_attendees: JSON.stringify(guests) }) };
}
