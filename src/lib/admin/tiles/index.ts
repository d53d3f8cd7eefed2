export { tileAdministrationOf, type TileAdminOptions } from './administration';
export { closeOuterLightbox, editorHooks, listIdOf, type Placement } from './editor-page';
export type { TileAdminExtension } from './extension';
export { frameRootOf } from './framed';
