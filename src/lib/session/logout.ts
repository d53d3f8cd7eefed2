import { config } from '../config';
import { patient, Refused, respond, vent } from '../data';
import { compareIds } from '../entity';
import { getLogger } from '../log';
import { alert, confirm, failureText, mayLeavePage, showMessage } from '../views';
import { mayLeaveOtherTabs } from './other-tabs';
import { isSignedIn, resetDomain, session, setUser, storedUser } from './session';
import { forget, stored } from './storage';

declare module '../data/bus' {
  interface BusEvents {
    'trigger:logout:before': [];
    /** The person is forgotten. Whoever holds anything of theirs lets go of it, and the shell shows the login. */
    'trigger:logout:after': [];
  }
}

export async function logoutUser({ evenWhileSyncing = false } = {}) {
  if (!evenWhileSyncing && !(await mayLeavePage())) return;
  if (!evenWhileSyncing && !config.isApp && !(await mayLeaveOtherTabs())) return;
  const log = getLogger('VESKA.Session');
  const sync = config.isSync && !evenWhileSyncing ? session.sync : undefined;
  if (sync?.isRunning && !sync.mayBeCutOff) return alert('Please wait for syncing to finish before you log out.');
  if (hasUnsentMessages() && !(await confirm(loss, { title: 'Unsent Changes', warning: true }))) return;
  // Asked last: a "Yes" lets go of what has not been sent.
  if (sync?.mayLogOut && !(await sync.mayLogOut())) return;
  vent.trigger('trigger:logout:before');
  log.info('... User logged out, clearing history stack');
  const ended = endSessionAtServer().catch(problem => {
    log.warn('The logout did not end the session at the server');
    return problem;
  });
  // Only the server can take the portal's cookie away, so its page waits until that is done. The app forgets its tokens.
  if (!config.isApp) {
    const problem = await ended;
    // At a shared desk whoever comes next would find this person still signed in. A 401 says that nobody is.
    if (problem instanceof Refused && problem.status !== 401)
      return showMessage('alert', `You have not been logged out. ${failureText(problem)}`, 0);
  }
  removeTokens();
}

/** Messages of the chat wait on the device, and go with the session. */
const hasUnsentMessages = () => (stored('unsent') ?? '[]') !== '[]';
const loss = 'Your last chat messages have not been sent yet, and will be lost.\n\nLog out anyway?';

/** Ends the session on this device. */
export function removeTokens() {
  forget();
  forgetPerson();
}

/** In a browser the tabs of the app share one login. None goes on showing a person whose login has ended in another. */
export function followOtherTabs() {
  window.addEventListener('storage', ({ key }) => {
    if (key !== 'VESKA.user' || !isSignedIn()) return;
    const present = storedUser();
    if (compareIds(present?.id, session.user.id)) return;
    forgetPerson();
    // Somebody else has signed in there, and is signed in here too. The address is that of the login by now.
    if (present) location.replace(location.pathname + location.search);
  });
}

function forgetPerson() {
  setUser();
  Object.assign(session, { demo: false, site: config.site });
  resetDomain();
  getLogger('VESKA.Session').info('Redirecting to login tile');
  vent.trigger('trigger:logout:after');
}

/** Nothing in the answer counts, so it may be empty, or the login's page. */
export function endSessionAtServer(refreshToken = stored('refreshToken')) {
  const headers = { ...config.xhrHeaders, ...(refreshToken ? { Authorization: `Bearer ${refreshToken}` } : {}) };
  const options = { anonymous: true, headers, suppressSpinner: config.isApp, ...patient() };
  return respond('GET', '/feature/core/core/logout', undefined, options);
}
