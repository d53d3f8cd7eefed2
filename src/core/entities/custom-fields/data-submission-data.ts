import { entity, json, one } from '../../../lib/entity';

/** The value of one custom field for one record. */
export const DataSubmissionData = entity({
  plural: 'Data Submission Data',
  display: 'data_field_id',
  titled: true,
  fields: {
    data_field_id: one('Core.DataField'),
    data_submission_id: one('Core.DataSubmission', { required: true }),
    /** The text as it was typed, or 1 or 0 for a check box. */
    data: json<string | number>({ control: 'TextField' }),
  },
  admin: { columns: ['data_field_id', 'data', 'data_submission_id'], toldApartBy: ['data', 'data_submission_id'], staysAfterEdit: true },
});
