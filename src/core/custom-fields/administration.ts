import { hostedAdministration, type Administration } from '../../lib/admin';
import { recordOf, type RecordOf } from '../../lib/data';
import { castId, entityOf, type Row } from '../../lib/entity';

const expand = ['data_fields', 'data_fields_options'];

/**
 * The definitions of custom fields, under the route "custom_fields" of a host. That route lists all data sets. A host that opens
 * "custom_fields/create/:foreignType/:foreignId" or "custom_fields/edit/:id" by itself gets its own screen back after Save and Cancel.
 * `model` is the record that becomes the new set.
 */
export function customFieldsAdministration({ model }: { model?: RecordOf<'Core.DataSet'> } = {}) {
  const sets = entityOf('Core.DataSet');
  let isFromList = false;

  /** A set is stored at once, under the name of its kind. Back must not make a second one, nor a host's set be stored again without its fields. */
  async function setCreateCustomFields(admin: Administration, { foreignType, foreignId }: Row) {
    const { route } = admin.tile;
    const set = model ?? recordOf('Core.DataSet', { _data_fields: [] });
    const values: Row = { name: foreignType, foreign_type: foreignType, foreign_id: castId(foreignId) };
    const { id } = set.isNew() ? await set.update(values, { params: { expand } }) : set;
    if (admin.tile.route === route) admin.tile.navigate(admin.routeOf(`edit/${id}`), { replace: true });
  }

  return hostedAdministration(
    { ...sets, admin: { ...sets.admin, filters: [], expand } },
    { root: 'custom_fields', skipsList: () => !isFromList },
    {
      start(admin) {
        admin.tile.on('route', (route: string) => {
          isFromList = admin.isAt('') || (isFromList && route.startsWith(admin.routeOf('')));
        });
      },
      routes: {
        create: admin => setCreateCustomFields(admin, { foreignType: 'Core.CoreDataSet', foreignId: 0 }),
        'create/:foreignType/:foreignId': setCreateCustomFields,
      },
    },
  );
}
