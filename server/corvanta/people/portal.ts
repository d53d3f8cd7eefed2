/*
 * Redirects a request for /home/redirect to the start page that fits the person. The first match
 * wins, so an employee who is also a resident lands on /portfolio-menu.
 */
import type { Person } from '../../person';
import type { Server } from '../../server';
import { isEmployee } from '../person';

export const pageSettings = { loginTile: 'corvanta_login_tile', loginRedirect: '/home/redirect' };

/** Every login on the web ends here. */
export function serveLanding(server: Server) {
  server.app.get('/home/redirect', c => c.redirect(landingOf(server.personOf(c))));
}

function landingOf(person?: Person) {
  if (!person) return '/login';
  if (isEmployee(person)) return '/portfolio-menu';
  if (person.resident) return '/my-home';
  return person.isAdministrator ? '/admin' : '/';
}
