import { entity, one, text, whileOffered } from '../../../lib/entity';

/** A named value that belongs to a custom field. */
export const DataFieldOption = entity({
  display: 'name',
  titled: true,
  fields: {
    name: text({ required: true }),
    value: text({ required: true }),
    data_field_id: one('Core.DataField', { required: whileOffered('Core'), message: 'Please select a DataField' }),
  },
  admin: { columns: ['name', 'value', 'data_field_id'], filters: ['data_field_id'], toldApartBy: ['data_field_id'], staysAfterEdit: true },
});
