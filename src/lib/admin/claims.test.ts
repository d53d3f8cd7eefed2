import { expect, it } from 'vitest';
import { serverForTest } from '../../../server/testing';
import { blank, connect, recordOf } from '../data';
import { entityOf, type EntityName, type Row } from '../entity';
import { refuseClaimed, refuseLast, takeOver } from './claims';

const step = { is_start: 1, workflow_scheme_id: 1 };
const association = { feature_entity_name: 'Core.CorePage', workflow_scheme_id: 1 };

it.each<[name: EntityName, key: string, first: Row, second: Row, message: string]>([
  ['Core.Page', 'slug', { name: 'Flats', slug: 'flats' }, { name: 'Other', slug: 'Flats' }, 'Flats has this address already.'],
  ['Core.WorkflowAssociation', 'feature_entity_name', association, association, 'Core.CorePage has a workflow already.'],
  ['Core.WorkflowStepScheme', 'is_start', { name: 'Asked', ...step }, { name: 'Done', ...step }, 'Asked is the start already.'],
  [
    'Core.RecurringPattern',
    'event_id',
    { recurring_type: 'weekly', event_id: 1 },
    { recurring_type: 'daily', event_id: 1 },
    'Weekly is the pattern of this event already.',
  ],
  ['Core.ChatParticipant', 'member_id', { member_id: 1 }, { member_id: 1 }, 'Jun Sato is in the chat already.'],
])('%s: server and form refuse the %s of another record, and name that', async (name, key, first, second, message) => {
  const { server, as, request } = serverForTest();
  as('admin@example.com');
  for (const needed of ['Core.WorkflowScheme', 'Core.Event'] as const) server.records(needed).save({ name: 'Any' });
  server.records(name).save(first);

  const refusal = { message, errors: { [key]: expect.anything() } };
  expect(await request('POST', entityOf(name).urls.admin, second)).toMatchObject({ status: 422, body: refusal });
  await expect(refuseClaimed(recordOf(name, second))).rejects.toMatchObject(refusal);
});

it('the home page passes from one page to another, and no save or deletion leaves the site without', async () => {
  const { server, as, request } = serverForTest();
  as('admin@example.com');
  const page = entityOf('Core.Page');
  const home = server.records('Core.Page').first({ home_page: 1 })!;
  const address = `${page.urls.admin}/${home.id}`;
  const refusal = { message: 'Home is the home page: choose another page for that first.' };
  expect(await request('PUT', address, { home_page: 0 })).toMatchObject({ status: 422, body: refusal });
  expect(await request('DELETE', address)).toMatchObject({ status: 422, body: refusal });
  expect(await request('PUT', address, { is_active: 0 })).toMatchObject({
    status: 422,
    body: { errors: { is_active: expect.anything() } },
  });
  const stored = recordOf('Core.Page').set(home, { fromServer: true });
  await expect(refuseClaimed(stored.set({ home_page: 0 }))).rejects.toMatchObject(refusal);
  await expect(refuseLast(page, [home.id])).rejects.toMatchObject(refusal);

  const other = recordOf('Core.Page', { name: 'Other', slug: 'other', home_page: 1 });
  await refuseClaimed(other);
  await other.save();
  expect(server.records('Core.Page').list({ home_page: 1 })).toMatchObject([{ name: 'Other' }]);
  await refuseLast(page, [home.id]);
  expect(await request('DELETE', address)).toMatchObject({ status: 200 });
});

it('a server that leaves two home pages is told which one has gone', async () => {
  const sent: unknown[] = [];
  const pages = [1, 2].map(id => ({ id: String(id), name: 'Any', home_page: '1' }));
  connect({
    session: { origin: () => '', headers: () => ({}) },
    async send(address, { method, body }) {
      if (method === 'PUT') sent.push([address, JSON.parse(String(body))]);
      return Response.json(/api\/1/.test(String(address)) ? pages[0] : pages);
    },
  });
  await takeOver(blank.record(entityOf('Core.Page')).set(pages[1]!, { fromServer: true }));
  expect(sent).toEqual([[expect.stringMatching(/api\/1$/), expect.objectContaining({ name: 'Any', home_page: 0 })]]);
});

const answering = (status: number, answer: unknown) =>
  connect({ session: { origin: () => '', headers: () => ({}) }, send: async () => Response.json(answer, { status }) });

it.each([
  [
    'knows no filters',
    200,
    [
      { id: '1', slug: 'home', home_page: '1' },
      { id: '7', slug: 'flats', home_page: '0' },
      { id: '8', slug: null },
    ],
  ],
  ['refuses the question', 400, { message: 'There is no such filter.' }],
])('a server that %s stands in the way of no save', async (_, status, answer) => {
  answering(status, answer);
  const stored = recordOf('Core.Page').set({ id: 7, slug: 'flats', home_page: 0 }, { fromServer: true });
  await refuseClaimed(stored.set({ slug: 'Flats' }));
  await refuseClaimed(recordOf('Core.Page', { slug: 'home-2' }));
});

it('of the settings one stays, also where a search shows only some of them', async () => {
  answering(200, [{ id: '1' }, { id: '2' }]);
  await refuseLast(entityOf('Core.Setting'), [2]);
  await expect(refuseLast(entityOf('Core.Setting'), [1, 2])).rejects.toThrow('The last setting cannot be deleted');
});
