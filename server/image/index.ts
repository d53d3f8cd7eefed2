import { entityOf } from '../../src/lib/entity';
import type { ServerFeature } from '../feature';
import { missing } from '../records/stored';

const name = 'Image.ImageTile';

export const image: ServerFeature = {
  plugin: { name: 'Image', description: 'Pictures on pages' },
  entities: {
    // With its record in the page, a tile asks for nothing, and shows in the app without a connection.
    [name]: { startOptions: ({ id }, { server }) => ({ model: server.records(name).first({ id, expand: 'image' }) }) },
  },

  routes(server) {
    // The tile on a page asks by the id of its page tile.
    server.app.get(`${entityOf(name).urls.front}/:pageTile`, c => {
      const tile = server
        .callerOf(c)
        .records(name)
        .first({ page_tile_id: c.req.param('pageTile'), expand: c.req.query('expand') });
      if (!tile) throw missing(entityOf(name));
      return c.json(tile);
    });
  },
};
