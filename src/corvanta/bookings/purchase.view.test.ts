/*
 * Drives whole purchases through the real dialog in a browser, with the test playing the server.
 * The begin helper opens the line and starts a transaction; the test then presses buttons by their
 * names and answers or drops requests by number. Those numbers follow the order of sending: a
 * priced event asks for a payment token first, while a free one does not, so call(0) differs
 * between them. Tests that wait for the end must also answer the attendance request that follows
 * the dialog.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { show, takesPresses } from '../../gallery/testing';
import '../../styles/index.css';
import { Emitter, recordOf } from '../../lib/data';
import { openLine } from '../../lib/data/testing/line';
import { dismissDialogs, hideMessage } from '../../lib/views';
import { CorvantaMainEventsTileDetailsSidePanelView as EventCard } from '../events/card';
import '../model';
import { initialiseGlobals } from '../state';
import { startEventTransaction } from '.';

const press = (name: string) => page.getByRole('button', { name }).click();
const dialog = page.getByRole('dialog');

beforeEach(initialiseGlobals);
afterEach(() => {
  hideMessage();
  dismissDialogs();
});

/**
 * Starts a purchase of a free event unless the values give it a price. The line is opened first,
 * so that the token request, which goes out at once for a priced event, is already caught.
 */
function begin(values: object) {
  const line = openLine();
  const host = { vent: new Emitter(), viewAttendees: vi.fn() };
  // What a feature of the operator's adds to the order is sent too.
  host.vent.on('trigger:submitNonce', (_payload, _event, order) => order.set({ heard_from: 'a poster' }));
  // The far-off start keeps the event in the future, and the values are spread last so that a test
  // can replace any of these.
  const event = recordOf('Corvanta.Event', { id: 1, name: 'Film', start: '2999-01-01 10:00:00', ...values });
  // The promise is handed back without waiting, since the purchase cannot end before the test has
  // pressed its buttons and answered.
  return { ...line, host, event, ended: startEventTransaction(host, event) };
}

/**
 * Fits a priced event without a required question and with a single ticket: waiver, ticket
 * details, payment. With more tickets the extra attendees slide would come between.
 */
async function reachPayment() {
  await press('Agree To Waiver');
  await press('Proceed to Payment');
}

test('a free place is booked with its answer, which cannot be skipped; its attendees follow, and all its cards tell', async () => {
  const { call, host, event, ended } = begin({ custom_question: 'Any allergies?', custom_question_required: 1, custom_answer_required: 1 });
  // The card gets another record with the same id, so "Going" at the end shows that the booking
  // reaches records other than the one that was bought from.
  show(() => new EventCard({ model: event.another({ id: 1 }), vent: host.vent, isSnippet: true }));
  await press('Agree To Waiver');
  await press('Next');
  await expect.element(page.getByRole('alert')).toHaveTextContent('Please answer this question.');
  await page.getByLabelText('Response').fill('Nuts');
  await press('Next');
  // A free event asks for no token, so the first request is the booking itself.
  const booking = await call(0);
  expect(Object.fromEntries(new URLSearchParams(String(booking.body)))).toMatchObject({
    payload: '',
    event_id: '1',
    'order[answer]': 'Nuts',
    'order[heard_from]': 'a poster',
  });
  booking.answer({ success: true });
  (await call(1)).answer({ id: 1, attendance_status: 'GOING' });
  await ended;
  // Exactly one call, with the event that was booked: the dialog closed with true, and the host's
  // own viewAttendees was used instead of the emitter.
  expect(host.viewAttendees.mock.calls).toEqual([[event]]);
  await expect.element(page.getByText('Going')).toBeVisible();
});

test('the dialog does not follow a resident who has left the page before it came', async () => {
  const { call, host, ended } = begin({});
  // Set in time because begin returns while purchaseInDialog is still waiting for its import; the
  // flag is read just after that.
  Object.assign(host, { hasStopped: true });
  // Nothing was submitted, so this request is the attendance check that closes the transaction.
  (await call(0)).answer({ id: 1 });
  await ended;
  expect(dialog.elements()).toEqual([]);
});

