import type { ServerFeature } from '../../feature';
import { appConfig, appPageRules } from './app';
import { administeredPlacementRules, drawnRules, pageRules, placementRules, registerFeatures, tileRules } from './content';
import { servePageEditor } from './page-editor';
import { published } from './scopes';
import { copyRules } from './tile-copies';

const endedWithText = ['textarea', 'title', 'style', 'script', 'noscript', 'template', 'iframe', 'select', 'a', 'b', 'i', 'strong', 'em'];

/**
 * Ends what an author has left open: a comment, a link or a text box would take in all that follows on the page, and the editor,
 * which shows each tile by itself, would not tell. Browsers pass over the end of what is not open.
 */
const endOfText = `<!---->${endedWithText.map(name => `</${name}>`).join('')}`;

export const pages: ServerFeature = {
  publicScopes: { published },
  entities: {
    'Core.Page': pageRules,
    'Core.Plugin': drawnRules,
    'Core.PageTile': placementRules,
    'Core.Tile': administeredPlacementRules,
    'Core.AppPageTile': appPageRules,
    'Core.LayoutFile': { outlivesOwner: true, goesWith: ['layout_id'] },
    'Core.HtmlTile': { markup: ({ html }) => `<div class="prose">${html ?? ''}${endOfText}</div>` },
  },
  everyEntity: entity => [tileRules(entity), copyRules(entity)],
  routes: servePageEditor,
  config: (c, server, side) => (side === 'app' ? appConfig(server.callerOf(c)) : undefined),
  start: registerFeatures,
};
