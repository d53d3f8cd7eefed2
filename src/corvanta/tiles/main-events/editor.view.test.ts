/*
 * Runs the event and details tabs in a real browser against a simulated server line. Each test
 * opens a tab on a stored event, works it through labels and roles as a person would, and answers
 * the requests by their number, counted from 0 in the order they are sent. What a colleague or
 * resident has changed meanwhile is played by answering a read with other values than the event
 * was opened with. Since numbers count, a further request in the code shifts those that follow it.
 */
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { show, takesPresses } from '../../../gallery/testing';
import { holdBack, pickIn, pictureFile } from '../../../lib/controls/files/testing/files';
import { Emitter, recordOf } from '../../../lib/data';
import { openLine } from '../../../lib/data/testing/line';
import { isBeingSaved, isTouched } from '../../../lib/views';
import { corporateScope } from '../../scope';
import { initialiseGlobals } from '../../state';
import { loadAttendees } from './attendance';
import { DetailsTab } from './details';
import { CorvantaMainEventsTileEventSidePanelView } from './editor';

/**
 * Shows one tab on a stored event, where values override the defaults below. The result includes
 * stored, which holds those overrides too, so that a test can answer as the server would and
 * change only what matters to it.
 */
function open(
  values: object,
  Tab: typeof DetailsTab | typeof CorvantaMainEventsTileEventSidePanelView = CorvantaMainEventsTileEventSidePanelView,
) {
  const vent = new Emitter();
  const line = openLine();
  // Property 9, which the event below also has, is left out here: it stands for a place that this
  // person does not look after. Portfolio 8 likewise belongs to none of the three.
  initialiseGlobals().currentProperties.reset([
    { id: 1, name: 'Wattle House', portfolio_id: 7 },
    { id: 2, name: 'Banksia Court', portfolio_id: 6 },
    { id: 3, name: 'Fig Lodge', portfolio_id: 7 },
  ]);
  const stored = {
    id: 5,
    name: 'Tea',
    start: '2090-03-10 18:00:00',
    end: '2090-03-10 19:00:00',
    propertys: [1, 9],
    portfolios: [7, 8],
    ...values,
  };
  const model = recordOf('Corvanta.Event').set(stored, { fromServer: true });
  // The vent comes after the spread, so that the tab talks over the emitter that the test holds.
  // Nothing else listens on it here, so a request to close the panel leaves the tab in place.
  const tab = show(() => new Tab({ page: { ...corporateScope(), vent }, model, hasEdits: () => false }));
  return { vent, line, stored, model, tab };
}

// The typed end is 40 hours after the old start, so the length becomes unknown. The read in
// between must not bring back the stored 60 minutes, or the new start would pull the end to
// 11/03/2090 09:00 PM. Instead the length is taken anew from the new start: 14 hours, which leaves
// the end where it was typed.
test('an end that is typed before its start stays, also where the event is read again in between', async () => {
  const { line, stored, model } = open({});
  const end = page.getByRole('combobox', { name: /^End/ });
  await end.fill('12/03/2090 10:00 AM');
  await userEvent.tab();
  const reading = model.fetch();
  (await line.call(0)).answer(stored);
  await reading;
  await page.getByRole('combobox', { name: /^Start/ }).fill('11/03/2090 08:00 PM');
  await userEvent.tab();
  await expect.element(end).toHaveValue('12/03/2090 10:00 AM');
});

test('bookings that have closed stay so when the event is put off by some hours, also after another day was tried', async () => {
  // Noon on 10 March, as months count from 0. The deadline of 9 March has passed, while the event
  // at 6 PM is still to come. Only Date is replaced, so timers go on running.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2090, 2, 10, 12) });
  open({ is_published: 1, rsvp_deadline: '2090-03-09 18:00:00' });
  for (const start of ['12/03/2090 08:00 PM', '10/03/2090 08:00 PM']) {
    await page.getByRole('combobox', { name: /^Start/ }).fill(start);
    await userEvent.tab();
  }
  vi.useRealTimers(); // What waits for the field would go by a clock that stands still.
  // The deadline stays 24 hours before the start: both move from 6 PM to 8 PM, and the deadline is
  // still in the past.
  await expect.element(page.getByRole('combobox', { name: /^RSVP/ })).toHaveValue('09/03/2090 08:00 PM');
});