test('who types more tickets than they can have sees and hears the true number before they pay', async () => {
  begin({ ticket_price: 15, max_tickets: 4 });
  await press('Agree To Waiver');
  const amount = page.getByLabelText('Ticket Amount');
  await amount.fill('9');
  await press('Proceed to Payment');
  // 9 is above the 4 allowed, and the amount falls back to 1, not to 4. The first press stops at
  // this correction, and the second one goes on to the payment.
  await expect.element(amount).toHaveValue('1');
  await expect.element(amount).toHaveFocus();
  await expect.element(page.getByRole('alert')).toHaveTextContent('The Ticket Amount is now 1.');
  await press('Proceed to Payment');
  await expect.element(page.getByRole('heading', { name: 'Payment' })).toBeVisible();
});

test('the second half of a double click neither passes over a slide nor pays', async () => {
  begin({ ticket_price: 15, custom_question: 'Any allergies?', custom_question_required: 1 });
  // Sends the events straight to the button with detail 2, the count a browser gives to the second
  // click of a double click.
  const clickAgain = (name: string) => {
    const button = page.getByRole('button', { name }).element();
    for (const half of ['mousedown', 'click']) button.dispatchEvent(new MouseEvent(half, { bubbles: true, cancelable: true, detail: 2 }));
  };
  await press('Agree To Waiver');
  clickAgain('Next');
  // Finds its button only if the repeated click before it left the question on screen.
  await press('Next');
  clickAgain('One more');
  clickAgain('Proceed to Payment');
  // Proves both halves of the test: "One more" did not raise the amount to 2, and the ticket slide
  // is still there.
  await expect.element(page.getByLabelText('Ticket Amount')).toHaveValue('1');
});

test('a slow second tap on "Agree To Waiver" does not pass over the question that has come there', async () => {
  begin({ custom_question: 'Any allergies?', custom_question_required: 1 });
  const agree = page.getByRole('button', { name: 'Agree To Waiver' });
  await expect.element(agree).toBeVisible();
  (agree.element() as HTMLElement).click(); // On a busy machine `press` may return after the half second.
  const next = page.getByRole('button', { name: 'Next' }).element();
  // The new button stands where the old one was, so it must refuse presses at first and take them
  // a little later, which the poll waits for.
  expect(takesPresses(next)).toBe(false);
  await expect.poll(() => takesPresses(next)).toBe(true);
});

test('a token that failed is asked for again, and a deadline that has passed meanwhile sends no payment', async () => {
  const { calls, call, event, ended } = begin({ ticket_price: 15 });
  // The first token request fails while the resident is still on the earlier slides; the payment
  // slide then offers "Try again", which sends call(1).
  (await call(0)).drop();
  await reachPayment();
  await press('Try again');
  (await call(1)).answer({ token: 'stand-in' });
  await expect.element(page.getByRole('combobox')).toBeVisible();
  // Changed on the resident's own record. The answer to call(2) names no deadline, so this one
  // still stands when it is compared with the clock.
  event.set({ rsvp_deadline: '2000-01-01 10:00:00' });
  await press('Pay Now');
  (await call(2)).answer({ id: 1 });
  await expect.element(dialog).toHaveTextContent('Bookings for this event have closed.');
  // Two token requests and one reading of the event; a payment would have been the fourth. Count
  // before "OK", because closing sends the attendance check.
  expect(calls).toHaveLength(3);
  await press('OK');
  (await call(3)).answer({ id: 1 });
  await ended;
});

