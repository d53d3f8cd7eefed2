import { config } from '../../lib/config';
import { Aborted, vent } from '../../lib/data';
import { isSignedIn, logoutUser, session } from '../../lib/session';
import { addClassToBody, lastColourClass } from './colour';
import { enoughOf, fetchLoggedOutStudentEvents, fetchMemberPicture, globalFetch } from './roles';
import { initialiseGlobals, shared, type SharedState } from './shared';

declare module '../../lib/data/bus' {
  interface BusEvents {
    /** Once for each person, when their role and all that hangs on it are known. */
    'trigger:corvanta:ready': [state: SharedState];
    /** Whenever it is known who somebody is here, before all that hangs on it. */
    'trigger:corvanta:person': [state: SharedState];
  }
}

interface Owner {
  person: string;
  filled?: Promise<SharedState>;
  isAnnounced?: boolean;
  /** The requests that are on their way, of the first filling or of a refresh. */
  running?: Promise<SharedState>;
}

let owner: Owner | undefined;

/**
 * The one way to wait for the shared state: `needs: { allPromise }`. It is filled once for each person.
 * One list that fails or hangs keeps neither a known resident nor a visitor from the rest: the screen that shows it says so.
 * After any other failure the next call tries again.
 */
export function allPromise(): Promise<SharedState> {
  const own = followPerson();
  const state = shared;
  return (own.filled ??= ask(own)
    .catch(problem => {
      if (state === shared && (state.resident || !isSignedIn())) return;
      own.filled = undefined;
      throw problem;
    })
    .then(() => announce(own, state)));
}

/** Calls the listener once for each person: now for one who is known already. */
export function followReady(listener: (state: SharedState) => void) {
  vent.on('trigger:corvanta:ready', listener);
  if (owner?.isAnnounced) listener(shared);
}

/** For the few screens that are about the person's own picture: all others do not wait for it. */
export const memberPicture = async () => (await allPromise()).memberPicture;

/** The member behind whoever is signed in, also where they have no role. */
export const ownMember = () => shared.member ?? session.member;

/** For the screen on which people edit their own details: they may have changed them on another one since. */
export const ownDetails = async () => fetchMemberPicture((await allPromise()).member);

/** Fills the state anew, unless that is under way. What is known stays on screen meanwhile, and records keep their identity. */
export function askAgain(): Promise<SharedState> {
  const own = followPerson();
  return own.filled ? ask(own) : allPromise();
}

/** Makes the state anew, empty, when somebody else is signed in than the one it was made for. */
export function followPerson() {
  const person = isSignedIn() ? `${session.domain} ${session.user.id}` : '';
  if (owner?.person === person) return owner;
  const { currentColourClass } = initialiseGlobals();
  addClassToBody(lastColourClass() ?? currentColourClass);
  owner = { person };
  return owner;
}

/** Signing out drops the state by itself. */
export const cleanLogout = () => logoutUser({ evenWhileSyncing: true });

const ask = (own: Owner) =>
  (own.running ??= fill(shared).finally(() => {
    own.running = undefined;
  }));

async function fill(state: SharedState) {
  if (isSignedIn()) await globalFetch(state);
  else if (config.isApp) await enoughOf(fetchLoggedOutStudentEvents(state), state);
  if (state !== shared) throw new Aborted();
  state.filledAt = Date.now();
  if (!state.resident) addClassToBody(state.currentColourClass); // A resident's comes with their house, which may still be on its way.
  return state;
}

function announce(own: Owner, state: SharedState) {
  own.isAnnounced = true;
  vent.trigger('trigger:corvanta:ready', state);
  return state;
}
