/*
 * Lists the screens of corporate managers and of a property's staff: statistics, properties,
 * reports, settings and teams. Many have an address of their own; the rest are a tab or a row
 * within one, opened through the helpers shared with other journeys. `pane` builds a whole row of
 * the table, while `row` builds only its opening step.
 */
import type { Page } from '@playwright/test';
import { openRow, openTab } from '../../house';
import { pressing, type Screen } from '../screen';

/**
 * Shared by the branding row and the `pane` rows. Branding takes no step, so it has to be what the
 * page shows at first.
 */
const settings = '/property-settings/pelbrook-staff/property/1';

/**
 * The name is both the title of the test and the tab to press. The awaited text must come from the
 * pane and not from its tab: "StarRez" alone would already be found on the tab, whereas "StarRez
 * Sync:" is not part of that name.
 */
const pane = (name: string, shows: string): Screen => ({ name, as: 'staff', portal: settings, open: page => openTab(page, name), shows });
/**
 * Returns a function, so the row is looked for only once the journey has opened the page. The text
 * picks the row, as "Harbour" does among the portfolios.
 */
const row = (text: string) => (page: Page) => openRow(page, text);

export default [
  { name: 'event statistics', as: 'corporate', portal: '/corporate', shows: 'Assigned Events' },
  { name: 'resident statistics', as: 'corporate', portal: '/corporate/dashboard/residents', onPhone: true, shows: 'Resident Counts' },
  { name: 'properties', as: 'corporate', portal: '/corporate/property', shows: 'Priya Nair' },
  { name: 'a property', as: 'corporate', portal: '/corporate/property/edit/1', shows: 'Plot new sub-region' },
  { name: 'a portfolio', as: 'corporate', portal: '/corporate/portfolio', open: row('Harbour'), shows: 'General Manager' },
  { name: 'reports', as: 'corporate', portal: '/corporate/property', open: page => openTab(page, 'Reports'), shows: 'Export CSV' },
  { name: 'a new member of staff', as: 'corporate', portal: '/corporate/admin', open: pressing('Add'), shows: 'Re-invite' },
  { name: 'logs', as: 'corporate', portal: '/corporate/log', shows: 'Notifications' },
  { name: 'admin users', as: 'corporate', portal: '/admin-users/users', shows: 'Ruth Anders' },
  { name: 'property lists', as: 'corporate', portal: '/property-lists/corporate/property/1', open: row('Ferngate'), shows: 'UPDATE' },
  { name: 'universities', as: 'staff', portal: '/universities/pelbrook-staff/portfolio/1', open: row('Ferngate'), shows: 'Contact Name' },
  { name: 'property manager', as: 'staff', portal: '/property-manager', shows: 'Property Manager Dashboard' },
  { name: 'branding', as: 'staff', portal: settings, shows: 'Sky blue' },
  { name: 'links', as: 'staff', portal: '/property-panes/property-settings-panes/links', shows: 'House rules' },
  pane('StarRez', 'StarRez Sync:'),
  pane('Notification Configuration', 'Late Notice Message'),
  pane('Alert Configuration', 'Resident is Late'),
  pane('Higher Logic', 'Community site'),
  pane('Cyclical Welfare', 'SMS Notification'),
  { name: 'team', as: 'staff', portal: '/team/pelbrook-staff/property/1', open: row('Night supervisor'), shows: 'Confirm Password' },
] satisfies Screen[];
