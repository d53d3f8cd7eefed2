import { config } from '../lib/config';
import { isSignedIn } from '../lib/session';
import { feature } from '../lib/shell';
import { Model } from './model';
import { sections } from './navigation';
import { safeLookup } from './records/safe-lookup';
import { start } from './start';
import { allPromise, cleanLogout, shared } from './state';
import * as values from './values';

export const Corvanta = feature('Corvanta', {
  ...values,
  Model,
  allPromise,
  cleanLogout,
  safeLookup,
  sharedState: () => shared,
  config: {
    defaultTile: () => (isSignedIn() ? 'corvanta_home_tile' : 'corvanta_student_stream_tile'),
    loginTile: 'corvanta_login_tile',
    weekStart: 1,
    allowedTiles: [...config.allowedTiles, '^corvanta_login_tile', '^corvanta_student_stream_tile', '^corvanta_confirmation_tile'],
  },
  lateDefinitions: () => import('./late-definitions'),
  sections,
  administrations: {
    CheckInForm: () => import('./administrations/check-in-form'),
    Student: () => import('./administrations/student'),
    Team: () => import('./administrations/team'),
  },
  menu: [
    { name: 'Student profile', route: 'corvanta_student_profile_tile', feature: 'Corvanta', sortOrder: 1 },
    { name: 'Student settings', route: 'corvanta_student_settings_tile', feature: 'Corvanta', sortOrder: 1 },
  ],
  start,
  followPushes: async () => (await import('./pushes')).followPushes(),
});
