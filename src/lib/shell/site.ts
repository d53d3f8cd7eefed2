import { appSettings, config, settings, type AppSettings, type SiteSettings } from '../config';
import { send } from '../data';
import { getLogger } from '../log';
import { showMessage } from '../views';

let asked: Promise<SiteSettings> | undefined;

/** Asks the site for its settings: at the start, and again after each login. */
export function getSettings() {
  const asking = asked = loadSettings();
  asking.catch(problem => {
    getLogger('VESKA').warn('The settings of the site did not arrive', problem);
    if (asked === asking) asked = undefined;
  });
  return asking;
}

/** For a tile's `needs`: the settings, once they have arrived. */
export const siteSettings = () => asked ?? getSettings();

async function loadSettings() {
  const answer = await send<{ settings?: SiteSettings; app?: AppSettings }>('GET', '/custom/core/core/settings');
  Object.assign(appSettings, answer.app);
  return Object.assign(settings, answer.settings);
}

/** The server has said that this app is too old for it. The person is told once on each device. */
export function setUpgrade() {
  if (!config.isApp) return;
  document.body.classList.add('veska-upgrade-required');
  if (localStorage.getItem('upgrade_notified')) return;
  localStorage.setItem('upgrade_notified', '1');
  showMessage('alert', 'Please upgrade your app as soon as possible!', 0);
}

/** Where the app's own files lie; ends in "/". */
export const getAppRoot = () => new URL('.', location.href).pathname;
