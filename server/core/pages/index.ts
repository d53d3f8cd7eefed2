import { parse, serialize, type DefaultTreeAdapterTypes } from 'parse5';
import type { ServerFeature } from '../../feature';
import { appConfig, appPageRules } from './app';
import {
  administeredPlacementRules,
  drawnRules,
  namedByTilesRules,
  pageRules,
  placementRules,
  registerFeatures,
  settingRules,
  tileRules,
  tileTypeRules,
} from './content';
import { servePageEditor } from './page-editor';
import { published } from './scopes';
import { copyRules } from './tile-copies';

/**
 * Ends what an author has left open: a comment or a link would take in all that follows on the page, and the editor, which shows each
 * tile by itself, would not tell. A pasted picture waits outside: the parser goes through its megabytes letter by letter, for seconds.
 */
function whole(html: string) {
  const pictures: string[] = [];
  const light = html.replace(/(?<=base64,)[\w+/=]+/g, picture => `${pictures.push(picture) - 1}-pasted`);
  return serialize(asBody(light)).replace(/(?<=base64,)(\d+)-pasted/g, (mark, at) => pictures[at] ?? mark);
}

/** The body of a page that holds only this. A fragment would be made of it element by element, and 300,000 paragraphs take a minute then. */
function asBody(html: string) {
  const [, root] = parse(`<!doctype html><body>${html}`).childNodes as DefaultTreeAdapterTypes.Element[];
  return root!.childNodes[1] as DefaultTreeAdapterTypes.Element;
}

export const pages: ServerFeature = {
  publicScopes: { published },
  entities: {
    'Core.Page': pageRules,
    'Core.Plugin': drawnRules,
    'Core.Setting': settingRules,
    'Core.PageTile': placementRules,
    'Core.Tile': administeredPlacementRules,
    'Core.TileType': tileTypeRules,
    'Core.AppPageTile': appPageRules,
    'Core.LayoutFile': { outlivesOwner: true, goesWith: ['layout_id'] },
    'Core.HtmlTile': { markup: ({ html }) => `<div class="prose">${whole(html ?? '')}</div>` },
  },
  everyEntity: entity => [tileRules(entity), copyRules(entity), namedByTilesRules(entity)],
  routes: servePageEditor,
  config: (c, server, side) => (side === 'app' ? appConfig(server.callerOf(c)) : undefined),
  start: registerFeatures,
};
