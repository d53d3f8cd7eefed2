import { config } from '../../lib/config';
import { vent } from '../../lib/data';
import { getLogger } from '../../lib/log';
import { isSignedIn } from '../../lib/session';
import { device } from '../../platform/device';
import { allPromise, catchUp, followPerson, shared } from '../state';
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
}

function startOnPortal() {
  if (!config.isBackend) detectRoleAhead();
  void checkLoggedIn(sessionCheckInterval);
  device.on('resume', () => shared.resident && catchUp()); // Staff's pages do so themselves, each for what it shows.
}

/** The answers come while the first tile's code does. A failure is shown by the tile that waits for them. */
function detectRoleAhead() {
  if (isSignedIn()) allPromise().catch(problem => getLogger('VESKA.Corvanta').debug('Role detection failed', problem));
}
