export { destroyContentArea, renderContentArea, startTileApp, stopTileApp, tileApplications } from './content-area';
export { administerTilesWith, feature, features, register, tileTypeOf, type Feature, type TileType } from './features';
export { navigate, parseQuery, updateQuery } from './router';
export { screens, type Given, type Screens, type TileCode } from './screens';
export { TileApplication, type TileOptions } from './tile-application';
export { setTitle } from './title';
