/*
 * Routes the empty path to the builder's list and "menu/5" to its configure screen, with 5 as the
 * id.
 */
import { screens, type TileApplication } from '../../../../lib/shell';
import { MenuBuilder } from './builder';

export default screens({
  needs: { builder: (tile: TileApplication) => new MenuBuilder(tile) },
  routes: { '': ({ builder }) => builder.list(), 'menu/:id': ({ builder, id }) => builder.configure(id) },
  start: ({ builder }) => builder.start(),
  stop: ({ builder }) => builder.stop(),
});
