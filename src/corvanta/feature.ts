import { config } from '../lib/config';
import { isSignedIn } from '../lib/session';
import { feature } from '../lib/shell';
import { Model } from './model';
import { sections } from './navigation';
import { memberRecords } from './records';
import { start } from './start';
import { allPromise, shared } from './state';

/** `VESKA.Corvanta.Student` is the resident that the last login has named, or who was found to be signed in, and so on. */
const memberRoles = ['CorporateManager', 'PelbrookStaff', 'PropertyManager', 'Student', 'TeamMember'];
const withoutLogin = ['corvanta_login_tile', 'corvanta_student_stream_tile', 'corvanta_confirmation_tile'];

export const Corvanta = feature('Corvanta', {
  Model,
  sharedState: () => shared,
  config: {
    defaultTile: () => (isSignedIn() ? 'corvanta_home_tile' : 'corvanta_student_stream_tile'),
    loginTile: 'corvanta_login_tile',
    weekStart: 1,
    allowedTiles: [...config.allowedTiles, ...withoutLogin.map(slug => `^${slug}`)],
  },
  lateDefinitions: () => import('./late-definitions'),
  published: () => import('./published'),
  sections,
  // These stand on public pages too.
  openTiles: [...withoutLogin, 'corvanta_main_nav_tile', 'corvanta_event_widget_tile', 'corvanta_news_feed_tile'],
  administrations: () => import('./administrations'),
  menu: [
    { name: 'Student profile', route: 'corvanta_student_profile_tile', feature: 'Corvanta', sortOrder: 1 },
    { name: 'Student settings', route: 'corvanta_student_settings_tile', feature: 'Corvanta', sortOrder: 1 },
  ],
  start() {
    start();
    // Code outside reads the shared state here, and puts another property in scope. Afresh each time: it is replaced with the person.
    for (const key of Object.keys(shared) as 'currentProperty'[])
      Object.defineProperty(Corvanta, key, {
        get: () => shared[key],
        set(value) {
          shared[key] = value;
        },
      });
    Object.defineProperty(Corvanta, 'currentUserType', { get: () => shared.currentUserType });
    Object.defineProperty(Corvanta, 'allPromise', { get: allPromise });
    for (const role of memberRoles)
      Object.defineProperty(Corvanta, role, {
        get: () => memberRecords.get(role) ?? (shared.currentUserType === role ? shared.currentUser : undefined),
      });
  },
  followPushes: async () => (await import('./pushes')).followPushes(),
});
