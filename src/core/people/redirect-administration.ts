import type { AdminExtension } from '../../lib/admin';
import { listOf, type RecordOf } from '../../lib/data';
import { reportFailure } from '../../lib/views';

type Redirect = RecordOf<'Core.Redirect'>;

/** A redirect applies where a login tile lists it, so a new one joins all that there are. */
export default {
  afterSave: (redirect, kind) => void placeInLogins(redirect, kind === 'create').catch(reportFailure),
} satisfies AdminExtension<Redirect>;

/** The first that fits counts, and one for everybody fits always: those come last, also when a redirect was for everybody until now. */
async function placeInLogins(redirect: Redirect, isNew: boolean) {
  const tiles = await listOf('Core.LoginTile').fetch({ expand: ['redirects'] });
  for (const tile of tiles) {
    const rows = tile.related('redirects')?.models ?? [];
    const inOrder = [...rows, ...(isNew ? [redirect] : [])].toSorted((a, b) => isForAll(a) - isForAll(b));
    if (inOrder.some((row, place) => row !== rows[place])) await tile.update({ _redirects: inOrder });
  }
}

const isForAll = (redirect: Redirect) => Number(!redirect.get('group'));
