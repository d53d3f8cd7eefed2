import { expect, test } from 'vitest';
import { serverForTest } from '../../testing';

const root = '/admin/core/corecontentarea/api';
const expand = '?expand=data_sets|data_submissions';

test('any record holds the values of the sets that apply to it, and never reaches those of another', async () => {
  const site = serverForTest();
  const [ours, theirs] = ['Ours', 'Theirs'].map(name => site.seed.save('Core.ContentArea', { name }).id);
  const _data_fields = [{ name: 'Room', field_type: 'string', required: 1 }];
  const set = site.seed.save('Core.DataSet', { name: 'For all', foreign_type: 'Core.CoreContentArea', _data_fields });
  site.seed.save('Core.DataSet', { name: 'For one', foreign_type: 'Core.CoreContentArea', foreign_id: theirs });
  site.as('admin@example.com');
  const fill = (area: number, data: string, id?: number) =>
    site.request('PUT', `${root}/${area}${expand}`, {
      _data_submissions: [
        { id, data_set_id: String(set.id), _data_submission_datas: [{ id, data_field_id: set._data_fields[0].id, data }] },
      ],
    });
  const holding = (data: string) => ({ _data_submissions: [{ _data_submission_datas: [{ data }] }] });

  const [{ id }] = (await fill(theirs, 'B2')).body._data_submissions;
  await fill(ours, 'A0', id);
  expect((await fill(ours, 'A1', id)).body).toMatchObject({ _data_sets: [{ name: 'For all' }], ...holding('A1') });
  expect((await site.request('GET', `${root}/${theirs}${expand}`)).body).toMatchObject({ _data_sets: [{}, {}], ...holding('B2') });
  expect((await fill(ours, '')).body.message).toBe('Room is required');

  await site.request('DELETE', `${root}/${ours}`);
  expect(site.server.records('Core.DataSubmissionData').list()).toMatchObject([{ data: 'B2' }]);
});
