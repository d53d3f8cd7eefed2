import { entity, many, number, one, text } from '../../../lib/entity';

/** Fields of the operator's own, for a kind of record. */
export const DataSet = entity({
  display: 'name',
  fields: {
    name: text({ required: true, tip: false }),
    /** The one record that the set is for; without it, or with 0, all of the kind. */
    foreign_id: number({ pattern: 'digits', label: 'Foreign Id' }),
    /** The kind, as "Core.CoreDocument". */
    foreign_type: text({ label: 'Foreign Type' }),
    data_fields: many('Core.DataField', {
      owned: true,
      alwaysSent: true,
      label: 'Data Fields',
      tip: false,
      controlOptions: { cellSettings: { field_type: { empty: 'Select a field type' } } },
    }),
    data_submissions: many('Core.DataSubmission'),
    /** The values of one particular record, where a server sends them with the set. */
    data_submission: one('Core.DataSubmission', { computed: true, far: false }),
  },
  admin: { filters: ['data_fields', 'data_submissions'], expand: ['data_fields'], toldApartBy: ['foreign_type'] },
});
