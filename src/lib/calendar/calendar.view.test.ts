import { expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { EventCalendar } from '../../corvanta/events/calendar';
import { dayOfMonth, diary } from '../../gallery/diary';
import { DiaryHost } from '../../gallery/examples/calendars';
import { show } from '../../gallery/testing';
import { Emitter, Refused } from '../data';
import { dayFirst, momentOf, type Row } from '../entity';
import { dismissDialogs } from '../views';
import { Calendar, calendarBus, type CalendarOptions, type EventRecord } from '.';
import { coreEventOf } from './core-event';
import { dayCell } from './testing';

const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true });
const field = (name: string | RegExp) => page.getByLabelText(name);

/**
 * Shows a host with the given options over the defaults. The hooks in `pluginApp` are merged one
 * by one, so a test can add its own and `saved` still fills, unless it passes an `afterEventSave`
 * itself.
 */
async function started(options: Partial<CalendarOptions> = {}, route = '') {
  await page.viewport(1000, 900);
  // Registered before anything is shown, so a test that fails halfway also leaves no dialog to the
  // next one.
  onTestFinished(dismissDialogs);
  const tile = Object.assign(new Emitter(), {
    route,
    // Stands in for the address: it only keeps the last route it was told, and sends no `route`
    // event back. Tests that need one trigger it themselves.
    navigate: (to: string) => {
      tile.route = to;
    },
  });
  const saved: Row[] = [];
  // Joins the attributes of the core event with the host record's own `diary_id`, so that one row
  // shows what both records held after the save.
  const afterEventSave = (_: unknown, record: EventRecord) =>
    saved.push({ ...coreEventOf(record)!.attributes, diary: record.get('diary_id') });
  const { application } = show(() => new DiaryHost({ tile, ...options, pluginApp: { afterEventSave, ...options.pluginApp } }));
  // Waits for the toolbar only. The entries may come later, so a test that needs them waits for
  // one by name.
  await expect.element(button('month')).toBeVisible();
  return { application: application!, tile, saved };
}

test('a range is asked for with its days, the filter and what to expand; events come before occurrences', async () => {
  const asked: Row[] = [];
  const { application } = await started({
    pluginApp: {
      customEventFilterQueryParams: (_, parameters) => {
        parameters.mine = 1;
      },
      customExpandParams: (_, parameters) => asked.push(parameters),
    },
  });
  const callback = vi.fn();
  await application.getEvents({ start: momentOf('2024-02-25')!, end: momentOf('2024-04-07')!, timezone: 'local', callback });
  const range = { calendarStart: '2024-02-25', calendarEnd: '2024-04-07', mine: 1 };
  // Only the last two calls count, because the calendar may already have asked for its own month
  // while starting. The hook `mine` adds must be in both requests.
  expect(asked.slice(-2)).toEqual([
    { ...range, expand: 'event' },
    { ...range, expand: 'event_occurrence' },
  ]);
  expect(callback.mock.calls[0]![0].map(({ title }: Row) => title)).toEqual(['Fire drill', 'Room checks', 'Team meeting']);
});

test('selected days become an event; a refusal keeps what was typed, and the save adds its entry without a request', async () => {
  const { application, tile, saved } = await started();
  await expect.element(button(/Fire drill/)).toBeVisible();
  // Set after an entry is visible, so the first load is over and the 0 expected at the end speaks
  // for the save alone.
  const fetches = vi.spyOn(application.config.collection!, 'fetch');
  await userEvent.dragAndDrop(dayCell(dayOfMonth(3)), dayCell(dayOfMonth(4)));
  expect(tile.route).toBe('events/create');
  await field('Event Description').fill('Bring gloves');
  await button('Confirm').click();
  await expect.element(field(/^Name/)).toHaveAttribute('aria-invalid', 'true');
  await field(/^Name/).fill('Clean-up');
  // Fails one call only; the next press of "Confirm" runs the real `saveEvent`. As the failure is
  // thrown before `afterEventSave`, `saved` ends with one row and not two.
  vi.spyOn(application, 'saveEvent').mockRejectedValueOnce(new Refused(500, { message: 'Not now' }));
  await button('Confirm').click();
  await expect.element(page.getByText('Not now')).toBeVisible();
  await button('Confirm').click();
  await expect.element(button(/Clean-up/).first()).toBeVisible(); // Its two days may lie in two weeks.
  // The selection ends at the midnight after day 4. `timesOf` takes a second off, which gives day
  // 4 at 23:59:59, so `end_date` is the last selected day.
  const days = { start_date: dayOfMonth(3), end_date: dayOfMonth(4), is_full_day_event: 1 };
  expect(saved).toMatchObject([{ ...days, description: 'Bring gloves', diary: 7 }]);
  expect([tile.route, fetches.mock.calls.length]).toEqual(['', 0]);
});

