import { vent } from '../data';
import { logoutUser } from '../session';
import { focusHeading, isFocusLost } from '../views';
import { renderContentArea, routePlacedTiles, tileApplications, tilesReplacedBy } from './content-area';
import { prefetchLateDefinitions, startFeatures, type Feature } from './features';
import { addressHistory } from './history';
import { navigate } from './router';
import { prepare } from './start';

/** A page of the web portal comes to life: each tile element in it becomes a running tile. */
export async function startPortal(features: readonly Feature[]) {
  prepare(features, { isApp: false });
  followAddresses();
  vent.on('trigger:logout:after', () => location.assign('/login'));
  await startFeatures();
  await renderContentArea(document);
  const page = document.querySelector('main');
  if (page && isFocusLost()) focusHeading(page);
  prefetchLateDefinitions();
}

function followAddresses() {
  addressHistory.visit(addressHistory.address, { replace: true });
  addressHistory.replacedBy = address => tilesReplacedBy(address);
  addressHistory.on('arrive', (address: string) => {
    // A tile whose code is on its way cannot say yet which routes are its own. It starts at the newest address.
    for (const tile of Object.values(tileApplications)) if (!tile.knowsRoutes) tile.route = address;
    routePlacedTiles(address);
  });
  addressHistory.on('pass', (address: string) => {
    for (const tile of Object.values(tileApplications)) if (tile.hasRoute(address)) tile.route = address;
  });
  vent.on('trigger:menu:gotoRoute', address => (address === 'logout' ? void logoutUser() : navigate(address, { trigger: true })));
  vent.on('trigger:app:back', () => addressHistory.goBack());
}
