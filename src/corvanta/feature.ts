import { config } from '../lib/config';
import { vent } from '../lib/data';
import { getLogger } from '../lib/log';
import { isSignedIn } from '../lib/session';
import { feature } from '../lib/shell';
import { followKeyboard } from './keyboard';
import { Model } from './model';
import { followPushes } from './pushes';
import { safeLookup } from './safe-lookup';
import { checkLoggedIn } from './session-check';
import { allPromise, cleanLogout, followPerson, shared } from './state';
import * as values from './values';

const sessionCheckInterval = 60_000;

export const Corvanta = feature('Corvanta', {
  ...values,
  Model,
  allPromise,
  cleanLogout,
  safeLookup,
  sharedState: () => shared,
  config: {
    defaultTile: () => isSignedIn() ? 'corvanta_home_tile' : 'corvanta_student_stream_tile',
    loginTile: 'corvanta_login_tile',
    allowedTiles: [...config.allowedTiles, '^corvanta_login_tile', '^corvanta_student_stream_tile', '^corvanta_confirmation_tile'],
  },
  administrations: {
    CheckInForm: () => import('./administrations/check-in-form'),
    Student: () => import('./administrations/student'),
    Team: () => import('./administrations/team'),
  },
  menu: [
    { name: 'Student profile', route: 'corvanta_student_profile_tile', feature: 'Corvanta', sortOrder: 1 },
    { name: 'Student settings', route: 'corvanta_student_settings_tile', feature: 'Corvanta', sortOrder: 1 },
  ],
  start() {
    followPerson();
    vent.on('trigger:logout:after', followPerson);
    if (config.isApp) startInApp();
    else startOnPortal();
  },
});

function startInApp() {
  followKeyboard();
  followPushes();
  detectRoleAhead();
  vent.on('trigger:login:success', detectRoleAhead);
}

function startOnPortal() {
  if (!config.isBackend) detectRoleAhead();
  void checkLoggedIn(sessionCheckInterval);
}

/** The answers come while the first tile's code does. A failure is shown by the tile that waits for them. */
function detectRoleAhead() {
  if (isSignedIn()) allPromise().catch(problem => getLogger('VESKA.Corvanta').debug('Role detection failed', problem));
}
