import './styles/index.css';
import { features } from './features';
import { administerTilesWith, loadLateDefinitions, startPortal } from './lib/shell';

administerTilesWith(async entity => {
  const [{ tileAdministrationOf }] = await Promise.all([import('./lib/admin/tiles'), loadLateDefinitions()]);
  return { default: tileAdministrationOf(entity) };
});
void startPortal(features);
