import { getLogger } from '../../lib/log';
import { refreshSharedState } from './role-required';
import { shared } from './shared';

const staysFresh = 60_000;

/**
 * For a screen that shows what is known at once: it asks again when somebody comes back to it.
 * At the first visit the answers have only just come, unless the person lingered elsewhere.
 */
export function refreshOnReturn(screen: string, refresh: () => Promise<unknown>) {
  const { visitedScreens, filledAt } = shared;
  const isFresh = !visitedScreens.has(screen) && Date.now() - filledAt < staysFresh;
  visitedScreens.add(screen);
  if (!isFresh) refresh().catch(askOnceOnline);
}

/** A phone keeps the app for days, in which a resident may have moved house. What is known stays on screen meanwhile. */
export function catchUp() {
  if (shared.filledAt) refreshSharedState().catch(askOnceOnline);
}

/** Nobody asked for it, and what is on screen stays usable. The app is often back in front before its network is. */
function askOnceOnline(problem: unknown) {
  getLogger('VESKA.Corvanta').debug('What is on screen could not be refreshed', problem);
  window.addEventListener('online', catchUp, { once: true });
}
