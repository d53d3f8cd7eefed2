/*
 * Lists the events of one property as its corporate manager sees them, then the public widget and
 * a resident buying tickets. The manager's rows share an address and differ in the view, tab or
 * panel they open. Buying is the exception that makes its own data, with an event published just
 * before.
 */
import { press } from '../../fixtures';
import type { Page } from '@playwright/test';
import { open, publishEvent } from '../../events';
import { pressing, type Screen } from '../screen';

/**
 * `as const` keeps 'corporate' a literal; as a plain string it would not fit `Screen` in the rows
 * that spread this.
 */
const page = { as: 'corporate', portal: '/events/corporate/property/1' } as const;

/** Last month has finished events whatever today is, and they have all five tabs. */
const panelTab = (name: string) => async (portal: Page) => {
  await press(portal, 'list');
  // The wait is set up before the press, so that a quick answer is not missed. Without it, the
  // click below could hit an event of the current month.
  await Promise.all([portal.waitForResponse(/calendarStart/), press(portal, 'Previous month')]);
  await portal.waitForLoadState('networkidle');
  await portal.locator('.ec-event').first().click();
  await portal.getByRole('tab', { name, exact: true }).click();
};

export default [
  { name: 'the month', ...page, shows: /\d:\d\d [ap]m/ },
  { name: 'the week', ...page, open: pressing('week'), shows: 'all-day' },
  { name: 'a new event', ...page, open: pressing('Add event'), shows: 'Event targets' },
  { name: 'picture and publishing', ...page, open: panelTab('Details'), shows: 'Feature Image' },
  { name: 'sharing', ...page, open: panelTab('Share'), shows: 'Where to share' },
  { name: 'the list at the door', ...page, onPhone: true, open: panelTab('Attendees'), shows: 'Ticket(s) Purchased' },
  { name: 'the report', ...page, open: panelTab('Report'), shows: 'Residents going' },
  { name: 'the library', ...page, open: portal => portal.getByRole('tab', { name: 'Library' }).click(), shows: 'Rooftop film night' },
  { name: 'the widget', as: null, portal: '/whats-on', shows: 'FREE' },
  {
    name: 'buying tickets',
    as: 'resident',
    app: 'corvanta_student_stream_tile',
    // The app is already open when the event is published, so it is reloaded before the event is
    // looked up by name.
    async open(app, site) {
      const { name } = await publishEvent(site, { ticket_price: 5, max_tickets: 2 });
      await app.reload();
      await open(app, name);
      await press(app, 'Get Tickets');
      await press(app, 'Agree To Waiver');
    },
    shows: 'Ticket Details',
  },
] satisfies Screen[];
