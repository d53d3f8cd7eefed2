/*
 * Starts the login on its tile, after working out where each group of users goes next. The
 * redirect rows are a need of the screen, so they are there before startLogin runs.
 */
import { config } from '../../../lib/config';
import type { Redirect } from '../../../lib/session/login';
import { screens, type TileApplication } from '../../../lib/shell';
import { loginNeeds, startLogin } from '../../login';

export default screens({
  needs: { ...loginNeeds, rows: redirectRows },
  routes: { '': ({ tile, rows }) => void startLogin(tile, { redirect: rows }) },
});

/** In the app a login leads to the default tile, whatever the rows say. */
async function redirectRows(tile: TileApplication): Promise<Redirect> {
  // Returning here also spares the request for the tile's record.
  if (config.isApp) return '/user';
  const settings = await tile.record('Core.LoginTile', { expand: ['redirects.redirect'] });
  const rows = settings.related('redirects')?.models ?? [];
  return rows.map(row => ({ group: row.get('group'), _redirect: { slug: row.related('redirect')?.get('slug') } }));
}
