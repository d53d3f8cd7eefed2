import type { AdminExtension } from '../../lib/admin';
import { listOf, type RecordOf } from '../../lib/data';
import { reportFailure } from '../../lib/views';

type Redirect = RecordOf<'Core.Redirect'>;

/** A redirect applies where a login tile lists it, so a new one joins all that there are. */
export default {
  afterSave: (redirect, kind) => kind === 'create' && void joinLogins(redirect).catch(reportFailure),
} satisfies AdminExtension<Redirect>;

async function joinLogins(redirect: Redirect) {
  const tiles = await listOf('Core.LoginTile').fetch({ expand: ['redirects'] });
  for (const tile of tiles) {
    const rows = tile.related('redirects')?.models ?? [];
    // The first that fits counts, and one for everybody fits always.
    const before = redirect.get('group') ? rows.findIndex(row => !row.get('group')) : -1;
    await tile.update({ _redirects: rows.toSpliced(before < 0 ? rows.length : before, 0, redirect) });
  }
}
