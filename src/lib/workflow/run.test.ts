/*
 * Checks the workflow rules against a test server, through the same records and `Run` that the
 * screens use. The first group runs once for each variant; the later tests cover what a move
 * sends, which schemes are refused and who may do what. One seeded server serves all of them, so a
 * change to the shared scheme reaches the tests that follow, while items are made fresh by
 * `newItem`.
 */
import { afterAll, describe, expect, test } from 'vitest';
import { testServer } from '../../../server/testing';
import '../../entities';
import { connect, recordOf, type AnyRecord } from '../data';
import type { Row } from '../entity';
import { fetchSchemeOf, saveScheme, stepsOf, transitionsOf } from './records';
import { Run } from './run';
import { admin, front, newTempId, type Variant } from './variants';

const site = testServer({ seed: 'world' });
afterAll(() => site.server.close());

const instances = () => site.server.records('Core.WorkflowInstance');
const stepOf = (run: Run) => run.standing.instance?.related('current_step_instance')?.get('name');
/**
 * Searches the moves offered when this run last loaded, so it can hand out one that the server's
 * state no longer allows.
 */
const moveOf = (run: Run, name: string) => run.standing.moves.find(move => move.get('name') === name)!;

function newItem(values = {}) {
  site.as('staff@example.com');
  return site.server.records('Examples.RoomChange').store({ name: 'A wish', from_room: '1', move_date: '2099-01-01', ...values });
}

async function opened(variant: Variant, id: number) {
  const run = new Run(variant, recordOf('Examples.RoomChange'), id);
  await run.load();
  return run;
}

/**
 * Gives back a second, freshly loaded run, which knows the instance that the first one created.
 */
async function started(variant: Variant, id: number) {
  await (await opened(variant, id)).start();
  return opened(variant, id);
}

describe.each([front, admin])('$module', variant => {
  test('of two people who start or move one item, the second is refused', async () => {
    const id = newItem();
    const late = await opened(variant, id);
    const one = await started(variant, id);
    const before = instances().count();
    await expect(late.start()).rejects.toThrow('started already');
    expect(instances().count()).toBe(before);
    // Loaded before the move below, so its 'Withdraw' belongs to the step that is then left.
    const other = await opened(variant, id);
    await one.move(moveOf(one, 'Hand in'));
    await expect(other.move(moveOf(other, 'Withdraw'))).rejects.toThrow('no longer possible');
    // That the last request is a read shows that `move` looked at the current state and stopped
    // before sending a change.
    expect(site.requests.at(-1)!.method, 'no server has to refuse it').toBe('GET');
    await other.load();
    expect(stepOf(other)).toBe('Room check');
    // Travels with a move as part of its command; it must not stay on the record like one of its
    // own values.
    expect(one.standing.instance!.toJSON()).not.toHaveProperty('new_transition');
    instances().remove([one.standing.instance!.id]);
    await expect(other.move(moveOf(other, 'House is full'))).rejects.toThrow('not there');
  });

  test('a move that leads elsewhere since it was shown is refused', async () => {
    const run = await started(variant, newItem());
    const withdraw = moveOf(run, 'Withdraw');
    const leadTo = (step_to_scheme_id: unknown) =>
      site.server.records('Core.WorkflowTransitionScheme').store({ step_to_scheme_id }, withdraw.id);
    const before = withdraw.get('step_to_scheme_id');
    leadTo(site.server.records('Core.WorkflowStepScheme').first({ name: 'Key handover' })!.id);
    await expect(run.move(withdraw)).rejects.toThrow('no longer possible');
    // Puts the target back, which shows that the same move then passes, and keeps the scheme
    // intact for the tests that follow.
    leadTo(before);
    await run.move(withdraw);
    await run.load();
    expect(stepOf(run)).toBe('Closed');
  });

  test('an automatic step is left by the transition whose rule holds', async () => {
    // For an item without `free_rooms`, 'Hand in' ends at 'Room check', as in the first test; with
    // 1 the item goes on to 'Approval' in the same move.
    const run = await started(variant, newItem({ free_rooms: 1 }));
    await run.move(moveOf(run, 'Hand in'));
    await run.load();
    expect(stepOf(run)).toBe('Approval');
  });

  test('a scheme that is saved as it was loaded keeps its rules, also one that was changed since, and sends each transition once', async () => {
    site.as('admin@example.com');
    const held = await fetchSchemeOf('Examples.ExamplesRoomChange');
    await variant.completeScheme(held);
    const scheme = held.copy(); // As a form edits it.
    const rules = site.server.records('Core.WorkflowRule');
    // Changes the rule after it was loaded. The save has to leave it alone, as `treeOf` sends a
    // rule only when it was changed here.
    rules.store({ name: variant.module }, 1);
    await saveScheme(scheme);
    expect(rules.get(1).name).toBe(variant.module);
    expect(JSON.stringify(site.requests.at(-1)!.body).match(/"Hand in"/g)).toHaveLength(1);
    expect(transitionsOf(stepsOf(scheme).at(1)!).at(0)!.related('rule_id')!.get('xml')).toContain('rent_owing');
  });

  test('a kind whose scheme was deleted gets a new, empty one under the same association', async () => {
    site.as('admin@example.com');
    // A kind of its own for each variant, so the second pass does not find the scheme that the
    // first one saved.
    const kind = `Core.${variant.module}`;
    const association = site.seed.insert('Core.WorkflowAssociation', { feature_entity_name: kind });
    const scheme = (await fetchSchemeOf(kind)).set({ name: 'Anew' });
    await saveScheme(scheme);
    expect([scheme.get('workflow_association_id'), stepsOf(scheme).length]).toEqual([association, 0]);
  });
});

