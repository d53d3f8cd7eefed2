import { config } from '../config';
import { vent } from '../data';

/** Leads to the login, and from there back to the present page. */
export function goToLogin() {
  if (config.isApp) return vent.trigger('trigger:menu:gotoRoute', config.loginTile);
  const { pathname, search, hash } = location;
  location.assign(pathname === '/' ? '/login' : `/login?url=${encodeURIComponent(pathname + search)}${hash}`);
}