test('another house takes none away from those that somebody else looks after or has added, and a day chosen during the save is no part of it', async () => {
  const { vent, line, stored } = open({});
  await page.getByLabelText('Banksia Court').click();
  await page.getByRole('button', { name: 'Save' }).click();
  // Comes while the save is under way, when the tab ignores a selection. Otherwise the start would
  // jump to 1 June.
  vent.trigger('select:fullcalendar:dates:reflow', new Date(2090, 5, 1), new Date(2090, 5, 2));
  // The read before the write already shows Fig Lodge, which a colleague has added. The write must
  // join three sources: 2 ticked here, 3 from the colleague, and 9 from outside this person's
  // properties.
  const save = await line.saveOver({ ...stored, propertys: [1, 3, 9] });
  expect(save.json).toMatchObject({
    propertys: expect.arrayContaining([1, 2, 3, 9]),
    portfolios: expect.arrayContaining([6, 7, 8]),
  });
  save.answer(save.json);
  // After the save the ticks are set anew from the saved event, so the colleague's house shows as
  // ticked although nobody ticked it here.
  await expect.element(page.getByLabelText('Fig Lodge')).toBeChecked();
  await expect.element(page.getByRole('combobox', { name: /^Start/ })).toHaveValue('10/03/2090 06:00 PM');
});

test('whoever opens an event of several houses is told that what they do counts for all', async () => {
  const { model } = open({});
  const warning = page.getByText('shared by 2 properties');
  await expect.element(warning).toBeVisible();
  // With property 9 gone, one place remains and nothing is shared. The note must follow the model
  // without the tab being opened again.
  model.set({ propertys: [1] });
  await expect.element(warning).not.toBeInTheDocument();
});

test('an event counts as unsaved until its reminder has followed: another tab would withdraw it without that one', async () => {
  const { line, stored, tab } = open({ is_published: 1 });
  await page.getByLabelText('Banksia Court').click();
  await page.getByRole('button', { name: 'Save' }).click();
  const save = await line.saveOver(stored);
  save.answer(save.json);
  // Calls 0 and 1 were the read and the write of the save, so this is the request for the
  // reminders. Until it is answered the form's save has not ended, and the tab still counts as
  // touched.
  const reminders = await line.call(2);
  expect(isTouched(tab.el)).toBe(true);
  reminders.answer([]);
  await expect.poll(() => isTouched(tab.el)).toBe(false);
});

test('tickets are held against the places that are taken at the save, not when the event was opened', async () => {
  const { line, stored } = open({ ticket_count: 3, attendee_count: 2 });
  await page.getByLabelText('Venue').fill('Courtyard');
  await page.getByLabelText('Tickets').fill('2');
  await page.getByRole('button', { name: 'Save' }).click();
  // Two tickets would do for the two attendees known at opening. The changed ticket count makes
  // the check read the event first, and the third attendee then refuses the save.
  (await line.call(0)).answer({ ...stored, attendee_count: 3 });
  await expect.element(page.getByText('3 tickets are taken already')).toBeVisible();
  await page.getByRole('button', { name: 'Save' }).click();
  (await line.call(1)).answer({ ...stored, attendee_count: 1 });
  // Counts from call 2, as each of the two attempts has used one read for its check. The venue
  // shows that those reads did not overwrite what was typed.
  expect((await line.saveOver(stored, 2)).json).toMatchObject({ ticket_count: 2, venue: 'Courtyard' });
});

test('an event that a colleague has published since it was opened stays in sight when it is moved', async () => {
  const { line, stored } = open({ publish_date: '2090-03-03 18:00:00' });
  await page.getByRole('combobox', { name: /^Start/ }).fill('11/03/2090 08:00 PM');
  await page.getByRole('button', { name: 'Save' }).click();
  const save = await line.saveOver({ ...stored, is_published: 1, publish_date: '2020-01-01 10:00:00' });
  // Accepts years from 2020 to 2089 only. A publish date in 2090, moved along with the start,
  // would hide the published event until then.
  expect(save.json).toMatchObject({ publish_date: expect.stringMatching(/^20[2-8]/) });
});

test.each([
  [
    'names the tickets that are sold by now',
    { property_id: 1 }, // Where all properties are shown, it has namesakes next door.
    /Tea, Friday 10th Mar 6:00 PM, Property Wattle House, shared by 2 properties.*2 attending. Write to its attendees first, and refund them/s,
  ],
  ['says what reports lose of a past event', { start: '2020-03-10 18:00:00', end: '2020-03-10 19:00:00' }, /its attendance and income/],
])('the question before a deletion %s', async (_, times, told) => {
  // Opened with no attendees, so the 2 in the question can come only from the read that precedes
  // it. The first pattern needs its s flag because the question runs over several lines.
  const { line, stored } = open({ attendee_count: 0, ticket_price: 5, ...times });
  await page.getByRole('button', { name: 'Delete' }).click();
  (await line.call(0)).answer({ ...stored, attendee_count: 2 });
  await expect.element(page.getByRole('dialog')).toHaveTextContent(told);
  await page.getByRole('button', { name: 'No' }).click();
});

