import type { AdminExtension } from '../../lib/admin';
import { listOf, type RecordOf } from '../../lib/data';
import { reportFailure } from '../../lib/views';

type Redirect = RecordOf<'Core.Redirect'>;

/** A redirect applies where a login tile lists it, so a new one joins all that there are. */
export default {
  afterSave: (redirect, kind) => placeInLogins(kind === 'create' ? [redirect] : []).catch(reportFailure),
} satisfies AdminExtension<Redirect>;

async function placeInLogins(added: readonly Redirect[]) {
  for (const tile of await listOf('Core.LoginTile').fetch({ expand: ['redirects'] })) await orderRedirects(tile, added);
}

/** The first that fits counts, and one for everybody fits always: those come last, also when a redirect was for everybody until now. */
export async function orderRedirects(tile: RecordOf<'Core.LoginTile'>, added: readonly Redirect[] = []) {
  const rows = tile.related('redirects')?.models ?? [];
  const inOrder = [...rows, ...added].toSorted((a, b) => isForAll(a) - isForAll(b));
  if (inOrder.some((row, place) => row !== rows[place])) await tile.update({ _redirects: inOrder });
}

const isForAll = (redirect: Redirect) => Number(!redirect.get('group'));
