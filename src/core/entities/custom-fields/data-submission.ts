import { entity, many, number, one, text, whileOffered } from '../../../lib/entity';

/** The values that one record holds for one data set. */
export const DataSubmission = entity({
  display: 'foreign_type',
  titled: true,
  fields: {
    foreign_id: number({ required: true, pattern: 'digits', label: 'Foreign Id' }),
    foreign_type: text({ required: true }),
    data_submission_datas: many('Core.DataSubmissionData', { owned: true, control: 'PepperBox', label: 'Data Submission Data' }),
    data_set_id: one('Core.DataSet', {
      required: whileOffered('Core'),
      message: 'Please select a DataSet',
      keeps: 'data submissions hold values for it',
    }),
  },
  admin: {
    columns: ['foreign_type', 'foreign_id', 'data_set_id'],
    filters: ['data_set_id'],
    toldApartBy: ['foreign_id', 'data_set_id'],
    staysAfterEdit: true,
  },
});
