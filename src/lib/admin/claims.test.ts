import { expect, it } from 'vitest';
import { serverForTest } from '../../../server/testing';
import { recordOf } from '../data';
import { entityOf, type EntityName, type Row } from '../entity';
import { refuseClaimed } from './claims';

const step = { is_start: 1, workflow_scheme_id: 1 };
const association = { feature_entity_name: 'Core.CorePage', workflow_scheme_id: 1 };

it.each<[name: EntityName, key: string, first: Row | undefined, second: Row, message: string]>([
  ['Core.Page', 'slug', { name: 'Flats', slug: 'flats' }, { name: 'Other', slug: 'Flats' }, 'Flats has this address already.'],
  ['Core.Page', 'home_page', undefined, { name: 'Other', slug: 'other', home_page: 1 }, 'Home is the home page already.'],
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
  if (first) server.records(name).save(first);

  const refusal = { message, errors: { [key]: expect.anything() } };
  expect(await request('POST', entityOf(name).urls.admin, second)).toMatchObject({ status: 422, body: refusal });
  await expect(refuseClaimed(recordOf(name, second))).rejects.toMatchObject(refusal);
});
