/*
 * Checks what the client refuses before a deletion or a save: removing what others need, the last
 * record of its kind, or the account of the person signed in. Where the test server has the same
 * rule, the request is sent there too and must fail with the same message. Other servers are
 * played by one fixed answer to every request. Each test must therefore call `signedIn` or
 * `answering` before its first check, as that decides whom the lookups reach.
 */
import { expect, it, onTestFinished } from 'vitest';
import { serverForTest } from '../../../server/testing';
import { connect, recordOf, type AnyRecord } from '../data';
import { entityOf, type EntityName, type Row } from '../entity';
import { setUser } from '../session/session';
import { refuseDeletion, refuseLockOut } from './deletion';

/**
 * Only asks and never deletes, so a test can check the same rows several times. It resolves where
 * the deletion may go ahead.
 */
const deletionOf = (name: EntityName, ...rows: Row[]) =>
  refuseDeletion(
    entityOf(name),
    rows.map(row => recordOf(name, row)),
  );

/** The real server, signed in as its administrator. Here it is only asked who uses what: the refusals are the client's own. */
function signedIn() {
  const site = serverForTest();
  const { user, member } = site.as('admin@example.com')!;
  setUser({ id: user, _member: { id: member } });
  // The session outlives a single test. Without this, the next one would still run as this
  // administrator.
  onTestFinished(() => setUser());
  return { ...site, user, member };
}

const answering = (status: number, answer: unknown) =>
  connect({ session: { origin: () => '', headers: () => ({}) }, send: async () => Response.json(answer, { status }) });

it('what others need stays, and the client says so in the words of our server', async () => {
  const { server, request } = signedIn();
  const [scheme, free] = ['Repairs', 'Unused'].map(name => server.records('Core.WorkflowScheme').save({ name })) as [Row, Row];
  server.records('Core.WorkflowInstance').save({ workflow_scheme_id: scheme.id });
  const [home] = server.records('Core.Page').list({ home_page: 1 });
  // The home page is refused for its own mark, before any question is sent. The other two are
  // refused because a lookup finds a record that refers to them.
  const cases = [
    ['Core.WorkflowScheme', scheme, /^Repairs cannot be deleted while items follow it/],
    ['Core.ContentArea', server.records('Core.ContentArea').get(home!.content_area_id), /while pages use it, such as/],
    ['Core.Page', home!, /^Home cannot be deleted while it is the home page\.$/],
  ] as const;
  for (const [name, row, message] of cases) {
    await expect(deletionOf(name, row)).rejects.toThrow(message);
    const address = `${entityOf(name).urls.admin}/${row.id}`;
    expect(await request('DELETE', address)).toMatchObject({ status: 409, body: { message: expect.stringMatching(message) } });
  }
  // The unused scheme comes first, yet the refusal must name the one that is in use.
  await expect(deletionOf('Core.WorkflowScheme', free, scheme)).rejects.toThrow('Repairs');
  await deletionOf('Core.WorkflowScheme', free);
});

it('nobody deletes themselves or switches themselves off', async () => {
  const { server, user, member } = signedIn();
  const other = server.records('Core.Member').save({ firstname: 'Noor', lastname: 'Ali', email: 'noor@example.org' });
  // Three records lead to the same person: the user, the member, and an administrator who holds
  // that member in `_member_id`.
  const own: [EntityName, Row][] = [
    ['Core.User', { id: user, email: 'admin@example.com', active: 1 }],
    ['Core.Member', { id: member, active: 1 }],
    ['Corvanta.Administator', { id: 7, member_id: member, _member_id: { id: member, active: 1 } }],
  ];
  for (const [name, row] of own) {
    await expect(deletionOf(name, row)).rejects.toThrow('You cannot switch off or delete yourself.');
    const record: AnyRecord = recordOf(name).set(row, { fromServer: true });
    // Passes while `active` is unchanged. Only a change that switches it off is refused.
    refuseLockOut(record);
    // An administrator is switched off through the related member, so the change is made there
    // while the outer record is the one checked.
    const person = name === 'Corvanta.Administator' ? (record.related('member_id') as AnyRecord) : record;
    person.set({ active: 0 });
    expect(() => refuseLockOut(record)).toThrow('You cannot switch off or delete yourself.');
  }
  await deletionOf('Core.Member', other);
  // Refers to the person's member but is not their account, so it may go.
  await deletionOf('Core.MemberAddress', { id: 3, member_id: member });
});

// The first answer has a record that uses scheme 5, while 9 is to be deleted, so it does not
// count. A 400 means that the server cannot answer such a question, and the deletion goes on. A
// 503 may pass, so it stops the deletion with its own message.
it.each([
  ['knows no such filter, and answers with all', 200, [{ id: '1', workflow_scheme_id: '5' }], undefined],
  ['refuses the question', 400, { message: 'There is no such filter.' }, undefined],
  ['does not answer it now', 503, { message: 'Back soon' }, 'Back soon'],
])('a server that %s stands in the way of no deletion, unless it can be asked again', async (_, status, answer, refusal) => {
  answering(status, answer);
  const deletion = deletionOf('Core.WorkflowScheme', { id: 9, name: 'Unused' });
  await (refusal ? expect(deletion).rejects.toThrow(refusal) : deletion);
});

it('of the settings one stays, also where a search shows only some of them', async () => {
  // Two settings are stored: deleting 2 leaves 1, deleting both leaves none. The check fetches the
  // list itself instead of relying on the records it is given.
  answering(200, [{ id: '1' }, { id: '2' }]);
  await deletionOf('Core.Setting', { id: 2 });
  await expect(deletionOf('Core.Setting', { id: 1 }, { id: 2 })).rejects.toThrow('The last setting cannot be deleted');
});

it('a logic keeps its last rule, unless it goes itself', async () => {
  const { server, request } = signedIn();
  const rules = [1, 2].map(condition => ({ condition, operator: '1' }));
  const { id: logic } = server.records('Core.Logic').save({ name: 'Show the repair', _rules: rules });
  const [first, second] = server.records('Core.Rule').list({ logic_id: logic }) as [Row, Row];
  // Belongs to no logic, so deleting it leaves none without a rule.
  const loose = server.records('Core.Rule').save({ condition: 3, operator: '1' });
  const remove = (...ids: number[]) => request('DELETE', `${entityOf('Core.Rule').urls.admin}?ids=${ids.join('|')}`);

  const message = 'The last rule cannot be deleted: its logic needs one.';
  await expect(deletionOf('Core.Rule', first, second)).rejects.toThrow(message);
  expect(await remove(first.id, second.id)).toMatchObject({ status: 409, body: { message } });
  // The second rule still serves the logic, so the first may go. The request below then really
  // deletes both.
  await deletionOf('Core.Rule', first, loose);
  expect(await remove(first.id, loose.id)).toMatchObject({ status: 200 });
  server.records('Core.Logic').remove([logic]);
  // The second rule was the last one left, and went together with its logic.
  expect(server.records('Core.Rule').count()).toBe(0);
});
