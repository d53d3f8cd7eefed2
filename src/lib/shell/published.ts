// What hosting pages and the operator's other features call on `VESKA`, beside what stands in start.ts.
import { config, type Config } from '../config';
import { getLogger } from '../log';
import * as views from '../views';
import { lightbox } from '../views/feedback/slides';
import * as Helper from './helper';
import { addressHistory } from './history';
import './published-operations';
import { parseQuery } from './router';
import { splitAddress } from './routes';
import { mobileApp } from './running-app';

export { Helper };
export { appSettings as _appSettings } from '../config';
export { getSettings, setUpgrade } from '../site';
export * from '../session/published';
export const BrandNameEnum: { [Brand in Config['brandName']]: Brand } = { PELBROOK: 'PELBROOK', FENMARCH: 'FENMARCH', QUILLON: 'QUILLON' };
export const Log = { getLogger };
export const MediaQuery = { matchSmallWidth: () => matchMedia('(max-width: 48rem)').matches };
export { LightboxRegion } from '../views';
export { lightboxSlide } from '../views/feedback/slides';

declare module './start' {
  interface SetByPage {
    /** A page editor may bring its own. */
    lightbox?: typeof lightbox;
  }
}
window.VESKA.lightbox ??= lightbox;

/** What changes while the page is open, and is read afresh each time. */
const state = {
  mobileLayout: () => mobileApp?.layout,
  parameters: () => parseQuery(),
  slug: () => mobileApp && splitAddress(addressHistory.address).slug, // A page of the portal may show several tiles.
};
for (const [name, get] of Object.entries(state)) Object.defineProperty(window.VESKA, name, { get });

/** Where the client's own files lie: beside the page of the app, and at the root of the portal. Ends in "/". */
export const getAppRoot = () => (config.isApp ? new URL('.', location.href).pathname : '/');

/** A dialog with its parts by name. Its sizes may be pixels or parts of the window, and marked as important, which says nothing here. */
export function dialog({ width, height, ...options }: views.DialogOptions = {}) {
  const sizeIn = (unit: string, size?: string | number) =>
    String(size ?? '')
      .replace('!important', '')
      .trim()
      .replace('%', unit)
      .replace(/\d$/, '$&px'); // Without a unit it is pixels.
  const opened = views.dialog({ ...options, width: sizeIn('vw', width), height: sizeIn('vh', height) });
  const part = (name: string) => opened.el.querySelector<HTMLElement>(`.${name}`) ?? undefined;
  return Object.assign(opened, { elContent: part('veska-dialog-content'), elButtons: part('veska-dialog-content-buttons') });
}

/** Calls back with whether the answer was yes. */
export const confirm = (message: string, callback?: (isSure: boolean) => void, title?: string | null, warning?: boolean) =>
  views.confirm(message, { title: title ?? undefined, warning }).then(callback);

/** Calls back once the notice is closed. */
export const alert = (message: string, callback?: () => void, title?: string | null, warning?: boolean) =>
  views.alert(message, { title: title ?? undefined, warning }).then(() => callback?.());
