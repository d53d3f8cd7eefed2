import { failureText, showMessage } from '../../lib/views';
import { allPromise, cleanLogout } from './ready';
import { NoRole } from './roles';

const whatNext = 'Have you just registered? Then please ask the team at your property to connect your account to your room.';

/**
 * `allPromise` for the screens on which people land: who has no role here is told so and signed out.
 * Any other failure leaves them signed in, or welfare checks would stop reaching them.
 */
export async function roleOrLogout() {
  try {
    await allPromise();
  } catch (problem) {
    if (!(problem instanceof NoRole)) throw problem;
    await cleanLogout();
    showMessage('alert', `${failureText(problem)} ${whatNext}`, 0);
  }
}
