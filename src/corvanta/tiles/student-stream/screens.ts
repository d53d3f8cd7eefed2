/*
 * Sets up the event tile: one Stream is made as a need and handed to the routes, which pick the
 * screen by whether somebody is signed in. Visitors who ask for posts or attendees get their board
 * instead. The start attaches the Stream's listeners and then arranges for the events to be
 * refreshed.
 */
import { config } from '../../../lib/config';
import { within } from '../../../lib/data';
import { isSignedIn } from '../../../lib/session';
import { screens, setTitle, type TileApplication } from '../../../lib/shell';
import { addClassToBody, fetchLoggedOutStudentEvents, fetchStudentEvents, refreshOnReturn, roleOrLogout, shared } from '../../state';
import { brands } from '../../values';
import { CorvantaEventAttendeesMobileView } from './attendees';
import { CorvantaStudentStreamTileStudentStreamView } from './board';
import { SingleEventView } from './single-event';
import { Stream } from './stream';
import { CorvantaStudentStreamTileLoggedOutHomeScreenView } from './visitor';
import './student-stream.css';

const board = (stream: Stream) =>
  isSignedIn()
    ? new CorvantaStudentStreamTileStudentStreamView({ stream })
    : new CorvantaStudentStreamTileLoggedOutHomeScreenView({ stream });

/** Brought when it is asked for: this is the first screen of every visitor, who has no posts. */
async function posts(start?: string) {
  setTitle('Market place');
  const { displayPostsStream } = await import('./posts');
  return displayPostsStream({ startsAtPosts: start === 'newest' });
}

/**
 * Only digits count as an id: "42" opens that event, while "abc" leads to the board without a
 * request.
 */
const showEvent = async ({ stream, eventId }: { stream: Stream; eventId: string }) =>
  /^\d+$/.test(eventId) ? new SingleEventView({ stream, model: await stream.event(eventId) }) : board(stream);

export default screens({
  title: 'Events',
  loadingShape: 'cards',
  needs: { sharedData, stream: (tile: TileApplication) => new Stream(tile) },
  routes: {
    '': ({ stream }) => board(stream),
    'posts(/:start)': ({ stream, start }) => (isSignedIn() ? posts(start) : board(stream)),
    ':eventId': showEvent,
    'event/:eventId': showEvent,
    'event/:eventId/attendees': async ({ stream, eventId }) =>
      isSignedIn() ? new CorvantaEventAttendeesMobileView({ stream, model: await stream.event(eventId) }) : board(stream),
  },
  start({ tile, stream }) {
    // This comes before the early return, so that the buttons on the cards also work for somebody
    // signed in who is not a resident. Only the refresh is left out for them.
    stream.listen();
    if (isSignedIn() && !shared.resident) return;
    refreshOnReturn(tile.slug, isSignedIn() ? fetchStudentEvents : fetchLoggedOutStudentEvents);
  },
});

async function sharedData() {
  await roleOrLogout();
  if (config.isApp || isSignedIn()) return;
  // No other page of the portal shows a visitor anything, so nothing has been fetched for them.
  addClassToBody(brands.PELBROOK.class);
  // A failed fetch does not reject here, because allSettled takes it in, and a hanging one holds
  // the visitor up for 5000 milliseconds at most.
  await within(5000, Promise.allSettled([fetchLoggedOutStudentEvents()])); // The board says what did not come.
}
