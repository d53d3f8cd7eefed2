/*
 * Runs the date picker in a real browser against an event record, and compares three things: the
 * text in the input, the value in the record, and what was announced. One spy hears both the
 * record's "change" and the picker's own event, so the order of its calls counts too.
 */
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { show } from '../../gallery/testing';
import { recordOf } from '../../lib/data';
import { timestampOf } from '../../lib/entity';
import '../model';
import { DateTimePicker } from './date-time-picker';

function picker(rsvp_deadline: string | null, options = {}) {
  const model = recordOf('Corvanta.Event', { rsvp_deadline });
  const heard = vi.fn();
  model.on('change', () => heard('change'));
  show(() => new DateTimePicker({ model, dateAttribute: 'rsvp_deadline', name: 'cutoff', labelName: 'Cut-off', ...options })).on(
    'apply:daterangepicker',
    heard,
  );
  return { model, heard, input: page.getByLabelText('Cut-off'), held: () => model.get('rsvp_deadline') };
}

test('the record holds what is shown, to the minute, and is followed', async () => {
  const { model, input, held } = picker('2024-03-05 21:30:45');
  await expect.element(input).toHaveValue('05/03/2024 09:30 PM');
  // Showing the value is enough to round it: `show` writes 21:30:00 back over 21:30:45, before
  // anything is typed.
  expect(held()).toBe('2024-03-05 21:30:00');
  model.set({ rsvp_deadline: '2024-12-01 00:05:00' });
  await expect.element(input).toHaveValue('01/12/2024 12:05 AM');
});

test.each([
  [null, {}],
  ['2024-03-05 21:30:45', { rightNow: true }],
])('%s with %o starts at the present time', (value, options) => {
  const minute = () => timestampOf().replace(/\d\d$/, '00');
  // The minute is taken before and after, since the clock may pass into the next one while the
  // picker is made. Either is accepted.
  const before = minute();
  const held = picker(value, options).held();
  expect([before, minute()]).toContain(held);
});

test('typing is stored silently, and what is no date is not stored', async () => {
  const { input, held, heard } = picker('2024-01-01 10:00:00');
  // 31 February does not exist, so the second round must find the value of the first still in the
  // record.
  for (const typed of ['05/03/2024 9:30 pm', '31/02/2024 9:30 pm']) {
    await input.fill(typed);
    await userEvent.tab();
    expect(held()).toBe('2024-03-05 21:30:00');
  }
  await expect.element(page.getByRole('alert')).toBeVisible();
  expect(heard).not.toHaveBeenCalled();
});

test('a pick in the calendar is stored loudly and announced', async () => {
  const { input, held, heard } = picker('2024-03-05 21:30:00');
  await input.click();
  await userEvent.keyboard('{ArrowDown}{ArrowRight}{Enter}{Enter}{Enter}');
  await expect.element(input).toHaveValue('06/03/2024 09:30 PM');
  // "change" comes before the date, because `apply` stores first and announces afterwards. Months
  // count from 0 in `Date`, so 2 is March.
  expect([held(), heard.mock.calls]).toEqual(['2024-03-06 21:30:00', [['change'], [new Date(2024, 2, 6, 21, 30)]]]);
});
