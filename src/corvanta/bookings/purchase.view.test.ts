import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import '../../styles/index.css';
import { Emitter, recordOf } from '../../lib/data';
import { openLine } from '../../lib/data/testing/line';
import '../model';
import { startEventTransaction } from '.';

const press = (name: string) => page.getByRole('button', { name }).click();

test('after a priced event that cannot be paid yet, a free one is booked with its answer, and only its attendees follow', async () => {
  const { calls, call } = openLine();
  const host = { vent: new Emitter(), viewAttendees: vi.fn() };
  const toggled = vi.fn();
  host.vent.on('trigger:toggleAttending', toggled);

  const priced = recordOf('Corvanta.Event', { id: 1, name: 'Film', ticket_price: 15 });
  const first = startEventTransaction(host, priced);
  (await call(0)).answer({ token: 'stand-in' });
  await expect.element(page.getByRole('dialog', { name: 'Film' })).toHaveTextContent('not available yet');
  await press('Close');
  (await call(1)).drop();
  await first;

  const asks = { custom_question: 'Any allergies?', custom_question_required: 1, custom_answer_required: 1 } as const;
  const free = recordOf('Corvanta.Event', { id: 2, name: 'Lunch', ...asks });
  const second = startEventTransaction(host, free);
  await press('Book my place');
  await expect.element(page.getByRole('alert')).toHaveTextContent('Please answer this question.');
  await page.getByLabelText('Any allergies?').fill('Nuts');
  await press('Book my place');
  expect(Object.fromEntries(new URLSearchParams(String((await call(2)).body)))).toMatchObject({
    payload: '',
    event_id: '2',
    'order[answer]': 'Nuts',
  });
  calls[2]!.answer({ success: true });
  (await call(3)).answer({ id: 2, attendance_status: 'GOING' });
  await second;

  expect(host.viewAttendees.mock.calls).toEqual([[free]]);
  expect(toggled.mock.calls).toEqual([
    [false, priced],
    [true, free],
  ]);
});
