import { config, configure, settings, type Config } from '../config';
import { listOf, vent } from '../data';
import { getLogger, startLogging } from '../log';
import { logoutUser, session, setupUser } from '../session';
import { followEntries, keepPressesTogether, showMessage, showRequests, unwrapped, type MessageType, type Wrapped } from '../views';
import { runTilesWith } from '../views/content';
import { toggleAccordion } from './accordion';
import { destroyContentArea, renderContentArea, startTileApp, stopTileApp, tileApplications } from './content-area';
import { features, register, type Feature } from './features';
import { gotoPage } from './goto-page';
import { addressHistory } from './history';
import { hideMissingPictures } from './missing-pictures';
import { isOnline } from './online';
import { restoreValidPlugins, validPlugins } from './plugins';
import { navigate } from './router';
import { getSettings } from '../site';
import type { TileOptions } from './tile-application';
import { setTitle } from './title';
import { renewTranslatedTexts } from './translated-texts';
import { catchUncaughtErrors } from './uncaught-errors';

/** What pages, the page editor and the native shell speak to; each feature stands on it under its name. Code here imports instead. */
export const VESKA = {
  config,
  settings,
  vent,
  tileApplications,
  renderContentArea,
  destroyContentArea,
  startTileApp,
  stopTileApp,
  gotoPage,
  navigate,
  setTitle,
  showMessage: (type: MessageType, message: string, delay?: number | null) => showMessage(type, message, delay ?? undefined),
  logoutUser,
  get user() {
    return session.user;
  },
  get member() {
    return session.member;
  },
  get domain() {
    return session.domain;
  },
  get site() {
    return session.site;
  },
  get demo() {
    return session.demo;
  },
  get validPlugins() {
    return validPlugins ?? listOf('Core.Plugin'); // Code outside searches it at once.
  },
  get isOnline() {
    return isOnline();
  },
  get availableFeatures() {
    return features.map(({ name }) => name);
  },
};

/** What a hosting page puts on it for the code here to read; whoever reads something declares it. */
export interface SetByPage {}

declare global {
  interface Window {
    /** What the second script brings may not be there yet. */
    VESKA: typeof VESKA & Partial<typeof import('./published')> & SetByPage;
    /** What the settings file of a packed app says. */
    veskaSettings?: Partial<Config>;
  }
}

/** The steps with which both the app and the portal begin. */
export function prepare(installed: readonly Feature[], own: Partial<Config>) {
  catchUncaughtErrors();
  const given = { ...hostedSettings(), ...own };
  for (const feature of installed) if (!feature.isOptional || given.optionalFeatures?.includes(feature.name)) register(feature);
  configure(given);
  window.VESKA = Object.assign(
    VESKA as Window['VESKA'],
    Object.fromEntries(features.map(feature => [feature.name, withTileCalls(feature)])),
  );
  publishSettings();
  runTilesWith({ renderContentArea, destroyContentArea });
  showRequests();
  followEntries();
  keepPressesTogether();
  hideMissingPictures();
  renewTranslatedTexts();
  startLogging();
  getLogger('VESKA').trace('Started...');
  document.body.addEventListener('click', toggleAccordion);
  addressHistory.start();
  setupUser();
  restoreValidPlugins();
  void getSettings();
}

/** Each setting stands on `VESKA` too: hosting pages know `VESKA.isApp`. */
function publishSettings() {
  for (const key of Object.keys(config) as (keyof Config)[]) {
    const set = (value: unknown) => configure({ [key]: value });
    if (!(key in VESKA)) Object.defineProperty(VESKA, key, { get: () => config[key], set });
  }
}

/** A page editor starts and stops a tile through its feature, which leaves the tiles of others alone. */
function withTileCalls(feature: Feature) {
  function ownIn(given: Wrapped) {
    const element = unwrapped(given);
    return element?.dataset.tileType?.startsWith(`${feature.name.toLowerCase()}_`) ? element : undefined;
  }
  return Object.assign(feature, {
    async startTileApp(given: Wrapped, options?: Partial<TileOptions>) {
      const element = ownIn(given);
      return element && startTileApp(element, options);
    },
    stopTileApp(given: Wrapped) {
      const element = ownIn(given);
      if (element) stopTileApp(element);
    },
  });
}

const hostedSettings = (): Partial<Config> =>
  window.veskaSettings ?? JSON.parse(document.getElementById('veskaConfig')?.textContent || '{}');
