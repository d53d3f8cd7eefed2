import { compareIds, isEmpty, type Entity } from '../../../src/lib/entity';
import type { Row } from '../../database';
import { isRecord } from '../../http/requests';
import { Problem } from '../../problem';
import { rightsTo, type EntityRules } from '../../records';
import type { Server } from '../../server';
import { sql, tableOf } from '../../sql';

/** A record, as data sets and their submissions name it. */
interface Holder {
  foreign_type: string;
  foreign_id: number;
}

/** Every kind of record can hold custom fields. Whoever may read or change all of a record may do so with their values. */
export function holderRules(entity: Entity): EntityRules | undefined {
  if (entity.subject === 'customFields') return;
  const holder = (foreign_id: number) => ({ foreign_type: `${entity.featureName}.${entity.prefix}`, foreign_id });
  return {
    expands: {
      data_sets(rows, { server }) {
        for (const row of rows) row._data_sets = setsOf(server, holder(row.id));
      },
      data_submissions(rows, { server }) {
        for (const row of rows) row._data_submissions = submissionsOf(server, holder(row.id));
      },
    },

    afterSave({ id, sent }, caller) {
      if (!sent._data_submissions) return;
      if (rightsTo(caller, entity, id) !== 'all') caller.refuse('change', entity);
      store(caller.server, holder(id), rowsIn(sent._data_submissions));
    },

    afterDelete({ id }, { server, database }) {
      const held = sql`foreign_id = ${id} AND foreign_type = ${holder(id).foreign_type}`;
      const ids = database.column(sql`SELECT id FROM ${tableOf('Core.DataSubmission')} WHERE ${held}`);
      if (ids.length) server.records('Core.DataSubmission').remove(ids);
    },
  };
}

/** The data sets that apply to a record: those of its kind, and those of this one record. */
const setsOf = (server: Server, { foreign_type, foreign_id }: Holder) =>
  server
    .records('Core.DataSet')
    .list({ foreign_type, sort: 'id', expand: 'data_fields' })
    .filter(set => !set.foreign_id || set.foreign_id === foreign_id);

const submissionsOf = (server: Server, holder: Holder) =>
  server.records('Core.DataSubmission').list({ ...holder, sort: 'id', expand: 'data_submission_datas' });

/** Values are found by their set and field. The ids that came with them count for nothing: they might be another record's. */
function store(server: Server, holder: Holder, sent: readonly Row[]) {
  const stored = submissionsOf(server, holder);
  for (const { id: data_set_id, _data_fields } of setsOf(server, holder)) {
    const given = sent.find(one => compareIds(one.data_set_id, data_set_id));
    if (!given) continue;
    const former = stored.find(one => one.data_set_id === data_set_id);
    const _data_submission_datas = _data_fields.map((field: Row) => {
      const [kept, entered] = [former, given].map(one => valueFor(field, one));
      const { data = null } = entered ?? kept ?? {};
      // A form that was opened before the field was added has no control for it.
      if (entered && field.required && isEmpty(data)) throw new Problem(422, `${field.name} is required`);
      return { id: kept?.id, data_field_id: field.id, data };
    });
    // A form sends all sets, and one for which nothing is entered any more can be deleted.
    if (_data_submission_datas.some(({ data }: Row) => !isEmpty(data)))
      server.records('Core.DataSubmission').store({ ...holder, data_set_id, _data_submission_datas }, former?.id);
    else if (former) server.records('Core.DataSubmission').remove([former.id]);
  }
}

const valueFor = (field: Row, submission?: Row) =>
  rowsIn(submission?._data_submission_datas).find(({ data_field_id }) => compareIds(data_field_id, field.id));

const rowsIn = (list: unknown) => (Array.isArray(list) ? list.filter(isRecord) : []);
