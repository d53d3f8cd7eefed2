/*
 * Drives the staff's event calendar in a real browser and checks both what it draws and what it
 * reports on its bus. Each test mounts the gallery's month example through `shown`, acts with the
 * pointer or calls the calendar's methods, then reads the recorded events with `heard`. Dates are
 * days of the current month, so the expectations hold whenever the tests run.
 */
import { expect, onTestFinished, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { dayOfMonth } from '../../../gallery/diary';
import { events } from '../../../gallery/examples/calendars';
import { show } from '../../../gallery/testing';
import { dayCell } from '../../../lib/calendar/testing';
import { recordOf } from '../../../lib/data';
import { dayOf, momentOf } from '../../../lib/entity';
import { dismissDialogs } from '../../../lib/views';
import { initialiseGlobals } from '../../state';

const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true });
/**
 * Cut to minutes, as in `2030-05-13T09:00`. While the button is absent this gives undefined, so a
 * poll can go on waiting.
 */
const startOf = (name: RegExp) => button(name).query()?.querySelector('time')!.dateTime.slice(0, 16);

async function shown() {
  await page.viewport(1000, 1100);
  // A dialog left open, such as the question after a drag, would otherwise cover the next test's
  // calendar.
  onTestFinished(dismissDialogs);
  const calendar = show(events.examples.month);
  const raised: [string, ...any[]][] = []; // Each event tells something else.
  // An `all` listener gets the event's name before its details, which is what `heard` filters by
  // and then strips.
  calendar.options.vent.on('all', (name, ...details) => raised.push([name, ...details]));
  await expect.element(button(/Clothes swap/)).toBeVisible();
  return { calendar, heard: (name: string) => raised.filter(([one]) => one === name).map(([, ...details]) => details) };
}

test('a dragged entry is reported and goes back when the move is refused; what somebody else owns stays', async () => {
  const { heard } = await shown();
  await userEvent.dragAndDrop(button(/Portfolio dinner/), dayCell(dayOfMonth(11)));
  await userEvent.dragAndDrop(button(/Clothes swap/), dayCell(dayOfMonth(11)));
  // From the 13th to the 11th is minus two days in milliseconds. The single entry in the list also
  // shows that Portfolio dinner reported nothing.
  expect(heard('drag:fullcalendar:event')).toMatchObject([[{ id: 4, start: momentOf(`${dayOfMonth(11)} 09:00`) }, -2 * 86_400_000, {}]]);
  await button('No').click();
  await expect.poll(() => startOf(/Clothes swap/)).toBe(`${dayOfMonth(13)}T09:00`);
});

test('dates can be selected only once the host allows it, and stay selected until it clears them', async () => {
  const { calendar, heard } = await shown();
  const select = () => userEvent.dragAndDrop(dayCell(dayOfMonth(10)), dayCell(dayOfMonth(11)));
  await select();
  expect(heard('select:fullcalendar:dates')).toEqual([]);
  await button(/Clothes swap/).click();
  await expect.element(button(/Clothes swap/)).toHaveClass('open', 'has-tip');
  await select();
  // The end is exclusive: dragging over the 10th and 11th reports midnight of the 12th.
  expect(heard('select:fullcalendar:dates')).toMatchObject([[momentOf(dayOfMonth(10)), momentOf(dayOfMonth(12)), {}, { type: 'month' }]]);
  // With `unselectAuto` off, a click elsewhere must not clear the selection.
  for (const elsewhere of [page.getByRole('heading', { name: 'Event Calendar' }), dayCell(dayOfMonth(18))])
    await userEvent.click(elsewhere);
  expect(calendar.el.querySelector('.ec-preview')).not.toBeNull();
  expect(heard('select:fullcalendar:dates')).toHaveLength(1);
  calendar.unSelectDateFields();
  await expect.poll(() => calendar.el.querySelector('.ec-preview')).toBeNull();
});

test('another view of the same dates asks for nothing; the wheel pages, and a new event is still proposed for today', async () => {
  const { calendar, heard } = await shown();
  for (const view of ['week', 'day', 'list', 'month']) await button(view).click();
  // The one request comes from the first drawing; four changes of view add none.
  expect(heard('trigger:getEvents')).toHaveLength(1);
  await userEvent.wheel(dayCell(dayOfMonth(11)), { delta: { y: 100 } });
  // The remainder turns December, 11, into January, 0.
  await expect.poll(() => calendar.fullCalendar('getView')!.date.getMonth()).toBe((new Date().getMonth() + 1) % 12);
  expect(heard('trigger:getEvents')).toHaveLength(2);
  await button('Add event').click();
  const [proposed] = heard('click:button:fullcalendar:addevent')[0]!;
  expect([proposed.get('start'), proposed.related('feature_image').isNew()]).toEqual([`${dayOf()} 09:00:00`, true]);
});

test('what does not fit into the last week gives the month no empty room to scroll to', async () => {
  const { calendar } = await shown();
  initialiseGlobals();
  const [year, month] = [new Date().getFullYear(), new Date().getMonth()];
  // Day 0 of the next month is the last day of this one.
  const start = `${dayOf(new Date(year, month + 1, 0))} 18:00`;
  // Twelve entries on one evening overflow the cell, which brings up the "+n more" button awaited
  // before measuring.
  calendar.renderEvents(
    Array.from({ length: 12 }, (_, index) => recordOf('Corvanta.Event', { id: 60 + index, name: 'Clothes swap', start })),
  );
  await expect.element(button(/^\+\d+ more$/).last()).toBeVisible();
  const { clientHeight, scrollHeight } = calendar.el.querySelector('.ec-main')!;
  expect(scrollHeight).toBe(clientHeight);
});

test('the host adds and removes single entries, whose names are text and whose tip names their owner', async () => {
  const { calendar } = await shown();
  initialiseGlobals();
  const party = recordOf('Corvanta.Event', { id: 50, name: '<b>Party</b>', start: `${dayOfMonth(6)} 20:00`, property_id: 1 });
  calendar.clearEvents();
  // The same record goes in twice, but the `Set` in `renderEvents` keeps one; two matching buttons
  // would make the hover ambiguous.
  calendar.renderEvents([party, party]);
  // The tags can be part of the button's name only if they were drawn as text, not as markup.
  await button(/<b>Party<\/b>/).hover();
  await expect.element(page.getByRole('tooltip')).toHaveTextContent('Property Event');
  // The day comes first, because `attachTo` appends the owner to the description.
  await expect.element(button(/<b>Party<\/b>/)).toHaveAccessibleDescription(/ 6 .*, Property Event$/);
  calendar.removeEvent(party);
  await expect.poll(() => calendar.el.querySelectorAll('article').length).toBe(0);
});
