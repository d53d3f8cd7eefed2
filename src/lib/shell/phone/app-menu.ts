import homeIcon from '@tabler/icons/outline/home.svg?raw';
import supportIcon from '@tabler/icons/outline/lifebuoy.svg?raw';
import logoutIcon from '@tabler/icons/outline/logout.svg?raw';
import { html, nothing } from 'lit-html';
import { deviceStorage } from '../../../platform/storages';
import { config, defaultTile, type AppMenuItem } from '../../config';
import { vent, type Emitter } from '../../data';
import { isSignedIn } from '../../session';
import { icon, reportFailure } from '../../views';
import { features } from '../features';
import { showSupport } from '../support';
import { isAllowed, isLogout } from './destination';

export interface AppRecord {
  id: string;
  name: string;
  menu: AppMenuItem[];
  tabs: AppMenuItem[];
}

const storageKey = 'VESKA._app';

/** The app's record of itself, with its two lists. It is stored at every start; only its id is read back. */
export function getAppModel(): AppRecord {
  const app = {
    id: storedId() ?? '1.0.0',
    name: 'App',
    menu: sorted([...builtInEntries(), ...config.menu, ...features.flatMap(({ menu }) => menu ?? [])]),
    tabs: sorted(config.tabs ?? []),
  };
  deviceStorage.setItem(storageKey, JSON.stringify(app));
  return app;
}

/** Without a login only those are left that do not lead to it. */
export const usable = (items: readonly AppMenuItem[]) => (isSignedIn() ? items : items.filter(isOpen));

function isOpen({ route }: AppMenuItem) {
  const address = route === defaultTile ? defaultTile() : route;
  return typeof address !== 'string' || (isAllowed(address) && !isLogout(address));
}

/** What a tap on an entry or a tab does. */
export function choose(item: AppMenuItem) {
  if (item.route) {
    const address = typeof item.route === 'function' ? item.route(item) : item.route;
    if (address) vent.trigger('trigger:menu:gotoRoute', address);
  } else if (item.trigger) {
    (vent as Emitter).trigger(item.trigger); // The settings may name any event.
  } else {
    item.callback?.(item);
  }
}

export function pictureOf(source?: string) {
  if (!source) return nothing;
  return source.trimStart().startsWith('<') ? icon(source) : html`<img src=${source} alt="">`;
}

const builtInEntries = (): AppMenuItem[] => [
  ...(config.menuDashboard ? [{ name: 'Dashboard', route: defaultTile, icon: homeIcon, sortOrder: 0 }] : []),
  { name: 'Support', route: openSupport, icon: supportIcon, sortOrder: 98 },
  { name: 'Logout', route: 'logout', icon: logoutIcon, sortOrder: 99 },
];

const sorted = (items: readonly AppMenuItem[]) => items.toSorted((one, other) => (one.sortOrder ?? 1) - (other.sortOrder ?? 1));

function openSupport() {
  showSupport().catch(reportFailure);
  return false as const;
}

function storedId(): string | undefined {
  try {
    return JSON.parse(deviceStorage.getItem(storageKey) ?? '{}').id;
  } catch {
    return undefined; // What cannot be read is written anew.
  }
}
