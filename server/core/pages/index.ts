import type { ServerFeature } from '../../feature';
import { appConfig, appPageRules } from './app';
import { administeredPlacementRules, drawnRules, pageRules, placementRules, registerFeatures, tileRules } from './content';
import { servePageEditor } from './page-editor';
import { published } from './scopes';
import { copyRules } from './tile-copies';

export const pages: ServerFeature = {
  publicScopes: { published },
  entities: {
    'Core.Page': pageRules,
    'Core.Plugin': drawnRules,
    'Core.PageTile': placementRules,
    'Core.Tile': administeredPlacementRules,
    'Core.AppPageTile': appPageRules,
    'Core.LayoutFile': { outlivesOwner: true, goesWith: ['layout_id'] },
    'Core.HtmlTile': { markup: ({ html }) => `<div class="prose">${html ?? ''}</div>` },
  },
  everyEntity: entity => [tileRules(entity), copyRules(entity)],
  routes: servePageEditor,
  config: (c, server, side) => (side === 'app' ? appConfig(server.callerOf(c)) : undefined),
  start: registerFeatures,
};
