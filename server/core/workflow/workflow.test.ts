/*
 * Checks what becomes of the records around a workflow when one of them is changed or deleted:
 * marks move, names follow, and dependent records go or stay. Each test starts a server of its own
 * with the seeded world and works on its records directly, without requests, so no test sees what
 * another has changed.
 */
import { expect, test } from 'vitest';
import { testServer } from '../../testing';

test('nothing that is done to a scheme or its steps leaves an item without a way on', () => {
  const { server } = testServer({ seed: 'world' });
  const [schemes, steps, runs, standing] = (
    ['Core.WorkflowScheme', 'Core.WorkflowStepScheme', 'Core.WorkflowInstance', 'Core.WorkflowStepInstance'] as const
  ).map(name => server.records(name));
  const scheme = schemes!.save({ name: 'Another' }).id;
  const [start] = ['Begin', 'End'].map(name => steps!.save({ name, workflow_scheme_id: scheme, is_start: Number(name === 'Begin') }).id);
  const { workflow_instance_id: run, id: current } = standing!.first({ is_current: 1 })!;
  const other = standing!.save({ name: 'Once more', workflow_instance_id: run }).id;

  expect(() => standing!.remove([current])).toThrow('while it is the current step');
  expect(() => standing!.save({ is_current: 0 }, current)).toThrow('is the current step. Please mark another one instead.');
  // Marking the other step takes the mark from the first. The list below must then have exactly
  // one entry, so two current steps would fail as well as none.
  standing!.save({ is_current: 1 }, other);
  expect(standing!.list({ workflow_instance_id: run, is_current: 1 })).toMatchObject([{ id: other }]);
  expect(() => steps!.remove([start])).toThrow('while it is the start');
  // The start could not be deleted alone just above, but it goes together with its scheme.
  schemes!.remove([scheme]);
  expect(steps!.count({ workflow_scheme_id: scheme })).toBe(0);
  runs!.remove([run]);
  expect(standing!.count({ workflow_instance_id: run })).toBe(0);

  const items = server.records('Examples.RoomChange');
  const workflow_instance_id = runs!.save({}).id;
  // The run has no steps here. It is linked to the item when that is saved, and has to go when the
  // item is deleted.
  items.remove([items.save({ name: 'A wish', from_room: '1', move_date: '2099-01-01', workflow_instance_id }).id]);
  expect(runs!.count({ id: workflow_instance_id })).toBe(0);
});

test('an item stands on its step as that is called now, and has passed the others as they were called then', () => {
  const { server } = testServer({ seed: 'world' });
  const steps = server.records('Core.WorkflowStepScheme');
  for (const name of ['Requested', 'Approval']) steps.save({ name: `${name}, again` }, steps.first({ name })!.id);
  const names = server.records('Core.WorkflowStepInstance').list({ sort: 'id' });
  // The seeded run has passed two steps and stands on the third. Both "Requested" and "Approval"
  // were renamed, but the new name reaches just the current one.
  expect(names.map(({ name }) => name)).toEqual(['Requested', 'Room check', 'Approval, again']);
});

test('a rule stays with its transition when the step that the transition has left is deleted', () => {
  const { server } = testServer({ seed: 'world' });
  const [rules, transitions] = [server.records('Core.WorkflowRule'), server.records('Core.WorkflowTransitionScheme')];
  const { id: rule, step_scheme_id: former, transition_scheme_id: first } = rules.first({ name: 'Room is free' })!;
  const second = transitions.first({ name: 'Approve' })!.id;
  // The rule is taken from the first transition before the second gets it. It still came from the
  // step that is deleted next, so it would go too if its old step counted.
  transitions.save({ rule_id: null }, first);
  transitions.save({ rule_id: rule }, second);
  server.records('Core.WorkflowStepScheme').remove([former]);
  expect(rules.get(rule).transition_scheme_id).toBe(second);
});

test('a rule outlives a step that it names by mistake, and goes with the one that its transition leaves', () => {
  const { server } = testServer({ seed: 'world' });
  const [rules, steps] = [server.records('Core.WorkflowRule'), server.records('Core.WorkflowStepScheme')];
  const { id: rule, step_scheme_id: left } = rules.first({ name: 'Room is free' })!;
  const closed = steps.first({ name: 'Closed' })!.id;
  // The wrong step is stored on purpose. After that step is gone, the rule must name the step that
  // its transition leaves.
  rules.save({ step_scheme_id: closed }, rule);
  steps.remove([closed]);
  expect(rules.get(rule).step_scheme_id).toBe(left);
  steps.remove([left]);
  expect(rules.count({ id: rule })).toBe(0);
});
