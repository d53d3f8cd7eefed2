/*
 * Tests custom fields, whose sets, submissions and values are saved together with the record they
 * describe. The tests seed their sets directly, then act as the administrator through the admin
 * addresses, and check both the answers and what is left in storage. They cover which record a
 * value belongs to, when a set may be deleted, required fields, moving a field to another set, and
 * parts taken out of a list.
 */
import { expect, test } from 'vitest';
import { entityOf, farSideOf } from '../../../src/lib/entity';
import type { Row } from '../../database';
import { serverForTest } from '../../testing';

const root = '/admin/core/corecontentarea/api';
/**
 * Used for reading and for saving, so that the answer to a PUT also carries the sets and the
 * submissions.
 */
const expand = '?expand=data_sets|data_submissions';

test('any record holds the values of the sets that apply to it, and never reaches those of another', async () => {
  const site = serverForTest();
  const [ours, theirs] = ['Ours', 'Theirs'].map(name => site.seed.save('Core.ContentArea', { name }).id);
  const _data_fields = [{ name: 'Room', field_type: 'string', required: 1 }];
  const set = site.seed.save('Core.DataSet', { name: 'For all', foreign_type: 'Core.CoreContentArea', _data_fields });
  site.seed.save('Core.DataSet', { name: 'For one', foreign_type: 'Core.CoreContentArea', foreign_id: theirs });
  site.as('admin@example.com');
  // The given id is sent both for the submission and for the value inside it. Left undefined, it
  // drops out of the JSON, and the request asks for new ones.
  const fill = (area: number, data: string, id?: number) =>
    site.request('PUT', `${root}/${area}${expand}`, {
      _data_submissions: [
        { id, data_set_id: String(set.id), _data_submission_datas: [{ id, data_field_id: set._data_fields[0].id, data }] },
      ],
    });
  const holding = (data: string) => ({ _data_submissions: [{ _data_submission_datas: [{ data }] }] });

  const [{ id }] = (await fill(theirs, 'B2')).body._data_submissions;
  // The id belongs to the submission of the other record. Sending it along with this one must not
  // overwrite the B2 stored there.
  await fill(ours, 'A0', id);
  // `toMatchObject` wants arrays of equal length, so this also proves that the set meant for the
  // other record is not listed here.
  expect((await fill(ours, 'A1', id)).body).toMatchObject({ _data_sets: [{ name: 'For all' }], ...holding('A1') });
  expect((await site.request('GET', `${root}/${theirs}${expand}`)).body).toMatchObject({ _data_sets: [{}, {}], ...holding('B2') });
  expect((await fill(ours, '')).body.message).toBe('Room is required');

  await site.request('DELETE', `${root}/${ours}`);
  // One row is left: deleting the record took A1 with it and spared B2.
  expect(site.server.records('Core.DataSubmissionData').list()).toMatchObject([{ data: 'B2' }]);
});

test('of two sets that read alike, the one with values stays, and the one that nobody has answered can be deleted', async () => {
  const site = serverForTest();
  const { id } = site.seed.save('Core.ContentArea', { name: 'One' });
  const values = { name: 'Moving day', foreign_type: 'Core.CoreContentArea' };
  // The two sets are alike in name, type and field, so nothing but their ids tells them apart.
  const sets = [1, 2].map(() => site.seed.save('Core.DataSet', { ...values, _data_fields: [{ name: 'Boxes', field_type: 'numeric' }] }));
  site.as('admin@example.com');
  const _data_submissions = sets.map(({ id: data_set_id, _data_fields: [field] }, index) => ({
    data_set_id,
    _data_submission_datas: [{ data_field_id: field.id, ...(index ? {} : { data: '14' }) }],
  }));
  await site.request('PUT', `${root}/${id}${expand}`, { _data_submissions });

  // The answers keep the order of `sets`, whichever request ends first: 409 for the set that holds
  // 14, 200 for the empty one.
  const [answered, empty] = await Promise.all(sets.map(set => site.request('DELETE', `/admin/core/coredataset/api/${set.id}`)));
  expect([answered!.status, empty!.status]).toEqual([409, 200]);
  expect(answered!.body.message).toMatch(/^Moving day cannot be deleted while data submissions hold values for it/);
  expect(site.server.records('Core.DataSubmissionData').list()).toMatchObject([{ data: '14' }]);

  // This changes the very object that is sent again below. Once its value is blank, the first set
  // can be deleted too.
  _data_submissions[0]!._data_submission_datas[0]!.data = '';
  await site.request('PUT', `${root}/${id}${expand}`, { _data_submissions });
  expect((await site.request('DELETE', `/admin/core/coredataset/api/${sets[0]!.id}`)).status).toBe(200);
});

