import { recordOf, type RecordOf } from '../../../../lib/data';
import type { Id, Row } from '../../../../lib/entity';
import { screens } from '../../../../lib/shell';
import { wholeTree } from '../../../menus/link-tree';
import { SupermenuView } from './view';

export default screens({
  routes: {
    async ''({ tile }) {
      const given = tile.options.model as Row | undefined;
      const model = given
        ? recordOf('Core.SupermenuTile').set(given, { fromServer: true })
        : await tile.record('Core.SupermenuTile', wholeTree);
      const [header, footer] = await Promise.all([pluginOf(model.get('header_plugin_id')), pluginOf(model.get('footer_plugin_id'))]);
      tile.region.reset();
      tile.region.el.replaceChildren(); // What the server has written stands there only until now.
      return new SupermenuView({ model, header, footer });
    },
  },
});

/** The menu is worth more than its header: a plugin that cannot be read is left out. */
async function pluginOf(id: Id | null): Promise<RecordOf<'Core.Plugin'> | undefined> {
  if (!(Number(id) > 0)) return;
  const [read] = await Promise.allSettled([recordOf('Core.Plugin', { id }).fetch({ expand: ['html'] })]);
  return read.status === 'fulfilled' ? read.value : undefined;
}
