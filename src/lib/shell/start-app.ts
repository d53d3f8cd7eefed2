import { device, deviceReady } from '../../platform/device';
import { deviceStorage } from '../../platform/storages';
import { config } from '../config';
import { serverAddress, vent, within } from '../data';
import { getLogger } from '../log';
import { followOtherTabs, rememberLogin } from '../session';
import { dismissDialogs, isTouched, Region, reportFailure } from '../views';
import { features, prefetchTheRest, startFeatures, type Feature } from './features';
import { addressHistory } from './history';
import { followDevice, followLinksToParts, openPathsAtServer, openWindowsInApp } from './phone/life-cycle';
import { MobileApp } from './phone/mobile-app';
import { requestResync, requestSync } from './phone/sync-request';
import { loadValidPlugins, restoreValidPlugins } from './plugins';
import { mobileApp, setMobileApp } from './running-app';
import { getSettings } from '../site';
import { prepare } from './start';
import { syncService } from './sync-service';

declare module '../data/bus' {
  interface BusEvents {
    'trigger:login:success': [callback?: () => void];
  }
}

/** The phone app, from its loaded script to its first page. */
export async function startApp(installed: readonly Feature[]) {
  await deviceReady();
  prepare(installed, { isApp: true });
  if (import.meta.env.MODE === 'app') checkSettings();
  syncService?.start?.();
  followDevice();
  openPathsAtServer();
  followLinksToParts();
  if (device.isNative) openWindowsInApp();
  document.body.classList.add(device.info.platform.toLowerCase());
  const tour = showProductTour();
  await startFeatures();
  handleRequests();
  const app = setMobileApp(new MobileApp(document.getElementById('veskaMobileLayout')!));
  const firstScreen = app.getPage(addressHistory.address, { replace: true });
  void openDatabase(firstScreen).then(() => syncService?.carryOn());
  void within(500, firstScreen).then(receivePushes);
  await Promise.all([tour, firstScreen, device.hideSplashScreen?.()]);
  prefetchTheRest();
}

/** What whoever packs the app has to learn at its first start. */
function checkSettings() {
  // It would ask its own files, and blame the server for what they answer.
  if (!/^https?:\/\/\w/.test(serverAddress('/')))
    throw new Error('The file settings.js is missing, broken or names no server. Its "serverUrl" looks like "https://example.org".');
  // Without quotes 000 is 0, and somebody in danger would call that.
  if (typeof config.emergencyNumber === 'number') throw new Error('In settings.js, "emergencyNumber" needs quotes around its number.');
}

/** The device keeps a notification that has started the app until then. */
async function receivePushes() {
  try {
    const { SNS } = await import('../session/push');
    if (config.registerSns) vent.on('trigger:logout:after', SNS.unregister);
    await Promise.all(features.map(({ followPushes }) => followPushes?.()));
    if (config.registerSns && SNS.isWanted()) void SNS.register();
  } catch (problem) {
    getLogger('VESKA.MobileApp').warn('Notifications are not received in this run', problem);
  }
}

function handleRequests() {
  // Most syncs begin by themselves, and must not throw away what somebody has entered so far.
  const showPageAgain = () => isTouched(document.body) || mobileApp?.getPage(addressHistory.address, { force: true, replace: true });
  // Code outside may give null for what it leaves out.
  vent.on('trigger:app:sync', (collections, options) => void requestSync(collections, options ?? {}, showPageAgain));
  vent.on('trigger:app:resync', () => void requestResync().catch(reportFailure));
  vent.on('trigger:login:success', callback => void finishLogin(callback));
  vent.on('trigger:logout:after', finishLogout);
  followOtherTabs();
}

async function finishLogin(callback?: () => void) {
  rememberLogin();
  const opening = openDatabase(mobileApp?.finishLogin());
  loadValidPlugins({}, { suppressSpinner: config.syncInBackground }).catch(reportFailure);
  void getSettings();
  if (typeof callback === 'function') callback();
  await opening;
  if (config.isSync && config.syncAfterLogin && !config.syncDisabled) {
    getLogger('VESKA.MobileApp').info('Performing after-login sync');
    vent.trigger('trigger:app:sync', undefined, { silent: true });
  }
}

function finishLogout() {
  dismissDialogs();
  restoreValidPlugins();
  void mobileApp?.startOver(config.loginTile);
}

/** The app goes on without its copy when the database does not open. */
const openDatabase = async (firstScreen?: Promise<unknown>) => syncService?.open(firstScreen).catch(reportFailure);

const tourKey = 'VESKA.hasSeenProductTour';

export async function showProductTour() {
  const slides = config.productTourSlides;
  if (deviceStorage.getItem(tourKey)) return;
  if (!slides.length) return getLogger('VESKA.MobileApp').trace('No product tour defined, so skipping');
  const { ProductTourView } = await import('./phone/product-tour');
  const tour = new ProductTourView({ slides }).on('exit', () => deviceStorage.setItem(tourKey, 'true'));
  new Region(document.body).show(tour);
}
