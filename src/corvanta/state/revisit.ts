import { getLogger } from '../../lib/log';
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
  // Nobody asked for it, and what is on screen stays usable.
  if (!isFresh) refresh().catch(problem => getLogger('VESKA.Corvanta').debug(`${screen} could not be refreshed`, problem));
}
