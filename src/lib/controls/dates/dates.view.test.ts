/*
 * Drives the date, date-time and time controls in a browser, by mouse and keyboard, and compares
 * the text that reaches the record with what was pressed or typed. A test typically shows one
 * control on a fresh draft from `answer`, acts through the shared locators `input` and `cell`, and
 * then reads `field.record`. One test goes through a whole form, so that checking and saving take
 * part. The tests that play a phone change the shared `device` object and put it back when they
 * finish, or later tests would run as on that phone.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { dates } from '../../../gallery/examples/pickers';
import { show } from '../../../gallery/testing';
import { device } from '../../../platform/device';
import { draft } from '../../data';
import { date, text } from '../../entity';
import { LightboxRegion } from '../../views';
import { Form } from '../form/form';
import { DatePicker } from './date-picker';
import { DateTimePicker } from './date-time-picker';
import { TimePicker } from './time-picker';

const input = page.getByRole('combobox');
/**
 * Without `exact`, "5 March 2021" would also match the cells of the 15th and the 25th.
 */
const cell = (name: string) => page.getByRole('option', { name, exact: true });
/**
 * The field holds plain text, so a test sees the very characters that the control wrote.
 */
const answer = (data: string | null = null) => ({ model: draft('Answer', { fields: { data: text() } }, { data }), name: 'data' });

test.each([
  [undefined, '05-03-2021'],
  ['yyyy-mm-dd', '2021-03-05'],
])('a day pressed in the calendar is written in the pattern %s', async (dateFormat, written) => {
  const field = show(() => new DatePicker({ ...answer('17-02-2021'), dateFormat }));
  const heard = vi.fn();
  field.on('trigger:coreDatePickerChange', heard);
  await input.click();
  // The calendar opens at the stored month, February 2021, so one step leads to March.
  await page.getByRole('button', { name: 'Later' }).click();
  await cell('5 March 2021').click();
  expect(field.record!.get('data')).toBe(written);
  // Turning the page raises no event; the day raises one, with the written text as its argument.
  expect(heard.mock.calls).toEqual([[written]]);
  await expect.element(input).toHaveAttribute('aria-expanded', 'false');
});

test('the title leads up to months and years, and choosing leads down again', async () => {
  const field = show(dates.examples.filled);
  await input.click();
  await page.getByRole('button', { name: 'March 2027' }).click();
  await page.getByRole('button', { name: '2027' }).click();
  // Each choice leads one level down, from year to month to day. The 29th is there because 2024 is
  // a leap year.
  for (const name of ['2024', 'February 2024', '29 February 2024']) await cell(name).click();
  expect(field.record!.get('start_date')).toBe('2024-02-29');
});

test('the keyboard moves by day, week and month, and stops at the limits', async () => {
  const field = show(() => new DatePicker({ ...answer('31-01-2027'), endDate: '2027-03-10' }));
  // ArrowDown opens the calendar on 31 January. A month on is 28 February, as there is no 31st; a
  // week back is the 21st, and a day on the 22nd.
  await userEvent.keyboard('{Tab}{ArrowDown}{PageDown}{ArrowUp}{ArrowRight}{Enter}');
  expect(field.record!.get('data')).toBe('22-02-2027');
  // A month after 22 February would be 22 March, past `endDate`, so the move stops at 10 March.
  await userEvent.keyboard('{ArrowDown}{PageDown}');
  await expect.element(cell('11 March 2027')).toBeDisabled();
  await userEvent.keyboard('{Enter}');
  expect(field.record!.get('data')).toBe('10-03-2027');
});

// The second text has the form of a date but names no real day; the third is a real day before
// `startDate`.
test.each([
  ['next week', /Enter a date such as/],
  ['31-02-2027', /Enter a date such as/],
  ['1/1/2020', /Choose 01-01-2027 or a later day/],
])('"%s" stops the form, stays in the input and leaves the record alone', async (typed, message) => {
  const model = draft('Lease', { fields: { start: date() } }, { start: '2027-03-19' });
  const save = vi.fn();
  const form = show(() => new Form({ model, save, fields: { start: { control: DatePicker, startDate: '2027-01-01' } } }));
  await input.fill(typed);
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByRole('alert')).toHaveTextContent(message);
  await expect.element(input).toHaveValue(typed);
  // The form edits a draft of its own, and `model` changes when the form is saved.
  expect(form.draft.get('start')).toBe('2027-03-19');
  expect(save).not.toHaveBeenCalled();

  await input.fill('5.4.2027');
  await userEvent.keyboard('{Enter}');
  // Saving is asynchronous, hence the poll. The text is read with the day first, as 5 April, and
  // then shown in the control's pattern.
  await expect.poll(() => model.get('start')).toBe('2027-04-05');
  await expect.element(input).toHaveValue('05-04-2027');
});

test('an initial date shows without being stored, and the record has the last word', async () => {
  const field = show(() => new DatePicker({ ...answer(), initialDate: '01-05-2027' }));
  await input.click();
  await userEvent.tab();
  await expect.element(input).toHaveValue('01-05-2027');
  // Opening the calendar and leaving it must not turn a date that is merely shown into an answer.
  expect(field.record!.get('data')).toBeNull();
  field.record!.set({ data: '2027-06-02' });
  await expect.element(input).toHaveValue('02-06-2027');
  // Once the record has spoken, emptying it shows an empty input and not the initial date again.
  field.record!.set({ data: null });
  await expect.element(input).toHaveValue('');
});

