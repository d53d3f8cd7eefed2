import { Emitter } from '../../lib/data';
import { dialog, showMessage } from '../../lib/views';
import type { Event } from '../records';
import { superTicketStatusEnum } from '../values';
import { fetchAttendance, isStudentAttendingEvent, refreshAttendance, refreshAttendees } from './attendance';
import type { BookingHost } from './host';
import { orderFor, type Order } from './order';
import { refusalOf, requestClientToken } from './payment';

/** What the content of the purchase dialog is given. It ends the purchase by raising "trigger:payment:close", with true when booked. */
export interface PurchaseOptions {
  vent: Emitter;
  model: Order;
  event: Event;
}

/** Events for which a payment got no answer: the card may have been charged all the same. */
const unanswered = new WeakSet<Event>();

/** Ends when the purchase is over, whichever way, and the event says what the server holds. */
export async function startEventTransaction(host: BookingHost, event: Event) {
  if (unanswered.has(event)) {
    const isBooked = await fetchAttendance(event).catch(() => undefined);
    if (isBooked) return tellOfLateBooking(host, event);
    if (isBooked === undefined) return void showMessage('alert', 'We could not check whether your last payment arrived. Please try again.');
  }

  const order = orderFor(event);
  const showsAttendees = await purchaseInDialog(host, event, order);
  await finishPayment(order, event);

  const receipt = order.get('receipt');
  if (receipt?.success) event.set({ attendance_status: superTicketStatusEnum.GOING }, { fromServer: true });
  const checked = receipt?.success ? refreshAttendance(event) : isStudentAttendingEvent(event);
  if (showsAttendees) showAttendees(host, event);
  if (order.submission && !receipt) {
    unanswered.add(event);
    if (await checked) return tellOfLateBooking(host, event);
  }
  host.vent.trigger('trigger:toggleAttending', await checked, event);
}

async function purchaseInDialog(host: BookingHost, event: Event, order: Order) {
  if (!event.isFree) void requestClientToken(host, order);
  const { CorvantaEventPurchaseTicketView } = await import('./purchase-view');
  if (host.hasStopped) return false; // On a slow line the resident may be on another page by now.
  const view = new CorvantaEventPurchaseTicketView({ vent: host.vent, model: order, event });
  host.dialog?.close(false);
  const own = (host.dialog = dialog({ view, showClose: true, buttons: false, className: 'event-ticket-purchase-modal' }));
  own.el.ariaLabel = event.displayText;

  let showsAttendees = false;
  const listener = new Emitter().listenTo(host.vent, 'trigger:payment:close', (isBooked: boolean) => {
    showsAttendees = isBooked;
    own.close();
  });
  listener.listenTo(host.vent, 'stop', () => own.close(false));
  await own.answer;
  listener.stopListening();
  return showsAttendees;
}

/** The dialog can be closed while the payment is on its way. Its outcome is then told here, and no second purchase starts before it. */
async function finishPayment(order: Order, event: Event) {
  if (!order.isSubmitting) return;
  const receipt = await order.submission;
  if (receipt?.success) showMessage('success', `You are going to ${event.displayText}.`);
  else showMessage('alert', refusalOf(order));
}

function showAttendees(host: BookingHost, event: Event) {
  if (host.viewAttendees) host.viewAttendees(event);
  else host.vent.trigger('trigger:viewAttendees', event);
}

function tellOfLateBooking({ vent }: BookingHost, event: Event) {
  unanswered.delete(event);
  void refreshAttendees(event);
  showMessage('success', 'Your booking went through after all. You are going.');
  vent.trigger('trigger:toggleAttending', true, event);
}
