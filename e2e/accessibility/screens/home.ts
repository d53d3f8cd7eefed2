/*
 * Lists the first screens people meet, in the app and at a desk, by login: a visitor, a resident,
 * staff and a manager. An empty `app` route is the app's start, which shows something different to
 * each login. Greetings are matched by a name at the end of the text, so the words before it may
 * vary.
 */
import type { Screen } from '../screen';

export default [
  { name: "the site's first page", as: null, portal: '/', shows: 'Moving in' },
  { name: 'a visitor', as: null, app: '', shows: 'REGISTER' },
  {
    name: 'the tour',
    as: null,
    app: '',
    // The tour comes up on a start with empty local storage, so that is cleared and the app loaded
    // anew.
    open: page => page.evaluate(() => localStorage.clear()).then(() => page.reload()),
    shows: 'Welcome home',
  },
  { name: 'a resident', as: 'resident', app: '', shows: /Mia$/ },
  {
    name: 'the side menu',
    as: 'resident',
    app: '',
    // Until the home screen stands, the title bar has the menu of the site.
    open: page =>
      page
        .getByText(/Mia$/)
        .waitFor()
        .then(() => page.getByRole('button', { name: 'Menu' }).click()),
    shows: 'SOS',
  },
  { name: 'the event board', as: 'resident', app: 'corvanta_student_stream_tile', shows: 'EVENT BOARD' },
  { name: 'a resident at a desk', as: 'resident', portal: '/my-home', shows: /Mia$/ },
  { name: "the profile's form at a desk", as: 'resident', portal: '/profile#edit', shows: 'Save' },
  { name: 'staff in the app', as: 'staff', app: '', shows: /Priya$/ },
  { name: "a manager's portfolios", as: 'corporate', portal: '/portfolio-menu', shows: 'Paperbark Place' },
] satisfies Screen[];