test('Escape closes the calendar and leaves the lightbox around it open', async () => {
  LightboxRegion.show(dates.examples.filled());
  // The lightbox is shown outside the usual `show`, so the test closes it itself.
  onTestFinished(LightboxRegion.close);
  await input.click();
  await expect.element(cell('31 March 2027')).toBeInViewport();
  await userEvent.keyboard('{Escape}');
  await expect.element(input).toHaveAttribute('aria-expanded', 'false');
  expect(LightboxRegion.currentView).toBeDefined();
});

test('a date with a time goes from the day to the hour to the minute', async () => {
  const field = show(() => new DateTimePicker(answer('17-03-2027 09:41')));
  await input.click();
  // The cells of the second step are named by the full hour, those of the third by the minutes
  // within it.
  for (const name of ['5 March 2027', '14:00', '14:30']) await cell(name).click();
  expect(field.record!.get('data')).toBe('05-03-2027 14:30:00');
});

test('a day that was chosen counts when the keyboard goes on without a time, and not after Escape', async () => {
  const field = show(() => new DateTimePicker(answer('17-03-2027 09:41')));
  // Enter chooses the 18th and goes on to the hours; Escape drops that choice, so Tab has nothing
  // to write.
  await userEvent.keyboard('{Tab}{ArrowDown}{ArrowRight}{Enter}{Escape}{Tab}');
  expect(field.record!.get('data')).toBe('17-03-2027 09:41');
  // Here Tab leaves with the hour still open: the 18th is written with the stored time, 09:41.
  await userEvent.keyboard('{Shift>}{Tab}{/Shift}{ArrowDown}{ArrowRight}{Enter}{Tab}');
  expect(field.record!.get('data')).toBe('18-03-2027 09:41:00');
  await userEvent.keyboard('{Shift>}{Tab}{/Shift}');
  await page.getByRole('option', { name: '19' }).click();
  await userEvent.keyboard('{Control>}a{/Control}{Delete}{Tab}');
  expect(field.record!.get('data')).toBeFalsy(); // What was done last is that the field was emptied.
});

// "hh:ii" has neither a year nor a day in it, so the first cells offered are hours, whatever
// `startView` says.
test('a pattern without a day asks for the time alone', async () => {
  const field = show(
    () => new DateTimePicker({ ...answer('09:00'), dateFormat: 'hh:ii', startView: 'day', minView: 'hour', maxView: 'hour' }),
  );
  await input.click();
  for (const name of ['18:00', '18:45']) await cell(name).click();
  expect(field.record!.get('data')).toBe('18:45');
  await userEvent.keyboard('{Control>}a{/Control}{Delete}');
  // The hour alone is enough: leaving the field after "07:00" writes it without a choice of
  // minutes.
  await cell('07:00').click();
  await userEvent.tab();
  expect(field.record!.get('data')).toBe('07:00');
});

test('a calendar that opens upwards leaves the name of its field in sight', async () => {
  const field = show(() => new DatePicker(answer()));
  // At the bottom edge of the window there is no room below the input, which makes the calendar
  // open upwards.
  field.el.style.cssText = 'position: fixed; bottom: 0';
  await input.click();
  const { bottom } = field.el.querySelector('.date-panel')!.getBoundingClientRect();
  expect(bottom).toBeLessThanOrEqual(field.el.querySelector('label')!.getBoundingClientRect().top);
});

test('on a phone the device is asked, and the same text is written', async () => {
  // `device` is shared by the whole page, so the change is undone even when the test fails.
  Object.assign(device, { isNative: true });
  onTestFinished(() => void Object.assign(device, { isNative: false }));
  const field = show(() => new DatePicker(answer('17-02-2021')));
  await expect.element(page.getByLabelText('Data')).toHaveValue('2021-02-17');
  await page.getByLabelText('Data').fill('2021-03-05');
  expect(field.record!.get('data')).toBe('05-03-2021');
});

// Just the Android row goes through `dateFormat`; the others write what the input gave.
test.each([
  ['web', '14:30'],
  ['ios', '14:30'],
  ['android', '2:30 pm'],
])('a time is written in its pattern only on Android (%s)', async (platform, written) => {
  const { isNative, info } = device;
  Object.assign(device, { isNative: platform !== 'web', info: { ...info, platform } });
  onTestFinished(() => void Object.assign(device, { isNative, info }));
  const field = show(() => new TimePicker({ ...answer('09:00'), dateFormat: 'h:mm a' }));
  await page.getByLabelText('Data').fill('14:30');
  expect(field.record!.get('data')).toBe(written);
  // A time input accepts nothing but the 24-hour form, so a stored "2:30 pm" has to be read back
  // as "14:30".
  await expect.element(page.getByLabelText('Data')).toHaveValue('14:30');
});

test('half a time does not empty the stored one', async () => {
  const field = show(dates.examples.time);
  await page.getByLabelText('Curfew start').fill('21:05');
  // Backspace empties one part of the time. The input then reports an empty value, which would be
  // written as null if `validity.badInput` were not asked first.
  await userEvent.keyboard('{Backspace}');
  await field.settle();
  await expect.element(page.getByRole('alert')).toHaveTextContent('Enter the whole time');
  expect(field.record!.get('curfew_start')).toBe('21:05');
});