test('an occurrence is not taken for the event of the same id, and its save shows the calendar anew', async () => {
  const { application, tile, saved } = await started();
  // Kept to compare by identity: after a save that touches occurrences the application must have
  // put another view in its place, not merely fetched again.
  const before = application.calendarView;
  await button(/Team meeting/).click();
  await expect.element(field(/^Name/)).toHaveValue('Team meeting');
  expect([tile.route, document.querySelectorAll('.calendar .open').length]).toEqual(['events/1', 1]);
  await button('Edit').click();
  await button('Confirm').click();
  // The form was confirmed without a change, so '2' (Monthly) must have come from the stored
  // pattern. The weekly default would have shown as 1.
  await expect.poll(() => saved).toMatchObject([{ is_recurring: 1, recurringType: '2' }]);
  expect(application.calendarView).not.toBe(before);
});

test('a dragged entry proposes its new day in the form, and a deleted one leaves the calendar', async () => {
  await started();
  await userEvent.dragAndDrop(button(/Fire drill/), dayCell(dayOfMonth(11)));
  // The lookahead keeps out "Start time", whose label begins with the same word.
  await expect.element(page.getByRole('combobox', { name: /^Start(?! time)/ })).toHaveValue(dayFirst(dayOfMonth(11)));
  await button('Delete').click();
  await button('Yes').click();
  // Another entry has to be there first; in a calendar that shows nothing, the absence checked
  // next would prove nothing.
  await expect.element(button(/Team meeting/)).toBeVisible();
  await expect.element(button(/Fire drill/)).not.toBeInTheDocument();
});

// Runs once for the title, which moves an entry, and once for the resizer, which stretches it.
// Dropping on the day it came from must leave the layout as it was in both cases.
test.each(['.ec-event-title', '.ec-resizer'])(
  'an entry that is taken by its %s and let go on its own day covers no other',
  async handle => {
    const { application } = await started();
    await page.viewport(1000, 1200); // A day has room for two, also in a month of six weeks.
    await expect.element(button(/Fire drill/)).toBeVisible();
    const day = dayOfMonth(11);
    const start = momentOf(`${day} 10:00`);
    // Both talks start at 10:00 on the same day, so they have to be stacked in one cell. They are
    // put straight into the widget and are not stored.
    for (const id of [50, 51]) application.calendarView!.fullCalendar('renderEvent', { id, title: `Talk ${id}`, start });
    // Measures the boxes afresh at each poll. Touching edges count as apart, since the first may
    // end exactly where the second begins.
    const areApart = () => {
      const [first, second] = [/Talk 50/, /Talk 51/].map(name => button(name).element().getBoundingClientRect());
      return first!.bottom <= second!.top;
    };
    await expect.poll(areApart).toBe(true);
    await userEvent.dragAndDrop(
      button(/Talk 50/)
        .element()
        .querySelector(handle)!,
      dayCell(day),
    );
    await expect.poll(areApart).toBe(true);
  },
);

test('a changed filter opens on its date, in the view that was chosen', async () => {
  const { application } = await started();
  await button('week').click();
  await field('Go to date').fill('15-03-2024');
  await userEvent.keyboard('{Enter}');
  // 15 March 2024 is a Friday, so a week view that contains it starts on Monday the 11th. The type
  // shows that the jump did not fall back to the month.
  await expect.poll(() => application.calendarView!.fullCalendar('getView')).toMatchObject({ type: 'week', start: momentOf('2024-03-11') });
});

test('an unknown route is dropped, a click in booking mode books, and a stopped calendar hears nothing', async () => {
  const onStartBooking = vi.fn();
  const { application, tile } = await started({ usageMode: 'event_booking', pluginApp: { onStartBooking } }, 'nowhere');
  await button(/Team meeting/).click();
  // In booking mode the click goes to the host's hook before any record is loaded or route
  // written. The `true` says that entry 1 is an occurrence.
  expect([tile.route, onStartBooking.mock.calls]).toMatchObject(['', [[{ id: 1 }, true]]]);
  tile.trigger('stop');
  // The bus is shared by the whole module, so a calendar that still listened would open a form for
  // this selection and set `curEvent`.
  calendarBus.trigger('trigger:selectNewEvent', { start: new Date(), end: new Date() });
  expect(application.curEvent).toBeUndefined();
});

test('a click on a day opens a new event on that day', async () => {
  const { application } = await started();
  await userEvent.click(dayCell(dayOfMonth(3)));
  // A single day runs from its midnight to the next one. Less one second, the end falls on the
  // same day, so both dates are equal.
  expect(coreEventOf(application.curEvent!)!.attributes).toMatchObject({ start_date: dayOfMonth(3), end_date: dayOfMonth(3) });
});

