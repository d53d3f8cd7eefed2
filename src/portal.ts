/*
 * Starts the portal with its features, after telling the shell how to get the administration of
 * tiles, which is imported only when asked for.
 */
import './styles/index.css';
import { features } from './features';
import { administerTilesWith, loadLateDefinitions } from './lib/shell';
import { startPortal } from './lib/shell/start-portal';

administerTilesWith(async entity => {
  const [{ tileAdministrationOf }] = await Promise.all([import('./lib/admin/tiles'), loadLateDefinitions()]);
  return { default: tileAdministrationOf(entity) };
});
void startPortal(features);
