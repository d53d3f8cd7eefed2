import type { Row } from '../../database';
import type { ServerFeature } from '../../feature';
import { Problem } from '../../problem';
import { sql, tableOf } from '../../sql';
import { holderRules } from './holders';

/** A value is one line, a number or a check mark. */
const longestValue = 2000;

export const customFields: ServerFeature = {
  entities: {
    'Core.DataSet': {
      answer(sets) {
        for (const { _data_fields } of sets) _data_fields?.sort((one: Row, other: Row) => one.order - other.order);
      },
    },
    'Core.DataField': {
      // A new field comes last in its set.
      beforeSave({ values, before }, { database }) {
        if (before || values.order) return;
        const ofSet = sql`FROM ${tableOf('Core.DataField')} WHERE data_set_id = ${values.data_set_id}`;
        [values.order] = database.column(sql`SELECT coalesce(max("order"), 0) + 1 ${ofSet}`);
      },
    },
    'Core.DataSubmission': { goesWith: ['data_set_id'], indexes: ['foreign_id'] },
    // Taken out of a list of choices, these two may be put into another.
    'Core.DataFieldOption': { outlivesOwner: true, goesWith: ['data_field_id'] },
    'Core.DataSubmissionData': {
      outlivesOwner: true,
      goesWith: ['data_field_id', 'data_submission_id'],
      beforeSave({ values }) {
        if (JSON.stringify(values.data ?? null).length > longestValue)
          throw new Problem(422, `A custom field holds at most ${longestValue} characters.`);
      },
    },
  },
  everyEntity: holderRules,
};
