/*
 * Declares the events screen: its needs, its routes and what answers the bus. Views get `tile` as
 * their `vent`, so what they trigger reaches the handlers registered in `start`.
 */
import { loadGrid } from '../../../lib/calendar';
import { screens, type Given } from '../../../lib/shell';
import { busy } from '../../../lib/views';
import { createPost } from '../../posts';
import { scopeRoutes } from '../../scope';
import { allPromise } from '../../state';
import { getAttendees, signInStudentToEvent } from './attendance';
import { removeAndTell } from './notices';
import { CorvantaMainEventsTileMainEventPageView } from './page';
import './main-events.css';

const pages = scopeRoutes((scope, { tile }) => new CorvantaMainEventsTileMainEventPageView({ ...scope, vent: tile }));

/**
 * The grid only begins to load here: `void` returns no promise to wait for, and `allSettled` keeps
 * a failed load from surfacing as an unhandled rejection.
 */
export default screens({
  title: 'Events',
  needs: { allPromise, grid: () => void Promise.allSettled([loadGrid()]) },
  routes: {
    ...pages,
    // The address names no event, so there is none to open.
    'event-side-panel(/:tabName)': (given: Given) => pages.corporate(given),
  },
  start({ tile }) {
    tile.on('trigger:createPost', createPost);
    tile.on('trigger:getAttendees', getAttendees);
    tile.on('trigger:signInStudentToEvent', (resident, event, pressed?: Element) =>
      busy(pressed, () => signInStudentToEvent(resident, event)),
    );
    // Code here asks first, and lets the resident know.
    tile.on('trigger:removeResidentFromEvent', (resident, event) => removeAndTell(resident, event, tile));
  },
});
