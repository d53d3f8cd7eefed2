import { pressing, type Screen } from '../screen';

export default [
  { name: 'the portal', as: null, portal: '/login', shows: 'Forgotten Password?' },
  { name: 'the app', as: null, app: 'corvanta_login_tile', shows: 'Forgotten Password?' },
  { name: 'a forgotten password', as: null, portal: '/forgotten', shows: 'Get Starrez Pin' },
  { name: 'my account', as: 'staff', portal: '/portfolio-menu', open: pressing('Priya Nair', 'My account'), shows: 'First name' },
  { name: 'password and login', as: 'staff', portal: '/user', shows: 'Email' },
] satisfies Screen[];