/** One resident's booking, as the event's attendees are loaded when it is opened. */
async function withBooking(booking: object, values: object) {
  // Loading the attendees uses up calls 0 and 1, so tests that start from here count their own
  // requests from 2.
  const opened = open({ attendee_count: 1, ...values });
  const loading = loadAttendees(opened.model);
  (await opened.line.call(0)).answer([{ id: 2, member_name: 'Ava Cohen', _student_events: [{ id: 3, event_id: 5, ...booking }] }]);
  (await opened.line.call(1)).answer(opened.stored);
  await loading;
  return opened;
}

// In the first case the price is 0 by now, so the refund must follow from the paid booking. In the
// second nobody attends, and only the removed booking with its transaction tells of the payment.
test.each([
  ['who comes to an event that has become free', { status: 'PAID' }, 1, /1 attending.*refund them/s],
  [
    'who was removed, before the event is called off',
    { status: 'REMOVED', transaction_id: 'a1' },
    0,
    /Removed after paying: 1. Refund them first/,
  ],
])('the question before a deletion tells of a payment by somebody %s', async (_, booking, attendee_count, told) => {
  const { line, stored } = await withBooking(booking, { ticket_price: 0 });
  await page.getByRole('button', { name: 'Delete' }).click();
  (await line.call(2)).answer({ ...stored, attendee_count });
  await expect.element(page.getByRole('dialog')).toHaveTextContent(told);
  await page.getByRole('button', { name: 'No' }).click();
});

// One case for each thing the save compares with the event as it was: start, venue and own houses.
// Unticking Wattle House leaves property 9 as a target, so the save is not refused for want of
// one.
test.each([
  ['at another time', () => page.getByRole('combobox', { name: /^Start/ }).fill('11/03/2090 08:00 PM')],
  ['in another place', () => page.getByLabelText('Venue').fill('Rooftop garden')],
  ['no longer at one of its houses', () => page.getByLabelText('Wattle House').click()],
])('whoever saves an event that residents have booked, %s, reads that they are not told', async (_, move) => {
  const { line, stored } = open({ attendee_count: 2 });
  await move();
  await page.getByRole('button', { name: 'Save' }).click();
  const save = await line.saveOver(stored);
  save.answer(save.json);
  await expect.element(page.getByText('Attendees are not told')).toBeVisible();
});

test('an event that is over takes its guests to a new day only knowingly: it may be meant to take place again', async () => {
  const { line, stored } = open({ attendee_count: 2, start: '2020-03-10 18:00:00', end: '2020-03-10 19:00:00' });
  await page.getByRole('combobox', { name: /^Start/ }).fill('11/03/2090 08:00 PM');
  await page.getByRole('button', { name: 'Save' }).click();
  await expect.element(page.getByRole('dialog')).toHaveTextContent('keep their tickets. To hold it again, copy it');
  // The question comes before the first request. The ticket count is unchanged, so the check does
  // not read the event again either.
  expect(line.calls).toEqual([]);
  await page.getByRole('button', { name: 'Yes' }).click();
  expect((await line.saveOver(stored)).json).toMatchObject({ start: '2090-03-11 20:00:00' });
});

test('another question is asked only knowingly where residents have answered the former one', async () => {
  const { line, stored } = await withBooking({ status: 'GOING', custom_answer: 'No' }, { custom_question: 'Any allergies?' });
  await page.getByLabelText('Custom question').fill('May we take photos?');
  await page.getByRole('button', { name: 'Save' }).click();
  await expect.element(page.getByRole('dialog')).toHaveTextContent('Residents who have answered “Any allergies?”: 1');
  // Both calls come from loading the booking, so nothing has been sent while the question is open.
  expect(line.calls).toHaveLength(2);
  await page.getByRole('button', { name: 'Yes' }).click();
  expect((await line.saveOver(stored, 2)).json).toMatchObject({ custom_question: 'May we take photos?' });
});

test('Close offers to delete an event without a picture, but not one that a colleague has given one since', async () => {
  const { line, stored, model } = open({});
  const close = page.getByRole('button', { name: 'Close' });
  await close.click();
  (await line.call(0)).answer(stored);
  await expect.element(page.getByRole('dialog')).toHaveTextContent(/This event does not have a feature image.*Tea/s);
  await page.getByRole('button', { name: 'No' }).click();
  await close.click();
  (await line.call(1)).answer({ ...stored, feature_image: 3 });
  await expect.poll(() => model.get('feature_image')).toBe(3);
  // A dialog that is missing right after the answer would prove little, so one that comes late
  // gets a moment to appear.
  await new Promise(done => setTimeout(done, 100));
  expect(document.querySelector('dialog')).toBeNull();
});

