import { appSettings, config, settings, type AppSettings, type SiteSettings } from './config';
import { send, vent, within } from './data';
import { getLogger } from './log';

declare module './data/bus' {
  interface BusEvents {
    /** The site's settings have arrived. */
    'trigger:site:settings': [];
  }
}

let asked: Promise<SiteSettings> | undefined;

/** Asks the site for its settings. */
export function getSettings() {
  const asking = (asked = loadSettings());
  asking.catch(problem => {
    getLogger('VESKA').warn('The settings of the site did not arrive', problem);
    if (asked === asking) asked = undefined;
  });
  return asking;
}

/** For a tile's `needs`: the settings that were asked for last. */
export const siteSettings = () => soon(asked ?? getSettings());

/** For what follows the settings of this moment: the page may have been open since yesterday. */
export const presentSettings = () => soon(getSettings());

/** Waits for the settings, but not for long. Nobody told every server where to have them, and people sign in without. */
function soon(asking: Promise<SiteSettings>) {
  return within(
    2000,
    asking.catch(() => settings),
  );
}

async function loadSettings() {
  const path = '/custom/core/core/settings';
  const answer = await send<{ settings?: SiteSettings; app?: AppSettings }>('GET', path, undefined, { suppressSpinner: true });
  Object.assign(appSettings, answer.app);
  Object.assign(settings, answer.settings);
  vent.trigger('trigger:site:settings');
  return settings;
}

/** The server has said that this app is too old for it. The person is told once on each device. */
export function setUpgrade() {
  if (!config.isApp) return;
  document.body.classList.add('veska-upgrade-required');
  vent.trigger('trigger:request:upgrade');
}
