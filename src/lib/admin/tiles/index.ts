export { tileAdministrationOf, type TileAdminOptions } from './administration';
export { editorHooks, listIdOf, type Placement } from './editor-page';
export type { TileFormOptions } from './settings-form';