test('a required field that is added while somebody fills in the others does not hold up their save', async () => {
  const site = serverForTest();
  const { id } = site.seed.save('Core.ContentArea', { name: 'One' });
  const _data_fields = [{ name: 'Room', field_type: 'string', required: 1 }];
  const set = site.seed.save('Core.DataSet', { name: 'For all', foreign_type: 'Core.CoreContentArea', _data_fields });
  // Added after the set was saved, so `set._data_fields` knows only Room, like a form that was
  // opened earlier.
  const added = site.seed.save('Core.DataField', { name: 'Bay', field_type: 'string', required: 1, data_set_id: set.id }).id;
  site.as('admin@example.com');
  // Takes values by field id and sends just the fields it is given.
  const save = (values: Row) => {
    const _data_submission_datas = Object.entries(values).map(([data_field_id, data]) => ({ data_field_id, data }));
    return site.request('PUT', `${root}/${id}${expand}`, { _data_submissions: [{ data_set_id: set.id, _data_submission_datas }] });
  };
  expect((await save({ [set._data_fields[0].id]: 'A1' })).status).toBe(200);
  // Leaving Bay out is accepted above, but sending it blank is refused: a required field is
  // checked once the form knows of it.
  expect((await save({ [set._data_fields[0].id]: 'A1', [added]: '' })).body.message).toBe('Bay is required');
});

test('the values of a field go along to another set, and stay there when the record is saved', async () => {
  const site = serverForTest();
  const { seed } = site;
  const [area, other] = ['One', 'Other'].map(name => seed.save('Core.ContentArea', { name }).id);
  const foreign_type = 'Core.CoreContentArea';
  const _data_fields = ['Room', 'Bay'].map(name => ({ name, field_type: 'string' }));
  const from = seed.save('Core.DataSet', { name: 'From', foreign_type, _data_fields });
  const to = seed.save('Core.DataSet', { name: 'To', foreign_type, _data_fields: [{ name: 'Floor', field_type: 'string' }] });
  const [room, bay] = from._data_fields;
  // Stores the values through the seed, without a request, as the state before the field moves.
  const hold = (foreign_id: number, set: number, values: { [field: number]: string }) => {
    const _data_submission_datas = Object.entries(values).map(([data_field_id, data]) => ({ data_field_id, data }));
    seed.save('Core.DataSubmission', { foreign_type, foreign_id, data_set_id: set, _data_submission_datas });
  };
  hold(area!, from.id, { [room.id]: 'A1', [bay.id]: 'B1' });
  hold(area!, to.id, { [to._data_fields[0].id]: '3' });
  // This record has values in From alone, so its B2 has to arrive in a set for which it had no
  // submission yet.
  hold(other!, from.id, { [bay.id]: 'B2' });

  site.as('admin@example.com');
  await site.request('PUT', `/admin/core/coredatafield/api/${bay.id}`, { data_set_id: to.id });
  // The values expected after Bay has moved, in the order of the sets: A1 stays in From, while B1
  // follows the 3 in To.
  for (const [id, ...values] of [
    [area, 'A1', '3', 'B1'],
    [other, 'B2'],
  ]) {
    const { _data_submissions } = (await site.request('GET', `${root}/${id}${expand}`)).body;
    // Sends back exactly what was read, as a form does when nothing was changed. The values must
    // be neither lost nor doubled by it.
    const saved = (await site.request('PUT', `${root}/${id}${expand}`, { _data_submissions })).body;
    const held = saved._data_submissions.flatMap((one: Row) => one._data_submission_datas.map(({ data }: Row) => data));
    // Fields without a value, such as Room on the second record, may be listed blank and are
    // dropped before comparing.
    expect(held.filter(Boolean)).toEqual(values);
  }
});

// A row names the owning entity, its list, the entity of the listed parts, and the values for an
// owner and a part.
test.each([
  ['Core.DataField', 'data_field_options', 'Core.DataFieldOption', { name: 'Bay', field_type: 'string' }, { name: 'A', value: 'a' }],
  ['Core.WorkflowStepScheme', 'rules', 'Core.WorkflowRule', { name: 'Asked' }, { name: 'Paid' }],
] as const)('what is taken out of the two-list picker of a %s stays stored, without an owner', async (owner, key, kind, values, part) => {
  const site = serverForTest();
  const { server, seed } = site;
  // Both parents are made for either row, and both ids are given to the owner, so that one test
  // body serves the two kinds.
  const [data_set_id, workflow_scheme_id] = (['Core.DataSet', 'Core.WorkflowScheme'] as const).map(name => seed.save(name, { name }).id);
  const { id } = seed.save(owner, { ...values, data_set_id, workflow_scheme_id });
  // The key on the part that points back to its owner, looked up from the entity so that the test
  // need not name it.
  const pointer = farSideOf(entityOf(owner), key)!.key;
  const listed = seed.insert(kind, { ...part, [pointer]: id });
  site.as('admin@example.com');
  const { urls } = entityOf(owner);
  expect((await site.request('PUT', `${urls.admin}/${id}`, { [key]: [] })).status).toBe(200);
  // Emptying the list clears the pointer alone: the part is still found by its id, with its own
  // values unchanged.
  expect(server.records(kind).get(listed)).toMatchObject({ ...part, [pointer]: null });
});
