import { administrationOf } from '../../../../lib/admin';
import { config } from '../../../../lib/config';
import { recordOf } from '../../../../lib/data';
import { findEntity, isAdministered } from '../../../../lib/entity';
import { loadLateDefinitions, screens, type TileApplication } from '../../../../lib/shell';
import { alert } from '../../../../lib/views';

/** It has no screens of its own: they are those of the administration that its settings name. */
export default async function displayCrud(tile: TileApplication) {
  const given = tile.options.model;
  const settings = given ? recordOf('Core.CrudTile', given as {}) : await tile.record('Core.CrudTile');
  const [plugin, name] = [settings.get('plugin'), settings.get('entity')];
  if (!plugin || !name) return notice('Please configure your CRUD tile');

  await loadLateDefinitions();
  const entity = config.isApp ? undefined : findEntity(`${plugin}.${name}`);
  const path = `VESKA.${plugin}.Application.${plugin}${name}AdminApplication`;
  if (!entity || !isAdministered(entity)) return notice(`Unable to find the application: ${path}`);
  return administrationOf(entity, {
    customCreateView: settings.get('custom_create_view'),
    customEditView: settings.get('custom_edit_view'),
  });
}

/** The notices that stand on screen. After an edit the page editor starts a tile twice, and one notice is enough. */
const standing = new Set<string>();

const notice = (message: string) =>
  screens({
    start() {
      if (standing.has(message)) return;
      standing.add(message);
      void alert(message).finally(() => standing.delete(message));
    },
  });