test('a move carries all fields of its instance, also where the item names only its id', async () => {
  const run = await started(front, newItem());
  let moved: Row = {};
  connect({
    async send(address, request) {
      if (request.method === 'PUT') moved = JSON.parse(String(request.body));
      const response = await site.server.app.request(address, request);
      if (!address.includes('roomchange')) return response;
      const item = await response.json();
      // Cuts the instance inside the item down to its id, so `move` has to get the other fields
      // elsewhere before it sends them.
      return Response.json({ ...item, _workflow_instance_id: { id: item.workflow_instance_id } });
    },
  });
  await run.move(moveOf(run, 'Hand in'));
  expect(moved).toMatchObject({ name: 'Room change', workflow_scheme_id: 1, command: 'update_workflow_status' });
});

test('two steps that are added within a second get different temporary ids', () => {
  expect(newTempId()).not.toBe(newTempId());
});

type Steps = ReturnType<typeof stepsOf>;

/** Changes a record here that somebody else then deletes. */
function spoiltAndDeleted(record: AnyRecord) {
  record.set({ name: 'Spoilt' });
  site.server.records(record.entity.name).remove([record.id]);
}

// Each case spoils a loaded draft and names part of the refusal. The last two also delete a record
// on the shared server, so whatever runs after them finds it gone.
test.each<[string, (steps: Steps) => unknown, string]>([
  ['no start step', steps => steps.at(0)!.set({ is_start: 0 }), 'one step as the start'],
  ['two start steps', steps => steps.at(1)!.set({ is_start: 1 }), 'one step as the start'],
  ['a transition to a step that is gone', steps => steps.remove(steps.at(-1)!), 'leads to no step'],
  [
    'no step for an item that stands on it',
    steps => {
      // Emptied so that no transition of this step can point at the removed one; that would be the
      // refusal of the case before.
      transitionsOf(steps.at(1)!).reset();
      steps.remove(steps.at(2)!);
    },
    'while an item stands on it',
  ],
  ['a changed transition that is deleted', steps => spoiltAndDeleted(transitionsOf(steps.at(0)!).at(1)!), 'transition scheme is not there'],
  ['a changed step that is deleted', steps => spoiltAndDeleted(steps.at(3)!), 'step scheme is not there'],
])('a scheme with %s is refused, and nothing of it is stored', async (_, spoil, refusal) => {
  site.as('admin@example.com');
  // The new name makes a partial save visible: the last check would read 'Spoilt' if the scheme's
  // own row had been stored.
  const scheme = (await fetchSchemeOf('Examples.ExamplesRoomChange')).set({ name: 'Spoilt' });
  spoil(stepsOf(scheme));
  await expect(saveScheme(scheme)).rejects.toThrow(refusal);
  expect(site.server.records('Core.WorkflowScheme').get(scheme.id).name).toBe('Room change');
});

// Staff move items in the tests above, so what is refused to them here is changing an instance or
// its steps by hand, without the command. A resident is refused even with it.
test.each([
  ['staff', 'PUT', 'coreworkflowscheme/api/1', { name: 'Mine' }],
  ['staff', 'GET', 'coreworkflowrule/api', undefined],
  ['staff', 'PUT', 'coreworkflowinstance/api/1', { workflow_scheme_id: null }],
  ['staff', 'DELETE', 'coreworkflowinstance/api/1', undefined],
  ['staff', 'POST', 'coreworkflowstepinstance/api', { workflow_instance_id: 1, is_current: 1 }],
  ['resident', 'PUT', 'coreworkflowinstance/api/1', { command: 'update_workflow_status', new_transition: { id: 5 } }],
])('%s may not %s %s', async (who, method, address, body) => {
  site.as(`${who}@example.com`);
  expect((await site.request(method, `/feature/core/${address}`, body)).status).toBe(403);
});
