import { administrationOf } from '../../../../lib/admin';
import { config } from '../../../../lib/config';
import { recordOf } from '../../../../lib/data';
import { findEntity, isAdministered } from '../../../../lib/entity';
import { loadLateDefinitions, screens, type TileApplication } from '../../../../lib/shell';
import { alert } from '../../../../lib/views';

/** A CRUD tile's screens are those of the administration that its settings name. */
export default async function displayCrud(tile: TileApplication) {
  const given = tile.options.model;
  const settings = given ? recordOf('Core.CrudTile', given as {}) : await tile.record('Core.CrudTile');
  const [plugin, name] = [settings.get('plugin'), settings.get('entity')];
  if (!plugin || !name) return notice('Please configure your CRUD tile');

  await loadLateDefinitions();
  const entity = config.isApp ? undefined : findEntity(`${plugin}.${name}`);
  const path = `VESKA.${plugin}.Application.${plugin}${name}AdminApplication`;
  if (!entity || !isAdministered(entity)) return notice(`Unable to find the application: ${path}`);
  for (const [option, field] of Object.entries(customViews)) {
    if (settings.get(field)) tile.options[option] = settings.get(field);
  }
  return administrationOf(entity, tile.options);
}

/** The start options that the settings fill. No generated screen reads the first two; an administration's extension may. */
const customViews = {
  customLayoutView: 'custom_layout_view',
  customListView: 'custom_list_view',
  customCreateView: 'custom_create_view',
  customEditView: 'custom_edit_view',
} as const;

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
