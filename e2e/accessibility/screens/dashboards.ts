/*
 * Covers a dashboard and, on the phone, the entries that open from one of its charts.
 */
import type { Screen } from '../screen';

export default [
  { name: 'the dashboard', as: 'admin', portal: '/examples/dashboard', shows: 'Lift serviced' },
  {
    name: 'the entries behind a chart',
    as: 'admin',
    portal: '/examples/dashboard',
    onPhone: true,
    // Enter opens the entries by keyboard, without a pointer.
    open: page => page.locator('[data-tile-type=core_document_entity_tile] .chart-figures button').first().press('Enter'),
    shows: /Repair request from/,
  },
] satisfies Screen[];