test("a ready view is shown at a route of the host's own; coming back there closes its form and refreshes it, as waking the device does", async () => {
  const customCalendarView = new Calendar({});
  // Maps a route pattern to the name of the application's method that handles it; `as const` keeps
  // that name a literal type.
  const customCalendarRouter = { ':userType/property/:id': 'showCalendar' } as const;
  const options = { customCalendarView, customCalendarRouter, initialiseCalendarView: false };
  const { application, tile } = await started(options, 'corporate/property/4');
  expect(customCalendarView.el.isConnected).toBe(true);
  await button(/Fire drill/).click();
  await expect.element(field(/^Name/)).toBeVisible();
  // From here on each return to the calendar should cost one fetch: the first for the route, the
  // second for the page becoming visible.
  const fetches = vi.spyOn(application.config.collection!, 'fetch');
  tile.trigger('route', 'corporate/property/4');
  await expect.element(field(/^Name/)).not.toBeInTheDocument();
  expect(fetches).toHaveBeenCalledOnce();
  document.dispatchEvent(new Event('visibilitychange'));
  expect(fetches).toHaveBeenCalledTimes(2);
});

test('a calendar that is fed by its host leaves the one beside it at work', async () => {
  const { application } = await started();
  const fetches = vi.spyOn(application.config.collection!, 'fetch');
  // The second calendar gets an emitter of its own and no collection. Paging the first one must
  // still lead to its own single request.
  const customCalendarView = new EventCalendar({ vent: new Emitter() });
  const options = { collection: undefined, customCalendarView, initialiseCalendarView: false };
  show(() => new DiaryHost(options));
  application.calendarView!.fullCalendar('next');
  await expect.poll(() => fetches.mock.calls.length).toBe(1);
});

test('a route to an event opens its form, also when the starting tile tells that route once more', async () => {
  // Here `navigate` does nothing, so the route stays `events/2` even when the application writes
  // another, and can be told again below.
  const tile = Object.assign(new Emitter(), { route: 'events/2', navigate() {} });
  const model = diary().model!;
  vi.spyOn(model, 'fetch').mockResolvedValue(model);
  show(() => new DiaryHost({ tile, model, fetchCalendarOnStart: true, customCalendarRouter: { 'events/:id': 'fetchEditEvent' } }));
  tile.trigger('route', tile.route);
  await expect.element(field(/^Name/)).toHaveValue('Room checks');
});

test('a crowded month shows the first entry of each day, and a link to a day that has them all', async () => {
  const { application } = await started();
  // Wait for the grid and for a first entry before clearing. An answer that arrived after
  // `removeEvents` would put stored entries among the talks and spoil the counts.
  await expect.element(page.getByRole('table').getByRole('row').nth(4)).toBeInTheDocument();
  await expect.poll(() => document.querySelector('.ec-event')).toBeTruthy();
  const calendar = application.calendarView!;
  const today = new Date();
  calendar.fullCalendar('removeEvents');
  // Spreads 120 talks over the days 10 to 19, twelve on each, hourly from 8:00 to 19:00. Id 0
  // falls on the 10th at 8:00, id 119 on the 19th at 19:00. With one shown per day, ten are
  // visible and eleven are folded on each.
  for (let id = 0; id < 120; id++) {
    const start = new Date(today.getFullYear(), today.getMonth(), 10 + (id % 10), 8 + Math.floor(id / 10));
    calendar.fullCalendar('renderEvent', { id, title: `Talk ${id}`, start });
  }
  const talks = () => page.getByText(/^Talk/).elements().length;
  await expect.poll(talks).toBe(10);
  await expect.element(page.getByRole('button', { name: '+11 more' }).first()).toHaveAccessibleDescription(/ 10 /);
  // Each link counts all that is folded on its day, also in a low window and below what lasts for days or past midnight.
  const at = (day: number, hour = 0) => new Date(today.getFullYear(), today.getMonth(), day, hour);
  calendar.fullCalendar('renderEvent', { id: 121, title: 'Open week', start: at(11, 7), end: at(18) });
  calendar.fullCalendar('renderEvent', { id: 122, title: 'Night party', start: at(18, 21), end: at(19, 2) });
  await page.viewport(1000, 600);
  const links = () => page.getByText(/more$/).elements();
  // The ten numbers stand for the days 10 to 19. The 12 belongs to the 18th, where twelve talks
  // and the night party begin and one entry stays visible. The 19th keeps 11, although the party
  // lasts until two that morning.
  await expect.poll(() => links().map(({ textContent }) => parseInt(textContent))).toEqual([11, 11, 11, 11, 11, 11, 11, 11, 12, 11]);
  await page.getByText('+11 more').first().click();
  // The first link belongs to the 10th, whose twelve talks must all be visible in the day view,
  // with no link left.
  await expect.poll(talks).toBe(12);
  expect([calendar.fullCalendar('getView')?.type, page.getByText('+11 more').elements()]).toEqual(['day', []]);
  calendar.fullCalendar('renderEvent', { id: 120, title: '', start: new Date(today.getFullYear(), today.getMonth(), 10, 20) });
  await expect.element(page.getByText('No name')).toBeVisible();
});
