import './styles/index.css';
import { features } from './features';
import { administerTilesWith, startPortal } from './lib/shell';

administerTilesWith(async entity => ({ default: (await import('./lib/admin/tiles')).tileAdministrationOf(entity) }));
void startPortal(features);
