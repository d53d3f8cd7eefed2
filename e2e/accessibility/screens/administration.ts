/*
 * Lists the admin's screens for the accessibility journey, from the kinds of record to the page
 * editor and the outbox. The part after the # picks the search or the form; where no address leads
 * to a screen, a button is pressed first.
 */
import { pressing, type Screen } from '../screen';

export default [
  { name: 'all kinds of record', as: 'admin', portal: '/admin', shows: 'Universities' },
  { name: 'a list', as: 'admin', portal: '/admin/corvanta_event', shows: 'in all' },
  { name: 'a search', as: 'admin', portal: '/admin/corvanta_event#search', shows: 'Search Events' },
  { name: 'a form', as: 'admin', portal: '/admin/corvanta_event#create', shows: 'Save Event' },
  {
    name: 'a question',
    as: 'admin',
    portal: '/admin/corvanta_event',
    // Pressing delete only brings up the question, which is left unanswered.
    open: page => page.locator('.veska-delete-button').first().click(),
    shows: 'Are you sure',
  },
  { name: 'the page editor', as: 'admin', portal: '/admin/pages/page/1', shows: 'Moving in' },
  { name: 'the tile picker', as: 'admin', portal: '/admin/pages/page/1', open: pressing('Add tile'), shows: 'Add a tile' },
  { name: 'the outbox', as: 'admin', portal: '/outbox', shows: 'Outbox' },
] satisfies Screen[];
