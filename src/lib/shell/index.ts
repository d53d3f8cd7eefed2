export { destroyContentArea, renderContentArea, startTileApp, stopTileApp, tileApplications } from './content-area';
export {
  administerTilesWith,
  feature,
  features,
  loadLateDefinitions,
  preloadTile,
  tileTypeOf,
  type Feature,
  type UpgradeStep,
} from './features';
export { gotoPage } from './goto-page';
export { addressHistory } from './history';
export { isOnline, setOnline } from './online';
export { showSupport } from './support';
export { MobileAppLayoutFull } from './phone/full-layout';
export { loadValidPlugins, validPlugins } from './plugins';
export { navigate, parseQuery, updateQuery } from './router';
export { matchRoute } from './routes';
export { mobileApp, showBars } from './running-app';
export { screens, type Given, type Screens } from './screens';
export { getSettings, setUpgrade, siteSettings } from '../site';
export { syncWith, type SyncService } from './sync-service';
export { leavePage, signedIn, TileApplication } from './tile-application';
export { setTitle } from './title';
