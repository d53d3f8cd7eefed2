import type { ServerFeature } from '../../feature';
import { appConfig, appPageRules } from './app';
import { administeredPlacementRules, drawnRules, pageRules, pictureRules, placementRules, registerFeatures, tileRules } from './content';
import { servePageEditor } from './page-editor';
import { published } from './scopes';
import { copyRules } from './tile-copies';

const tileTypeRules = { keeps: { plugin_id: 'tile types belong to it' } };

export const pages: ServerFeature = {
  publicScopes: { published },
  entities: {
    'Core.Page': pageRules,
    'Core.Plugin': { ...drawnRules, keeps: { content_area_id: 'plugins use it' } },
    'Core.Layout': { keeps: { content_area_id: 'layouts use it' } },
    'Core.PageTileType': tileTypeRules,
    'Core.TileType': tileTypeRules,
    'Core.PageTile': placementRules,
    'Core.Tile': administeredPlacementRules,
    'Core.AppPageTile': appPageRules,
    'Core.LayoutFile': { outlivesOwner: true, goesWith: ['layout_id'] },
    'Core.HtmlTile': { markup: ({ html }) => `<div class="prose">${html ?? ''}</div>` },
  },
  everyEntity: entity => [tileRules(entity), pictureRules(entity), copyRules(entity)],
  routes: servePageEditor,
  config: (c, server, side) => (side === 'app' ? appConfig(server.callerOf(c)) : undefined),
  start: registerFeatures,
};
