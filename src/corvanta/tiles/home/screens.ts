/*
 * Opens the home view on the tile's bare address, for a person who is signed in and whose role
 * `roleOrLogout` has settled.
 */
import { isSignedIn } from '../../../lib/session';
import { screens } from '../../../lib/shell';
import { fetchStudentProperty, refreshOnReturn, roleOrLogout, shared } from '../../state';
import { CorvantaHomeTileHomeContainerView } from './home';

export default screens({
  title: 'Home',
  needs: { person: () => isSignedIn() && roleOrLogout() },
  routes: { '': () => new CorvantaHomeTileHomeContainerView({ model: shared.currentProperty }) },
  start({ tile }) {
    tile.on('trigger:home-nav', (route: string) => tile.navigate(route, { trigger: false }));
    // Registered for residents alone, since what it fetches is a student's property.
    if (shared.resident) refreshOnReturn(tile.slug, fetchStudentProperty);
  },
});