test('nothing is made from an event while a field holds back what was typed: the copy would lack it, and close the panel over it', async () => {
  open({ propertys: [1] });
  const question = page.getByLabelText('Custom question');
  // 22 characters, 20 times over, make 440, which is more than the field takes.
  await question.fill('What can you not eat? '.repeat(20));
  for (const name of ['Copy', 'Add to library']) {
    (page.getByRole('button', { name }).element() as HTMLElement).click(); // On an iPad, the focus stays in the field.
    await expect.element(question).toHaveAccessibleDescription(/^Use at most/);
    await expect.element(question).toHaveFocus();
    expect(document.querySelector('dialog')).toBeNull();
  }
});

test('a copy waits for a date that can be read: it would open on the day of the first event', async () => {
  const { vent } = open({ propertys: [1] });
  const copied = vi.fn();
  vent.on('click:button:fullcalendar:addevent', copied);
  await page.getByRole('button', { name: 'Copy' }).click();
  const date = page.getByRole('dialog').getByRole('combobox');
  await date.fill('31/02/2090 18:00');
  await userEvent.keyboard('{Enter}');
  await expect.element(date).toHaveAccessibleDescription(/^Enter a date such as/);
  // February has no 31st, so the dialog keeps the text and hands no copy to the calendar.
  expect(copied).not.toHaveBeenCalled();
  await date.fill('28/02/2090 18:00');
  await userEvent.keyboard('{Enter}');
  await expect.poll(() => copied.mock.lastCall?.[0].get('start')).toBe('2090-02-28 18:00:00');
});

test('publishing has begun while its picture is still being read: nothing else can be pressed', async () => {
  const { line, stored, tab } = open({}, DetailsTab);
  const slow = await pictureFile('slow.png');
  const release = holdBack(slow);
  pickIn(tab, slow);
  // The picture is held back, so the tab must count as being saved before any request goes out.
  // After the release, the write carries the picture along with the publishing.
  await page.getByRole('button', { name: 'Publish' }).click();
  expect(isBeingSaved(tab.el)).toBe(true);
  release();
  expect((await line.saveOver(stored)).json).toMatchObject({ is_published: 1, _feature_image: { name: 'slow.png' } });
});

test.each([
  ['residents who have booked it no longer see their tickets', {}, 'do not see their tickets'],
  ['reports leave it out, when it is over', { start: '2020-03-10 18:00:00', end: '2020-03-10 19:00:00' }, 'its attendance and income'],
])('whoever withdraws an event is told that %s', async (_, times, told) => {
  const { line, stored } = open({ is_published: 1, attendee_count: 2, ...times }, DetailsTab);
  await page.getByRole('button', { name: 'Unpublish' }).click();
  (await line.saveOver(stored)).answer({ ...stored, is_published: 0 });
  await expect.element(page.getByText('The event has been unpublished.')).toHaveTextContent(told);
  // The message is already in sight before the request for the reminders is answered, so it does
  // not wait for them.
  (await line.call(2)).answer([]);
});

test('"Unpublish", which comes where "Preview" stood, takes no second press that was meant for that', async () => {
  open({ is_published: 1 }, DetailsTab);
  const unpublish = page.getByRole('button', { name: 'Unpublish' });
  // Waits until the button takes presses at all, so that the refusal below can come only from the
  // press on Preview. That one is clicked directly in the page, which lets the next line look at
  // once.
  await expect.poll(() => takesPresses(unpublish.element())).toBe(true);
  (page.getByRole('button', { name: 'Preview' }).element() as HTMLElement).click();
  expect(takesPresses(unpublish.element())).toBe(false);
  await expect.poll(() => takesPresses(unpublish.element())).toBe(true);
});

test('whoever publishes an event that is over is told so: a new one starts this morning until its date is changed', async () => {
  const { line, stored, tab } = open({ start: '2020-03-10 09:00:00', end: '2020-03-10 10:00:00' }, DetailsTab);
  pickIn(tab, await pictureFile('pizza.png'));
  await page.getByRole('button', { name: 'Publish' }).click();
  (await line.saveOver(stored)).answer({ ...stored, is_published: 1 });
  await expect.element(page.getByText('The event has been published.')).toHaveTextContent('It is over already.');
});