test.each([
  ['costs more by now', { ticket_price: 20 }, 'The price has changed. Nothing was charged; please start again.'],
  ['is on another day by now', { start: '08-01-2999 10:00:00' }, 'The event has been moved. Nothing was charged; please start again.'],
  ['is booked already, on another phone', { attendance_status: 'PAID' }, 'You have a place at this event already.'],
  ['has been withdrawn', { id: 0 }, 'This event is not there. It may have been deleted. Nothing was charged.'],
  ['has been withdrawn, and can still be read', { is_published: '0' }, 'This event has been withdrawn. Nothing was charged.'],
])('no card is charged for an event that %s: another server takes what it costs, and as often as it is asked', async (_, news, told) => {
  const { calls, call, ended } = begin({ ticket_price: 15 });
  (await call(0)).answer({ token: 'stand-in' });
  await reachPayment();
  await press('Pay Now');
  // The news is spread last, so a row can replace the price of 15 or the id of 1, while a row that
  // names neither leaves them as they were.
  (await call(1)).answer({ id: 1, ticket_price: 15, ...news });
  await expect.element(dialog).toHaveTextContent(told);
  // The token and the fresh reading of the event make two; a payment would be the third.
  expect(calls).toHaveLength(2);
  await press('OK');
  (await call(2)).answer({ id: 1 });
  await ended;
});

test('the day counts that the resident chose, also where the phone has read of another since: they left the app for their card', async () => {
  const { call, event, ended } = begin({ ticket_price: 15 });
  (await call(0)).answer({ token: 'stand-in' });
  await reachPayment();
  const moved = { id: 1, start: '2999-01-08 10:00:00' };
  // The phone now holds the 8th, though the order was begun for the 1st. The server's answer below
  // agrees with the phone, so the refusal must come from comparing with the day on the order.
  event.set(moved, { fromServer: true });
  await press('Pay Now');
  (await call(1)).answer(moved);
  await expect.element(dialog).toHaveTextContent('The event has been moved.');
  await press('OK');
  (await call(2)).answer({ id: 1 });
  await ended;
});

test('whoever closes the dialog while the payment is on its way is told that they are going', async () => {
  const { call, ended } = begin({ name: 'Film night', ticket_price: 15 });
  (await call(0)).answer({ token: 'stand-in' });
  await reachPayment();
  await press('Pay Now');
  (await call(1)).answer({ id: 1, start: '01-01-2999 10:00' }); // The same time, as some servers write it.
  // Waits until the payment is really on its way before closing; closed any earlier, there would
  // be no submission for finishPayment to wait for.
  const payment = await call(2);
  await press('Close');
  payment.answer({ success: true });
  await expect.element(page.getByRole('status')).toHaveTextContent('You are going to Film night.');
  (await call(3)).answer({ id: 1 });
  await ended;
});

test('"Pay Now" twice pays once; when the answer is lost, the next purchase first asks whether it went through', async () => {
  const { calls, call, host, event, ended } = begin({ ticket_price: 15 });
  (await call(0)).answer({ token: 'stand-in' });
  await reachPayment();
  await expect.element(page.getByRole('combobox')).toBeVisible();
  await page.getByRole('button', { name: 'Pay Now' }).dblClick();
  // The price as text, "15.00", must count as equal to 15, or the purchase would stop with a
  // changed price.
  (await call(1)).answer({ id: 1, ticket_price: '15.00' });
  (await call(2)).drop();
  await expect.element(dialog).toHaveTextContent('Cannot connect to the payment server');
  // Token, event and one payment: the second click of the pair sent nothing.
  expect(calls).toHaveLength(3);
  await press('Close');
  // With the attendance check lost as well, nobody knows whether the card was charged, and the
  // event stays marked as unanswered.
  (await call(3)).drop();
  await ended;

  const unchecked = startEventTransaction(host, event);
  // A failed check ends this attempt with a message and no dialog, and keeps the mark, so the next
  // attempt asks again.
  (await call(4)).drop();
  await expect.element(page.getByText('We could not check')).toBeVisible();
  await unchecked;

  const again = startEventTransaction(host, event);
  (await call(5)).answer({ id: 1, attendance_status: 'PAID' });
  await again;
  // Requests 0 to 5 make six: the last attempt needed one check, found the booking and opened no
  // dialog.
  expect([event.isAttending, dialog.elements(), calls.length]).toEqual([true, [], 6]);
});
