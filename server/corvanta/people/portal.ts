import type { Row } from '../../database';
import type { Person } from '../../person';
import type { Server } from '../../server';
import { isEmployee } from '../person';

/** The pages whose tiles read the rest of the path: "/events/corporate/portfolio/4". */
const sections = [
  'residents',
  'posts',
  'events',
  'universities',
  'corporate',
  'property-settings',
  'property-panes',
  'team',
  'property-lists',
  'property-manager',
  'admin-users',
];

export function pageSettings(page?: Row) {
  return {
    loginTile: 'corvanta_login_tile',
    loginRedirect: '/home/redirect',
    ...(sections.includes(page?.slug) && { historyRoot: `/${page!.slug}/` }),
  };
}

/** Every login on the web ends here. */
export function serveLanding(server: Server) {
  server.app.get('/home/redirect', c => c.redirect(landingOf(server.personOf(c))));
}

function landingOf(person?: Person) {
  if (!person) return '/login';
  if (isEmployee(person)) return '/portfolio-menu';
  return person.isAdministrator ? '/admin' : '/';
}
