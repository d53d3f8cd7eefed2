import { entityOf } from '../../src/lib/entity';
import type { ServerFeature } from '../feature';
import { tilePlacedAt } from '../pages';

const name = 'Image.ImageTile';

export const image: ServerFeature = {
  plugin: { name: 'Image', description: 'Pictures on pages' },
  entities: {
    // With its record in the page, a tile asks for nothing, and shows in the app without a connection.
    [name]: { startOptions: ({ id }, { server }) => ({ model: server.records(name).first({ id, expand: 'image' }) }) },
  },

  routes(server) {
    // The tile on a page asks by the id of its page tile.
    server.app.get(`${entityOf(name).urls.front}/:pageTile`, c =>
      c.json(tilePlacedAt(server.callerOf(c), name, c.req.param('pageTile'), c.req.query('expand'))),
    );
  },
};
