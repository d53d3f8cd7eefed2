/*
 * Saves a workflow scheme for room changes, starts it for the first change and sets up an approval
 * by two parties. The scheme's rule is written twice, as XML blocks built by the small helpers and
 * as code. Order matters throughout: the scheme must exist before an instance, the room change
 * must be linked and filled in before the workflow moves, and the approval attaches to the step
 * reached by then.
 */
import { saveScheme } from '../../core/workflow';
import type { Seed } from '../../seed/seed';

/**
 * Extra attributes are appended as they are, so they must bring their own leading space.
 */
const block = (type: string, inside: string, more = '') => `<block type="${type}"${more}>${inside}</block>`;
const field = (name: string, value: string | number) => `<field name="${name}">${value}</field>`;
const sides = (operator: string, a: string, b: string) =>
  `${field('OP', operator)}<value name="A">${a}</value><value name="B">${b}</value>`;
const compare = (name: string, operator: string, limit: number) =>
  block('logic_compare', sides(operator, block('workflow_attribute', field('NAME', name)), block('math_number', field('NUM', limit))));
const both = (a: string, b: string) => block('logic_operation', sides('AND', a, b), ' inline="false"');

/**
 * Mirrors the code below, so change both together. The second room change has 1 free room and 21
 * days of notice, but 180 in rent owing is not 0, so it fails.
 */
const condition = both(compare('free_rooms', 'GT', 0), both(compare('days_of_notice', 'GT', 7), compare('rent_owing', 'EQ', 0)));
const roomIsFree = {
  name: 'Room is free',
  xml: `<xml>${block('workflow_controls_if', `<value name="IF">${condition}</value>`, ' x="24" y="24"')}</xml>`,
  code: `if (!($entity['free_rooms'] > 0 && $entity['days_of_notice'] > 7 && $entity['rent_owing'] == 0)) {\n  return false;\n}\nreturn true;\n`,
};

/**
 * The target is given by the step's name, which works because each step uses its name as temp_id
 * as well. Renaming a step means renaming it in the transitions too.
 */
const to = (step_to_scheme_id: string, name: string, more = {}) => ({ step_to_scheme_id, name, ...more });
const step = (name: string, description: string, transitions: object[], more = {}) => ({
  temp_id: name,
  name,
  description,
  _transition_from_schemes: transitions,
  ...more,
});

const steps = [
  step('Requested', 'A resident asks for another room', [to('Room check', 'Hand in'), to('Closed', 'Withdraw')], { is_start: 1 }),
  step(
    'Room check',
    'Is a fitting room free?',
    [
      to('Approval', 'Room is free', { description: 'Notice given, rent paid', _rule_id: roomIsFree }),
      to('Closed', 'House is full', { description: 'Nothing this term' }),
    ],
    { automatic: 1 },
  ),
  step('Approval', 'The property manager decides', [
    to('Key handover', 'Approve'),
    to('Requested', 'Ask for more'),
    to('Closed', 'Decline'),
  ]),
  step('Key handover', 'Old key back, new key out', [to('Closed', 'Moved in')]),
  step('Closed', 'Nothing is left to do', []),
];

/** The scheme of room changes. The first one has got as far as its approval; the second owes rent. */
export function seedWorkflow(seed: Seed) {
  const { server } = seed;
  const { id: workflow_scheme_id, name } = saveScheme(server.system, {
    name: 'Room change',
    description: 'From a resident’s wish to the key of the new room.',
    _workflow_association_id: { feature_entity_name: 'Examples.ExamplesRoomChange' },
    _step_schemes: steps,
  });
  // Looks up by name alone, so a name used here must be unique among transitions. "Closed" as a
  // target is shared, but "Hand in" and "Approve" each occur once.
  const transition = (name: string) => server.records('Core.WorkflowTransitionScheme').first({ name })!;
  const [first, second] = server.records('Examples.RoomChange').list({ sort: 'id' });

  const instance = seed.save('Core.WorkflowInstance', { name, workflow_scheme_id, command: 'start_workflow' });
  // Comes before "Hand in", because the step that follows is automatic and its rule asks for free
  // rooms.
  seed.save('Examples.RoomChange', { free_rooms: 2, workflow_instance_id: instance.id }, first!.id);
  seed.save('Examples.RoomChange', { free_rooms: 1, rent_owing: 180 }, second!.id);
  seed.save('Core.WorkflowInstance', { command: 'update_workflow_status', new_transition: transition('Hand in') }, instance.id);
  seedApproval(seed, transition('Approve').id);
}

function seedApproval(seed: Seed, transition_scheme_id: number) {
  const { server } = seed;
  const approval_id = seed.insert('Core.WorkflowApproval', { name: 'The house agrees', transition_scheme_id });
  const reminder = seed.insert('Core.WorkflowApprovalTime', { time: 2, time_type: 'days', action: 'remind' });
  // Takes the first current step it finds, which is the right one as long as only one workflow has
  // been started.
  const step_instances = [server.records('Core.WorkflowStepInstance').first({ is_current: 1 })!.id];
  const deciders = { 'Property manager': 'staff@example.com', 'Head office': 'corporate@example.com' };
  // The order starts at 1: the property manager is 1 and the head office 2. Both statements share
  // one reminder, and each names a user who must already exist.
  Object.entries(deciders).forEach(([type, email], index) => {
    const statement = { type, quantity: 1, order: index + 1, approval_id, workflow_approval_times: [reminder] };
    const approval_statement_id = seed.insert('Core.WorkflowApprovalStatement', statement);
    const foreign_key = server.records('Core.User').first({ email })!.id;
    seed.insert('Core.WorkflowApprovalStatementEntity', { foreign_key, approval_statement_id, step_instances });
  });
}
