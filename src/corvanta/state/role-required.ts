import { Aborted } from '../../lib/data';
import { failureText, showMessage } from '../../lib/views';
import { allPromise, askAgain, cleanLogout } from './ready';
import { NoRole } from './roles';

const whatNext = 'Have you just registered? Then please ask the team at your property to connect your account to your room.';

/** `allPromise` for the screens on which people land: who has no role here is told so and signed out. */
export const roleOrLogout = () => unlessWithoutRole(allPromise());

/** Asks for everything again. Somebody may have lost their role since, and would go on showing the card of a resident. */
export const refreshSharedState = () => unlessWithoutRole(askAgain());

/** Any other failure leaves them signed in, or welfare checks would stop reaching them. */
async function unlessWithoutRole(detection: Promise<unknown>) {
  try {
    await detection;
  } catch (problem) {
    if (!(problem instanceof NoRole)) throw problem;
    await cleanLogout();
    showMessage('alert', `${failureText(problem)} ${whatNext}`, 0);
    throw new Aborted(); // Whoever waited would go on in the name of nobody.
  }
}
