import type { Row } from '../../database';
import type { ServerFeature } from '../../feature';
import { Problem } from '../../problem';
import { longestLine } from '../../records';
import type { Server } from '../../server';
import { sql, tableOf } from '../../sql';
import { unhurried } from '../../turns';
import { holderRules } from './holders';

export const customFields: ServerFeature = {
  entities: {
    'Core.DataSet': {
      answer(sets) {
        for (const set of sets.filter(set => set._data_fields)) {
          set._data_fields.sort((one: Row, other: Row) => one.order - other.order);
          set.data_fields = set._data_fields.map(({ id }: Row) => id);
        }
      },
    },
    'Core.DataField': {
      // A new field comes last in its set.
      beforeSave({ values, before }, { database }) {
        if (before || values.order) return;
        const ofSet = sql`FROM ${tableOf('Core.DataField')} WHERE data_set_id = ${values.data_set_id}`;
        [values.order] = database.column(sql`SELECT coalesce(max("order"), 0) + 1 ${ofSet}`);
      },
      afterSave({ id, values: { data_set_id }, before }, { server }) {
        if (before && data_set_id && data_set_id !== before.data_set_id) unhurried(() => moveValues(server, id, data_set_id));
      },
    },
    'Core.DataSubmission': { indexes: ['foreign_id'] },
    // Taken out of a list of choices, these two may be put into another.
    'Core.DataFieldOption': { outlivesOwner: true, goesWith: ['data_field_id'] },
    'Core.DataSubmissionData': {
      outlivesOwner: true,
      goesWith: ['data_field_id', 'data_submission_id'],
      beforeSave({ values }) {
        // A value is one line, a number or a check mark.
        if (JSON.stringify(values.data ?? null).length > longestLine)
          throw new Problem(422, `A custom field holds at most ${longestLine} characters.`);
      },
    },
  },
  everyEntity: holderRules,
};

/** A record shows the values of a set, so those of a field go along to another set. */
function moveValues(server: Server, data_field_id: number, data_set_id: number) {
  const [submissions, values] = [server.records('Core.DataSubmission'), server.records('Core.DataSubmissionData')];
  for (const { id, _data_submission_id: former } of values.list({ data_field_id, expand: 'data_submission' })) {
    if (!former) continue;
    const wanted = { foreign_type: former.foreign_type, foreign_id: former.foreign_id, data_set_id };
    values.store({ data_submission_id: submissions.first(wanted)?.id ?? submissions.store(wanted) }, id);
  }
}
