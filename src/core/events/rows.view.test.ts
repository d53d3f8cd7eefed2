/*
 * Tries out, in a browser, the rows that people add inside a form, and the rules for reminders and
 * repeating events. The row tests share one path: make a record, draw the form of one field with
 * formOf, type and press as a person would, call onSubmit, then read the record. Where a control
 * or view asks the server, connect supplies the answer first. The import of '../late' binds no
 * name and is there for its effects alone.
 */
import { expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { show } from '../../gallery/testing';
import { formFieldsOf, References } from '../../lib/admin';
import { CalendarAdmin, CreateEvent } from '../../lib/calendar/admin';
import { Form } from '../../lib/controls';
import { connect, draft, Emitter, listOf, recordOf, type AnyRecord } from '../../lib/data';
import { many } from '../../lib/entity';
import { Region } from '../../lib/views';
import '../late';
import sending from './sending-administration';

/**
 * An exact name keeps "Add" from also matching a longer name that contains it.
 */
const press = (name: string) => page.getByRole('button', { name, exact: true }).click();
/**
 * Looks the element up at the moment of the call and does not wait for it. A field that is drawn
 * later has to be awaited first, as the polls for CoreScheduleTime and RecurringPatternUntil do.
 */
const byId = (id: string) => page.elementLocator(document.getElementById(id)!);

/**
 * Draws a form with the single field `key`. No save function is passed, so the tests read the
 * outcome of onSubmit from the model itself.
 */
function formOf(model: AnyRecord, key: string) {
  const fields = formFieldsOf(model.entity, [key], { kind: 'create', references: new References({}) });
  return show(() => new Form({ model, fields, save: false }));
}

it('a record that is no task takes schedules without one', async () => {
  const model = draft('Sheet', { fields: { schedules: many('Core.Schedule', { owned: true }) } });
  const form = formOf(model, 'schedules');
  await expect.poll(() => document.getElementById('CoreScheduleTime')).not.toBeNull();
  for (const [name, text] of Object.entries({ Label: 'Mornings', Time: '07:30', Emails: 'a@example.org' }))
    await byId(`CoreSchedule${name}`).fill(text);
  await press('Add');
  await form.onSubmit();
  // Nobody touched Monday, so its 0 is the initial value of the flag. The null task_id shows that
  // the row is accepted although its owner is no task.
  expect(model.toJSON()._schedules).toMatchObject([{ label: 'Mornings', time: '07:30', mon: 0, task_id: null }]);
});

it('a fixed time of a reminder is typed and read as a date, and sent in seconds', async () => {
  // A date with a time but no offset is parsed as local time, so the expected text holds in
  // whatever zone the test runs. Dividing by 1000 turns milliseconds into seconds.
  const model = recordOf('Core.ReminderSchedule', { type: 'Fixed', date: Date.parse('2027-03-05T18:30') / 1000 });
  const form = formOf(model, 'date');
  await expect.element(page.getByRole('textbox')).toHaveValue('05-03-2027 18:30');
  await page.getByRole('textbox').fill('06-03-2027 07:00');
  await form.onSubmit();
  expect([model.toJSON().date, model.displayText]).toEqual([Date.parse('2027-03-06T07:00') / 1000, '06-03-2027 07:00']);
  // The number -3600 would do as an offset, but this schedule is Fixed and needs a date.
  for (const refused of ['tomorrow', '-3600']) {
    await page.getByRole('textbox').fill(refused);
    await form.onSubmit();
    await expect.element(page.getByText('Please enter a date and time')).toBeVisible();
    // A valid date is submitted after each refusal, so that the next round cannot pass on a
    // message left from the round before.
    await page.getByRole('textbox').fill('06-03-2027 07:00');
    await form.onSubmit();
  }
});

// An offset of -3600 needs a timeline item to count from: it passes with timeline_id 5 and is
// refused with null. A date in seconds is refused for Relative in any case.
it.each([
  ['an offset', { date: -3600, _reminder_id: { id: 3, timeline_id: 5 } }, undefined],
  ['a date', { date: Date.parse('2027-03-06T07:00') / 1000 }, 'for Relative'],
  ['an offset from no timeline item', { date: -3600, _reminder_id: { id: 3, timeline_id: null } }, 'Please choose Fixed'],
])('a relative time of a reminder is refused where it would never come: %s', (_, values, message) => {
  const errors = recordOf('Core.ReminderSchedule', { type: 'Relative', ...values }).validate();
  // All messages are joined into one text. Where none is expected the text has to be empty, so an
  // error on any field fails the case.
  expect(Object.values(errors ?? {}).join()).toEqual(message ? expect.stringContaining(message) : '');
});

it('a recipient is offered what their own reminder sends, also once they are given another', () => {
  const { reminder_id, reminder_schedules } = sending.fields(recordOf('Core.ReminderRecipient', { reminder_id: 1 }));
  // The filter is asked anew at each call, so the same function shows what is offered before and
  // after the reminder changes.
  const offered = () => [1, 2].filter(id => reminder_schedules.optionsFilter(recordOf('Core.ReminderSchedule', { reminder_id: id })));
  expect(offered()).toEqual([1]);
  const moved = recordOf('Core.ReminderRecipient', { reminder_id: 2, _reminder_schedules: [{ id: 1, reminder_id: 1 }] });
  reminder_id.onChange(moved);
  // Schedule 1 belongs to reminder 1. Once the recipient moves to reminder 2 it is no longer
  // offered, and the pick already made is dropped.
  expect([offered(), moved.toJSON().reminder_schedules]).toEqual([[2], []]);
});

it('a recipient is tied to each schedule that is picked, once', async () => {
  connect({
    send: () =>
      Response.json([
        { id: 1, date: -3600 },
        { id: 2, date: -7200 },
      ]),
  });
  const model = recordOf('Core.ReminderRecipient', { member_id: 4 });
  const form = formOf(model, 'reminder_schedule_reminder_recipients');
  // The third pick repeats the first, so three presses on Add have to leave two rows.
  for (const date of ['-3600', '-7200', '-3600']) {
    await byId('CoreSeenReminderSchedule').fill('-');
    await page.getByRole('option', { name: date }).click();
    await press('Add');
    // The emptied box shows that the row has been taken in; the next round starts only then.
    await expect.element(page.getByRole('combobox')).toHaveValue('');
  }
  await form.onSubmit();
  // toMatchObject also compares the length of an array, so a third row would fail here.
  expect(model.toJSON()._reminder_schedule_reminder_recipients).toMatchObject([
    { reminder_schedule_id: 1, seen: 0 },
    { reminder_schedule_id: 2 },
  ]);
});

it('a row that was deleted and is picked again is the stored one, with what has been entered since', async () => {
  connect({ send: () => Response.json([{ id: 1, date: -3600 }]) });
  const stored = { id: 9, reminder_schedule_id: 1, _reminder_schedule_id: { id: 1, date: -3600 }, seen: 1, dismissed: 0 };
  const values = { id: 3, member_id: 4, _reminder_schedule_reminder_recipients: [stored] };
  const model = recordOf('Core.ReminderRecipient').set(values, { fromServer: true });
  const form = formOf(model, 'reminder_schedule_reminder_recipients');
  await press('Delete -3600');
  await byId('CoreSeenReminderSchedule').fill('-');
  await page.getByRole('option', { name: '-3600' }).click();
  await page.getByRole('checkbox', { name: 'Dismissed' }).click();
  await press('Add');
  await form.onSubmit();
  // The id 9 and seen 1 come from the stored row, dismissed 1 from the checkbox ticked after the
  // second pick. A newly made row would lack the id.
  expect(model.toJSON()._reminder_schedule_reminder_recipients).toMatchObject([{ id: 9, reminder_schedule_id: 1, seen: 1, dismissed: 1 }]);
});

// The first text of each pair must be refused and the second accepted, so two presses on Add leave
// one row. For media_id a fraction is refused while a negative whole number passes.
it.each([
  ['Core.SetupTodo', 'CoreSetupTodoUrl', ['no address', 'https://example.org'], { url: 'https://example.org', is_active: 1 }],
  ['Core.SocialCampaign', 'CoreSocialCampaignMediaId', ['1.5', '-5'], { media_id: -5 }],
] as const)('a row of %s is added only when it is valid', async (name, fieldId, typed, row) => {
  const model = draft('Holder', { fields: { rows: many(name, { owned: true }) } });
  const form = formOf(model, 'rows');
  for (const text of typed) {
    await byId(fieldId).fill(text);
    await press('Add');
  }
  await form.onSubmit();
  expect(model.toJSON()._rows).toMatchObject([row]);
});

it('after a press on Add one types on, in the next row', async () => {
  const model = draft('Holder', { fields: { rows: many('Core.QuestionOption', { owned: true }) } });
  const form = formOf(model, 'rows');
  await byId('CoreQuestionOptionOption').fill('Yes');
  await press('Add');
  // The keys go to whatever has the focus. The test clicks no field, so it passes only if Add puts
  // the focus back into the option. This second row is never added by hand: onSubmit takes it in.
  await userEvent.keyboard('Not yet');
  await form.onSubmit();
  expect(model.toJSON()._rows).toMatchObject([{ option: 'Yes' }, { option: 'Not yet' }]);
});

it('a double click on Add adds one row', async () => {
  const model = draft('Holder', { fields: { rows: many('Core.SocialCampaign', { owned: true }) } });
  const form = formOf(model, 'rows');
  await byId('CoreSocialCampaignMediaId').fill('7');
  await page.getByRole('button', { name: 'Add', exact: true }).dblClick();
  await form.onSubmit();
  // Exactly one row may be there, so the second click must add neither another 7 nor an empty row.
  expect(model.toJSON()._rows).toEqual([expect.objectContaining({ media_id: 7 })]);
});

it('schedules stand in the order of their dates', () => {
  // Compared as text, 60 would come before 9. The order expected is that of numbers, and the text
  // '-3600' comes back as a number too.
  const schedules = listOf('Core.ReminderSchedule', [{ date: 60 }, { date: '-3600' }, { date: 9 }]);
  expect(schedules.models.map(schedule => schedule.get('date'))).toEqual([-3600, 9, 60]);
});

it("an empty pattern leaves the event's row open, and a last day that has passed is refused", async () => {
  connect({ send: () => Response.json([]) });
  show(() => new CreateEvent({ model: recordOf('Core.Event', { _recurring_pattern_id: {} }) }));
  await expect.poll(() => document.getElementById('RecurringPatternUntil')).not.toBeNull();
  await byId('RecurringPatternUntil').fill('01-01-2019');
  // Tab leaves the field, and the message has to appear then, without a submit.
  await userEvent.keyboard('{Tab}');
  await expect.element(page.getByText('or a later day')).toBeVisible();
});

it('an event that is given a pattern repeats, without a second switch', async () => {
  const saved: unknown[] = [];
  const values = { name: 'Yoga', start_date: '2040-03-05', end_date: '2040-03-05', start_time: '10:00:00', end_time: '11:00:00' };
  const model = recordOf('Core.Event', { ...values, _recurring_pattern_id: { recurring_type: 'weekly', interval: 1 } });
  const form = show(() => new CreateEvent({ model, save: async event => saved.push(event.get('is_recurring')) }));
  await form.onSubmit();
  // The values never mention is_recurring; the 1 has to come from the pattern that was given.
  expect(saved).toEqual([1]);
});

it('an event that only says that it repeats is asked how', async () => {
  const save = vi.fn();
  const form = show(() => new CreateEvent({ model: recordOf('Core.Event', { name: 'Yoga', _recurring_pattern_id: {} }), save }));
  await page.getByRole('checkbox', { name: 'Is Recurring' }).click();
  await form.onSubmit();
  await expect.element(page.getByText('Please add the pattern')).toBeVisible();
  await page.getByRole('checkbox', { name: 'Is Recurring' }).click();
  await form.onSubmit();
  // Called once in all: the submit without a pattern saved nothing, and the one after the switch
  // was turned off did.
  expect(save).toHaveBeenCalledOnce();
});

it("the calendar's administration follows its tile's routes until the tile stops", () => {
  connect({ send: () => Response.json([]) });
  const tile = Object.assign(new Emitter(), { region: new Region() });
  CalendarAdmin.start(tile);
  expect(tile.trigger('route', 'event/create').region.currentView).toBeInstanceOf(CreateEvent);
  // The region is emptied first, so that a view found afterwards could only come from a route that
  // was still being followed after the stop.
  tile.region.reset();
  expect(tile.trigger('stop').trigger('route', 'event/create').region.currentView).toBeUndefined();
});
