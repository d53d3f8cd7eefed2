import { respond } from '../../lib/data';
import { getLogger } from '../../lib/log';
import { isSignedIn } from '../../lib/session';
import { alert } from '../../lib/views';

/** A page of the portal may stay open for longer than its session lives. Each question waits for the last one's answer. */
export async function checkLoggedIn(interval: number) {
  try {
    if (isSignedIn() && !(await isSessionAlive())) return await alert('Your session has expired, please refresh the page');
    setTimeout(() => void checkLoggedIn(interval), interval);
  } catch {
    getLogger('VESKA.Corvanta').warn('The session check did not reach the server, and has ended');
  }
}

async function isSessionAlive() {
  const answer = await respond('GET', '/custom/corvanta/corvanta/session_check', undefined, { suppressSpinner: true });
  return (await answer.text()) === 'true';
}
