/*
 * Tests the inline table in a form, through what a user types and presses and what the model then
 * holds. The first three tests share `guestList`, which offers residents from a faked server for a
 * list of bookings; the last uses recurring patterns, to try a date. Submitting the form also
 * takes in the entry row, so several tests check both what it adds and what makes it refuse.
 */
import { expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { show } from '../../gallery/testing';
import { InlineTable, References } from '../../lib/admin';
import { Form } from '../../lib/controls';
import { connect, draft } from '../../lib/data';
import { entityOf, many } from '../../lib/entity';
import { wouldLoseWork } from '../../lib/views';
import '../../entities';

const entry = () => page.getByRole('combobox', { name: 'Student' });
const add = () => page.getByRole('button', { name: 'Add' }).click();

function guestList(names = ['Mia Reed', 'Noah Larsen']) {
  // Every request gets the same residents, numbered from 1: Mia Reed is 1 and Noah Larsen is 2.
  connect({ send: () => Response.json(names.map((member_name, at) => ({ id: at + 1, member_name }))) });
  const model = draft('Guests', { fields: { bookings: many('Corvanta.StudentEvent', { owned: true }) } });
  // Taken from the event's own field, so that the table is set up as the entity defines it.
  const { controlOptions } = entityOf('Corvanta.Event').fields.student_events!;
  const form = show(
    () =>
      new Form({ model, save: false, fields: { bookings: { control: InlineTable, ...controlOptions, references: new References({}) } } }),
  );
  return { form, model };
}

it('a booking is added for each resident who is picked, once; typed text alone adds none', async () => {
  const { form, model } = guestList();
  await entry().fill('Nobody');
  await add();
  await expect.element(page.getByText('Please select a Student')).toBeVisible();
  await expect.element(entry()).toHaveFocus();

  // The second Mia is a duplicate. The entry is emptied for her too, and waiting for that keeps
  // the next name from being typed too early.
  for (const name of ['Mia', 'Noah', 'Mia']) {
    await entry().fill(name);
    await page.getByRole('option', { name }).click();
    await add();
    await expect.element(entry()).toHaveValue('');
  }
  await form.onSubmit();
  // An array must match in length as well, so a second booking for Mia would fail here.
  expect(model.toJSON()._bookings).toMatchObject([{ student_id: 1, status: 'GOING', quantity: 1 }, { student_id: 2 }]);
});

it('residents who share a name are told apart among the suggestions and in their bookings', async () => {
  const { form, model } = guestList(['Mia Reed', 'Mia Reed']);
  // Typed in full, the name still fits two residents, so it selects neither.
  await entry().fill('Mia Reed');
  await add();
  await expect.element(page.getByText('Please select a Student')).toBeVisible();
  await entry().fill('Mia');
  await page.getByRole('option', { name: 'Mia Reed #2' }).click();
  await add();
  await expect.element(page.getByRole('textbox', { name: 'Student' })).toHaveValue('Mia Reed #2');
  await form.onSubmit();
  expect(model.toJSON()._bookings).toMatchObject([{ student_id: 2 }]);
});

it('a name that was typed and not pressed is booked with the form, a half one stops it, and a removed booking counts as work', async () => {
  const { form, model } = guestList();
  // Only the start of a name: submitting is refused. The full name in lower case is enough to find
  // resident 1.
  await entry().fill('Mia');
  expect(await form.onSubmit()).toBe(false);
  await entry().fill('mia reed');
  expect(await form.onSubmit()).toBe(true);
  expect(model.toJSON()._bookings).toMatchObject([{ student_id: 1 }]);

  // The submitted booking is no longer pending work; deleting it makes a new change.
  expect(wouldLoseWork([form.el])).toBe(false);
  await page.getByRole('button', { name: 'Delete' }).click();
  expect(wouldLoseWork([form.el])).toBe(true);
});

it('a date that cannot be read keeps its row from being added without it, and nobody from going on with the next row', async () => {
  const model = draft('Meeting', { fields: { patterns: many('Core.RecurringPattern', { owned: true }) } });
  const form = show(() => new Form({ model, save: false, fields: { patterns: { control: InlineTable, references: new References({}) } } }));
  const until = page.getByRole('combobox', { name: 'Until' });
  const type = page.getByRole('combobox', { name: 'Recurring Type' });
  await type.selectOptions('Weekly');
  await until.fill('31/12/27');
  // Tried twice, since a second attempt must not let the row through without its date either.
  for (const _ of [1, 2]) expect(await form.onSubmit()).toBe(false);
  await until.fill('31/12/2027');
  expect(await form.onSubmit()).toBe(true);
  expect(model.toJSON()._patterns).toMatchObject([{ recurring_type: 'weekly', until: '31-12-2027' }]);

  // The entry row is first again, so this spoils the date of the row added before. That stops the
  // form, but the next row can still be added.
  await until.nth(1).fill('31/12/27');
  expect(await form.onSubmit()).toBe(false);
  await type.first().selectOptions('Weekly');
  await add();
  // The entry row and two added ones.
  await expect.element(type).toHaveLength(3);
  await expect.element(type.first()).toHaveFocus();
});
