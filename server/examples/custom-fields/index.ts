/*
 * Sets up an example of custom fields on room changes: an administrator's page to define them, a
 * members' page to fill them in, and two sets with one filled-in submission. Definitions and
 * submissions are tied to room changes by the same `foreign_type`. Seeding needs at least one room
 * change to exist already.
 */
import { adminPage, hostedTile } from '../../core/site/administration';
import type { Host } from '../host';

const foreign_type = 'Examples.ExamplesRoomChange';
const definitions = '/admin/examples/custom-fields';

export const customFields: Host = {
  name: 'Custom fields',
  about: "Fields of the operator's own, defined for room changes and filled in for each.",
  links: [
    { text: 'Fill them in', address: '/examples/custom-fields' },
    { text: 'Define them', address: definitions, isForAdministrators: true },
  ],
  routes(server) {
    server.app.get(definitions, c => adminPage(server, c, 'Custom fields', hostedTile('examples_room_change_fields_tile', {})));
  },
  seed(seed) {
    const page = { name: 'Custom fields', slug: 'examples/custom-fields', show: 0, security_scheme: 'members' };
    seed.page(page, [{ tile: 'Examples.RoomChangeFieldsTile' }]);

    const times = ['Morning', 'Afternoon'].map(name => ({ name, value: name.toLowerCase() }));
    const moving = [
      { name: 'Best time of day', field_type: 'string', required: 1, _data_field_options: times },
      { name: 'Number of boxes', field_type: 'numeric' },
      { name: 'Needs a trolley', field_type: 'boolean' },
    ];
    // The sets have `foreign_id` 0, as they belong to no single room change, whereas the
    // submission below names one. The saved set is kept because its fields' new ids are needed
    // there.
    const set = seed.save('Core.DataSet', { name: 'Moving day', foreign_type, foreign_id: 0, _data_fields: moving });
    seed.save('Core.DataSet', {
      name: 'Keys',
      foreign_type,
      foreign_id: 0,
      _data_fields: [{ name: 'Old key handed in', field_type: 'boolean' }],
    });

    // The room change with the highest id. Without any, this line throws.
    const { id: foreign_id } = seed.server.records('Examples.RoomChange').first({ sort: 'id', direction: 'DESC' })!;
    // Values and fields are paired by position, so both lists must keep the same order: `'6'` goes
    // to the number of boxes and 1 to the trolley.
    const _data_submission_datas = ['Afternoon', '6', 1].map((data, index) => ({ data, data_field_id: set._data_fields[index].id }));
    seed.save('Core.DataSubmission', { data_set_id: set.id, foreign_type, foreign_id, _data_submission_datas });
  },
};
