import { device } from '../../../platform/device';
import { serverAddress, vent } from '../../data';
import { getLogger } from '../../log';
import { decodePart } from '../../text';
import { holdPlace } from '../../views';
import { setOnline } from '../online';
import { syncService } from '../sync-service';

declare module '../../data/bus' {
  interface BusEvents {
    'trigger:app:online': [];
    'trigger:app:offline': [];
  }
}

/** What the phone does to the app: its back button, the network, being sent to the background. */
export function followDevice() {
  const log = getLogger('VESKA.MobileApp');
  setOnline(device.isOnline());
  device.on('back', () => vent.trigger('trigger:app:back', 'hard-back'));
  device.on('offline', () => {
    log.info('*** App went OFFLINE');
    syncService?.abort();
    setOnline(false);
    vent.trigger('trigger:app:offline');
  });
  device.on('online', () => {
    log.info('*** App went ONLINE');
    setOnline(true);
    syncService?.carryOn();
    vent.trigger('trigger:app:online');
  });
  device.on('pause', () => {
    log.info('*** App was PAUSED');
    syncService?.abort();
  });
  device.on('resume', () => {
    log.info('*** App was RESUMED');
    syncService?.carryOn();
  });
}

/** A link to a path means the site's server. A packed app has no such page, and following the link would end the app. */
export function openPathsAtServer() {
  window.addEventListener('click', click => {
    const link = (click.target as Element).closest?.<HTMLAnchorElement>('a[href^="/"]:not([href^="//"])');
    if (!link || click.defaultPrevented || !serverAddress('/').includes('//')) return;
    if (link.hash && link.pathname === location.pathname) return;
    click.preventDefault();
    void device.openWindow(serverAddress(link.getAttribute('href')!));
  });
}

/** A link to a part of what is shown leads there. Followed, it would name another screen: those stand after the "#" too. */
export function followLinksToParts() {
  window.addEventListener('click', click => {
    const link = (click.target as Element).closest?.('a[href^="#"]');
    const name = link && !click.defaultPrevented && decodePart(link.getAttribute('href')!.slice(1));
    const part = name && link.closest('main')?.querySelector<HTMLElement>(`#${CSS.escape(name)}`);
    if (!part) return;
    click.preventDefault();
    part.scrollIntoView();
    holdPlace(part);
  });
}

/** Inside the native shell a new window has nowhere to go but the in-app browser. */
export function openWindowsInApp() {
  window.open = address => {
    if (address) void device.openWindow(new URL(address, location.href).href);
    return null;
  };
}
