/*
 * Registers the server side of the tiles that hold other tiles: `cells` says which grid a builder
 * offers, and `markup` how its content is wrapped.
 */
import { html } from 'hono/html';
import type { ServerFeature } from '../../feature';
import { gridOf } from '../../pages';
import { areaRules } from './areas';
import { tableRules } from './table';

export const builders: ServerFeature = {
  entities: {
    'Core.OneColumnBuilderTile': { cells: () => gridOf(1, 1) },
    'Core.TwoColumnBuilderTile': { cells: () => gridOf(1, 2) },
    'Core.ThreeColumnBuilderTile': { cells: () => gridOf(1, 3) },
    'Core.TableBuilderTile': tableRules,
    'Core.MultiAreaBuilderTile': areaRules,
    'Core.ContentBuilderTile': { markup: (_, { page, inside }) => html`<div class="builder">${page}${inside}</div>` },
    'Core.SheetBuilderTile': {
      guardedParts: ['schedules'], // They hold people's addresses, and a sheet may stand on a public page.
      // A sheet without a name gets no heading, since an empty one would still be announced by a
      // screen reader.
      markup: ({ name }, { inside }) => html`<section class="builder card sheet">${name && html`<h2>${name}</h2>`}${inside}</section>`,
    },
  },
};
