import { config } from '../../lib/config';
import { vent } from '../../lib/data';
import { getLogger } from '../../lib/log';
import { isSignedIn } from '../../lib/session';
import { device } from '../../platform/device';
import { allPromise, followPerson, refreshSharedState, shared } from '../state';
import { followKeyboard } from './keyboard';
import { checkLoggedIn } from './session-check';

const sessionCheckInterval = 60_000;

export function start() {
  followPerson();
  vent.on('trigger:logout:after', followPerson);
  if (config.isApp) startInApp();
  else startOnPortal();
}

function startInApp() {
  followKeyboard();
  detectRoleAhead();
  vent.on('trigger:login:success', detectRoleAhead);
  device.on('resume', catchUp);
  device.on('online', catchUp); // The app is often back in front before the network is.
}

function startOnPortal() {
  if (!config.isBackend) detectRoleAhead();
  void checkLoggedIn(sessionCheckInterval);
}

/** A phone keeps the app for days, in which a resident may have moved house. What is known stays on screen meanwhile, and after a failure. */
function catchUp() {
  if (shared.filledAt) refreshSharedState().catch(problem => getLogger('VESKA.Corvanta').debug('Nothing new after the pause', problem));
}

/** The answers come while the first tile's code does. A failure is shown by the tile that waits for them. */
function detectRoleAhead() {
  if (isSignedIn()) allPromise().catch(problem => getLogger('VESKA.Corvanta').debug('Role detection failed', problem));
}
