import { html } from 'hono/html';
import { labelFormOf } from '../../src/image/values';
import { entityOf } from '../../src/lib/entity';
import type { Row } from '../database';
import type { ServerFeature } from '../feature';
import { imageAddress, tilePlacedAt, type Drawing } from '../pages';

const name = 'Image.ImageTile';

export const image: ServerFeature = {
  plugin: { name: 'Image', description: 'Pictures on pages' },
  entities: {
    [name]: {
      // With its record in the page, a tile asks for nothing, and shows in the app without a connection.
      startOptions: ({ id }, { server }) => ({ model: server.records(name).first({ id, expand: 'image' }) }),
      markup: picture,
    },
  },

  routes(server) {
    // The tile on a page asks by the id of its page tile.
    server.app.get(`${entityOf(name).urls.front}/:pageTile`, c =>
      c.json(tilePlacedAt(server.callerOf(c), name, c.req.param('pageTile'), c.req.query('expand'))),
    );
  },
};

/** Stands there until the tile draws itself, so that what follows it does not move. */
function picture({ image: id, width_type, alterative_text }: Row, { caller }: Drawing) {
  const image = labelFormOf(width_type) === 'Stretch' && caller.server.records('Core.Image').first({ id });
  if (!image) return '';
  return html`<div class="veska-image-item-view">
    <img src="${imageAddress(image)}" alt="${alterative_text}" width="${image.width}" height="${image.height}" style="width: 100%;"></div>`;
}
