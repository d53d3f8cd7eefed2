import { config } from '../../../lib/config';
import { isSignedIn } from '../../../lib/session';
import { screens, type TileApplication } from '../../../lib/shell';
import { reportFailure } from '../../../lib/views';
import { addClassToBody, allPromise, cleanLogout, fetchLoggedOutStudentEvents, fetchStudentEvents, NoRole, refreshOnReturn, shared } from '../../state';
import { brands } from '../../values';
import { CorvantaEventAttendeesMobileView } from './attendees';
import { CorvantaStudentStreamTileStudentStreamView } from './board';
import { SingleEventView } from './single-event';
import { Stream } from './stream';
import { CorvantaStudentStreamTileLoggedOutHomeScreenView } from './visitor';
import './student-stream.css';

const board = (stream: Stream) =>
  isSignedIn() ? new CorvantaStudentStreamTileStudentStreamView({ stream }) : new CorvantaStudentStreamTileLoggedOutHomeScreenView({ stream });

const showEvent = async ({ stream, eventId }: { stream: Stream; eventId: string }) =>
  /^\d+$/.test(eventId) ? new SingleEventView({ stream, model: await stream.event(eventId) }) : board(stream);

export default screens({
  needs: { sharedData, stream: (tile: TileApplication) => new Stream(tile) },
  routes: {
    '': ({ stream }) => board(stream),
    ':eventId': showEvent,
    'event/:eventId': showEvent,
    'event/:eventId/attendees': async ({ stream, eventId }) =>
      isSignedIn() ? new CorvantaEventAttendeesMobileView({ stream, model: await stream.event(eventId) }) : board(stream),
  },
  start({ tile, stream }) {
    stream.listen();
    if (shared.resident) refreshOnReturn(tile.slug, fetchStudentEvents);
    else if (!isSignedIn()) refreshOnReturn(tile.slug, fetchLoggedOutStudentEvents);
  },
});

/** A failed request leaves the person signed in: signing out would also stop the welfare checks from reaching them. */
async function sharedData() {
  try {
    await allPromise();
    if (!config.isApp && !isSignedIn()) await welcomeOnPortal();
  } catch (problem) {
    if (!(problem instanceof NoRole)) throw problem;
    await cleanLogout();
    reportFailure(problem);
  }
}

/** No other page of the portal shows a visitor anything, so nothing has been fetched for them. */
function welcomeOnPortal() {
  addClassToBody(brands.PELBROOK.class);
  return fetchLoggedOutStudentEvents();
}
