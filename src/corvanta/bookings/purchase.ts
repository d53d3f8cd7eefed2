import { Emitter } from '../../lib/data';
import { isOn } from '../../lib/entity';
import { dialog, showMessage } from '../../lib/views';
import type { Event } from '../records';
import { superTicketStatusEnum } from '../values';
import { isStudentAttendingEvent, refreshAttendance } from './attendance';
import type { BookingHost } from './host';
import { orderFor, type Order } from './order';
import { refusalOf, requestClientToken, submitNonce } from './payment';

/** What the content of the purchase dialog is given. It ends the purchase by raising "trigger:payment:close", with true when booked. */
export interface PurchaseOptions {
  vent: Emitter;
  model: Order;
  event: Event;
}

/** Ends when the purchase is over, whichever way, and the event says what the server holds. */
export async function startEventTransaction(host: BookingHost, event: Event) {
  const order = orderFor(event);
  const hasNothingToAsk = event.isFree && !isOn(event.get('custom_question_required'));
  const showsAttendees = await (hasNothingToAsk ? bookAtOnce : purchaseInDialog)(host, event, order);

  const isBooked = order.get('receipt')?.success;
  if (isBooked) event.set({ attendance_status: superTicketStatusEnum.GOING }, { fromServer: true });
  const checked = isBooked ? refreshAttendance(event) : isStudentAttendingEvent(event);
  if (showsAttendees) host.viewAttendees(event);
  host.vent.trigger('trigger:toggleAttending', await checked, event);
}

async function bookAtOnce(host: BookingHost, event: Event, order: Order) {
  const receipt = await submitNonce(host, null, event, order);
  if (!receipt?.success) showMessage('alert', refusalOf(order));
  return !!receipt?.success;
}

async function purchaseInDialog(host: BookingHost, event: Event, order: Order) {
  if (!event.isFree) void requestClientToken(host, order);
  const { CorvantaEventPurchaseTicketView } = await import('./purchase-view');
  const view = new CorvantaEventPurchaseTicketView({ vent: host.vent, model: order, event });
  host.dialog?.close(false);
  const own = (host.dialog = dialog({
    title: event.displayText,
    view,
    showClose: true,
    buttons: false,
    className: 'event-ticket-purchase-modal',
  }));

  let showsAttendees = false;
  const listener = new Emitter().listenTo(host.vent, 'trigger:payment:close', (isBooked: boolean) => {
    showsAttendees = isBooked;
    own.close();
  });
  await Promise.allSettled([own.promise]);
  listener.stopListening();
  return showsAttendees;
}
