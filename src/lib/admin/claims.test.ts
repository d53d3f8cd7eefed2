/*
 * Checks that a value or mark which only one record may have stays with one, both where the server
 * is asked directly and where the client's own checks ask before or after a save. Some tests use
 * the server from `serverForTest`; those about other servers script the answers by hand. A claim
 * comes only from keys that count as changed, so each record is first brought to its stored state
 * and then changed.
 */
import { expect, it } from 'vitest';
import { serverForTest } from '../../../server/testing';
import { connect, recordOf } from '../data';
import { entityOf, type EntityName, type Row } from '../entity';
import { openLine } from '../data/testing/line';
import { claimsIn, passMarks, refuseClaimed } from './claims';

const association = { feature_entity_name: 'Core.CorePage', workflow_scheme_id: 1 };

// An owner is named by its display text, so `weekly` appears as "Weekly". In the first row the
// addresses differ in case only, and still collide.
it.each<[name: EntityName, key: string, first: Row | undefined, second: Row, message: string]>([
  ['Core.Page', 'slug', { name: 'Flats', slug: 'flats' }, { name: 'Other', slug: 'Flats' }, 'Flats has this address already.'],
  ['Core.WorkflowAssociation', 'feature_entity_name', association, association, 'Core.CorePage has a workflow already.'],
  [
    'Core.RecurringPattern',
    'event_id',
    { recurring_type: 'weekly', event_id: 1 },
    { recurring_type: 'daily', event_id: 1 },
    'Weekly is the pattern of this event already.',
  ],
  [
    'Core.ChatParticipant',
    'member_id',
    { member_id: 1, screen_name: 'jun' },
    { member_id: 1, screen_name: 'sato' },
    'Jun Sato is in the chat already.',
  ],
])('%s: server and form refuse the %s of another record, and name that', async (name, key, first, second, message) => {
  const { server, as, request } = serverForTest();
  as('admin@example.com');
  for (const needed of ['Core.WorkflowScheme', 'Core.Event'] as const) server.records(needed).save({ name: 'Any' });
  if (first) server.records(name).save(first);

  const refusal = { message, errors: { [key]: expect.anything() } };
  expect(await request('POST', entityOf(name).urls.admin, second)).toMatchObject({ status: 422, body: refusal });
  // The record is new, so all it was given counts as changed. Without changes there would be no
  // claim to refuse.
  await expect(refuseClaimed(recordOf(name, second))).rejects.toMatchObject(refusal);
});

it('a mark that one record has goes to another that gets it, and is not simply taken away', () => {
  const pages = serverForTest().server.records('Core.Page');
  const homes = () => pages.list({ home_page: 1 }).map(({ name }) => name);
  const { id } = pages.save({ name: 'Flats', slug: 'flats', home_page: 1 });
  expect(homes()).toEqual(['Flats']);
  // A mark cannot be given up by saving 0, as that would leave the site without a home page.
  expect(() => pages.save({ home_page: 0 }, id)).toThrow('Flats is the home page. Please mark another one instead.');
  expect(homes()).toEqual(['Flats']);
});

it('where a server leaves a mark with two records, the former one is told to give it up', async () => {
  const { call, saveOver } = openLine();
  const flats = recordOf('Core.Page').set({ id: 7, slug: 'flats', home_page: 0 }, { fromServer: true });
  const claims = claimsIn(flats.set({ home_page: 1 }));
  // Sends nothing: the address is unchanged, and marks are left to `passMarks`. The first call on
  // the line is therefore the question about the mark.
  await refuseClaimed(flats);
  // Awaited only at the end, since it waits for the answers given below.
  const passing = passMarks(flats, claims);
  const home = { id: '1', slug: 'home', home_page: '1' };
  // The answer also contains the saved record itself. It is skipped by its id, '7' matching 7, so
  // only page 1 is updated.
  (await call(0)).answer([home, { id: '7', slug: 'flats', home_page: '1' }]);
  const save = await saveOver(home, 1);
  expect(save.json).toMatchObject({ slug: 'home', home_page: 0 });
  save.answer({ ...home, home_page: '0' });
  await passing;
});

it('steps of no workflow may all be the current one', async () => {
  const { server, as } = serverForTest();
  as('admin@example.com');
  for (const name of ['One', 'Two']) {
    await refuseClaimed(recordOf('Core.WorkflowStepInstance', { name, is_current: 1 }));
    server.records('Core.WorkflowStepInstance').save({ name, is_current: 1 });
  }
});

const answering = (status: number, answer: unknown) =>
  connect({ session: { origin: () => '', headers: () => ({}) }, send: async () => Response.json(answer, { status }) });

// The first answer ignores the filter, so each row is compared again here: page 7 is the record
// itself, and an empty address matches nothing. A failed question counts as no owner.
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
