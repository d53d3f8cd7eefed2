/*
 * Names the screens around signing in and the own account, the first three with nobody signed in.
 */
import { pressing, type Screen } from '../screen';

export default [
  { name: 'the portal', as: null, portal: '/login', shows: 'Forgotten Password?' },
  { name: 'the app', as: null, app: 'corvanta_login_tile', shows: 'Forgotten Password?' },
  { name: 'a forgotten password', as: null, portal: '/forgotten', shows: 'Get Starrez Pin' },
  {
    name: 'my account',
    as: 'staff',
    portal: '/portfolio-menu',
    async open(page) {
      await page.locator('.veska-corvanta-main-account-nav').click(); // The bar that stands there before it has the same button.
      // pressing gives back a function that still needs the page, hence the second pair of
      // brackets.
      await pressing('My account')(page);
    },
    shows: 'First name',
  },
  { name: 'password and login', as: 'staff', portal: '/user', shows: 'Email' },
] satisfies Screen[];
