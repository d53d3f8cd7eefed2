/*
 * Runs a set of custom fields, whose fields have options of their own, against a test server and
 * checks what is stored after saving. `openSet` seeds the set and reads it back with both levels
 * expanded. From then on `set` and `held` are this person's copy, while `fields` and `options`
 * write straight to the server's records, as a colleague would. The tests let the two drift apart,
 * save, and compare the stored rows.
 */
import { expect, test } from 'vitest';
import { serverForTest } from '../../../server/testing';
import { recordOf } from './classes';

/** A set of custom fields: "Kind" with two options, and "Size". */
async function openSet() {
  const { server, seed, as } = serverForTest();
  const _data_field_options = ['Bay', 'Room'].map(name => ({ name, value: name }));
  const _data_fields = [{ name: 'Kind', _data_field_options }, { name: 'Size' }].map(field => ({ ...field, field_type: 'string' }));
  const { id } = seed.save('Core.DataSet', { name: 'Keys', _data_fields });
  as('admin@example.com');
  const set = await recordOf('Core.DataSet', { id }).fetch({ expand: ['data_fields.data_field_options'] });
  const [fields, options] = [server.records('Core.DataField'), server.records('Core.DataFieldOption')];
  // Reads the server anew at each call. Sorted by id, so a row made later comes last.
  const stored = () => [fields, options].map(records => records.list({ sort: 'id' }).map(({ name }) => name));
  return { set, fields, options, stored, held: set.related('data_fields')!, data_set_id: id };
}

test('a part that was deleted elsewhere while it was changed here comes back, with its own parts', async () => {
  const { set, fields, stored, held } = await openSet();
  const kind = held.models.find(field => field.get('name') === 'Kind')!;
  // The copy in `held` isn't told, so `kind` keeps its old id and its options.
  fields.remove([Number(kind.id)]);
  expect(stored()).toEqual([['Size'], []]);
  kind.set({ name: 'Kind of place' });
  await set.save();
  // "Kind of place" follows "Size" because it was stored as a new row with a new id.
  expect(stored()).toEqual([
    ['Size', 'Kind of place'],
    ['Bay', 'Room'],
  ]);
});

test('parts that are added and removed while saves are under way are stored once, or not at all', async () => {
  const { set, stored, held, data_set_id } = await openSet();
  const add = (name: string) => held.add({ name, field_type: 'string', data_set_id }).models.find(field => field.get('name') === name)!;
  const unwanted = add('Unwanted');
  // Not awaited, so that the adding and removing below happen before this save has ended.
  const saves = [set.save()];
  add('Floor');
  saves.push(set.save(), set.update({ name: 'Keys and cards' }));
  held.remove(unwanted);
  await Promise.all(saves);
  // "Unwanted" was removed after the last of the three saves was asked for; this one sends what
  // they left over.
  await set.save();
  expect(stored()[0]).toEqual(['Kind', 'Size', 'Floor']);
});

test('a stored part that is picked for a list keeps what a colleague has changed in it since it was offered', async () => {
  const { held, options } = await openSet();
  const [kind, size] = ['Kind', 'Size'].map(name => held.models.find(field => field.get('name') === name)!);
  const [bay] = kind!.related('data_field_options')!.models;
  // `bay` was loaded before this and still says "Bay" here, a name that the save below must not
  // bring back.
  options.save({ name: 'Parking bay' }, Number(bay!.id));
  size!.related('data_field_options')!.add(bay!);
  await size!.save();
  expect(options.get(Number(bay!.id))).toMatchObject({ name: 'Parking bay', data_field_id: size!.id });
});
