import { choice, entity, flag, many, number, one, text } from '../../../lib/entity';
import { dataFieldTypeEnum } from '../../values';

/** One custom field. */
export const DataField = entity({
  display: 'name',
  titled: true,
  fields: {
    name: text({ required: true }),
    field_type: choice(dataFieldTypeEnum, { required: true, controlOptions: { empty: 'Select a FieldType' } }),
    required: flag({ initial: 0 }),
    order: number({ control: false }),
    data_field_options: many('Core.DataFieldOption', { owned: true, control: 'PepperBox', label: 'Data Field Option' }),
    data_submission_datas: many('Core.DataSubmissionData', { control: 'PepperBox', label: 'Data Submission Data' }),
    data_set_id: one('Core.DataSet', { required: true }),
  },
  admin: {
    columns: ['name', 'field_type', 'data_set_id'],
    filters: ['data_field_options', 'data_submission_datas', 'data_set_id'],
    toldApartBy: ['data_set_id'],
    editCancel: false,
    ordering: {
      by: 'order',
      within: ['data_set_id'],
      shows: 'field_type',
      expand: ['data_field_options', 'data_submission_datas', 'data_set_id'],
    },
  },
});
