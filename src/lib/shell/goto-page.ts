import { config } from '../config';
import { vent } from '../data';
import { withSpinner } from '../views';

/** Shows the tile of that slug in the app, and on the portal the page on which it stands. "logout" logs out. */
export async function gotoPage(address: string) {
  if (config.isApp || address === 'logout') return vent.trigger('trigger:menu:gotoRoute', address);
  return (await withSpinner(import('./portal-page'))).gotoPortalPage(address);
}
