import { config } from '../config';
import { vent } from '../data';

/** Shows the tile of that slug in the app, the page of that slug on the portal. "logout" logs out. */
export function gotoPage(slug: string) {
  if (config.isApp || slug === 'logout') vent.trigger('trigger:menu:gotoRoute', slug);
  // With a second "/" in front, the slug would be the name of another host.
  else location.assign(`${location.origin}/${slug.replace(/^\/+/, '')}`);
}
