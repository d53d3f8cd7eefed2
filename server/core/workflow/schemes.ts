import { entityOf, isOn } from '../../../src/lib/entity';
import type { Row } from '../../database';
import { bodyOf, isRecord } from '../../http/requests';
import { Problem } from '../../problem';
import type { Caller } from '../../records';
import type { Server } from '../../server';

const wholeTree = 'step_schemes.transition_from_schemes.rule';

/** Takes over the saves of a scheme: the ordinary ones know no temporary ids. */
export function serveSchemes(server: Server) {
  for (const address of Object.values(entityOf('Core.WorkflowScheme').urls)) {
    server.app.post(address, async c => c.json(saveScheme(server.callerOf(c), await bodyOf(c))));
    server.app.put(`${address}/:id`, async c => c.json(saveScheme(server.callerOf(c), await bodyOf(c), storedId(c.req.param('id')))));
  }
}

/** An expand that gives each row its scheme with steps, transitions and, for those who may read them, rules. */
export function expandScheme(rows: Row[], caller: Caller) {
  for (const row of rows.filter(({ workflow_scheme_id }) => workflow_scheme_id))
    row._workflow_scheme_id = caller.records('Core.WorkflowScheme').get(row.workflow_scheme_id, wholeTree);
}

/** Stores a scheme with its association, steps, transitions and rules, all or nothing. A list that was not sent stays as it is. */
export function saveScheme(caller: Caller, { _workflow_association_id: association, _step_schemes: steps, ...own }: Row, known?: string) {
  return caller.database.transaction(() => {
    const schemes = caller.records('Core.WorkflowScheme');
    const id = schemes.store(steps ? { ...own, step_schemes: undefined } : own, known);
    if (isRecord(association)) associate(caller, association, id);
    if (steps) saveSteps(caller, listed(steps), id);
    return schemes.get(id, `workflow_association|${wholeTree}`);
  });
}

function associate(caller: Caller, { id, feature_entity_name }: Row, workflow_scheme_id: number) {
  const associations = caller.records('Core.WorkflowAssociation');
  const present = storedId(id) ? associations.get(id) : associations.first({ feature_entity_name: String(feature_entity_name ?? '') });
  if (present?.workflow_scheme_id && present.workflow_scheme_id !== workflow_scheme_id)
    throw new Problem(409, 'Somebody else has made a workflow for this kind meanwhile. Please open it again.');
  associations.store({ feature_entity_name, workflow_scheme_id }, present?.id);
}

function saveSteps(caller: Caller, sent: readonly Row[], workflow_scheme_id: number) {
  if (sent.length && sent.filter(step => isOn(step.is_start)).length !== 1) throw new Problem(422, 'Please mark one step as the start.');
  const steps = caller.records('Core.WorkflowStepScheme');
  // The start takes its mark from the one that was it before.
  const ids = sent.map(({ id, name, description, is_start, automatic }) =>
    steps.store({ name, description, is_start: isOn(is_start) ? 1 : undefined, automatic, workflow_scheme_id }, storedId(id)),
  );
  const targets = new Map(sent.map((step, at) => [String(storedId(step.id) ?? step.temp_id), ids[at]!]));
  sent.forEach(({ _transition_from_schemes: transitions }, at) => {
    if (transitions) saveTransitions(caller, listed(transitions), ids[at]!, targets);
  });
  steps.remove(leftOut(steps.list({ workflow_scheme_id }), ids));
}

/** `targets` has the id of each step under the name by which the request knows it. */
function saveTransitions(caller: Caller, sent: readonly Row[], step_from_scheme_id: number, targets: ReadonlyMap<string, number>) {
  const transitions = caller.records('Core.WorkflowTransitionScheme');
  const ids = sent.map(({ id, name, description, step_to_scheme_id: target, _rule_id: rule }) => {
    const step_to_scheme_id = target && targets.get(String(target));
    if (!step_to_scheme_id) throw new Problem(422, `The transition "${name}" leads to no step of this scheme.`);
    const saved = transitions.store({ name, description, step_from_scheme_id, step_to_scheme_id }, storedId(id));
    if (isRecord(rule)) saveRule(caller, rule, saved, step_from_scheme_id);
    return saved;
  });
  transitions.remove(leftOut(transitions.list({ step_from_scheme_id }), ids));
}

function saveRule(caller: Caller, { name, xml, code }: Row, transition_scheme_id: number, step_scheme_id: number) {
  const rules = caller.records('Core.WorkflowRule');
  const present = rules.first({ transition_scheme_id });
  if (present || xml || code) rules.store({ name, xml, code, step_scheme_id, transition_scheme_id }, present?.id);
}

function listed(rows: unknown): Row[] {
  if (!Array.isArray(rows) || !rows.every(isRecord)) throw new Problem(400, 'A list of records was expected.');
  return rows;
}

const leftOut = (stored: readonly Row[], kept: readonly number[]) => stored.map(({ id }) => id).filter(id => !kept.includes(id));

/** Nothing for what marks a new record: no id, 0, or a temporary one such as "c12". */
const storedId = (id: unknown) => (id && !/^(0$|c)/.test(String(id as string)) ? String(id as string) : undefined);
