/*
 * Runs workflows through commands that arrive as ordinary saves of an instance. beforeSave decides
 * whether the save is allowed, and afterSave hands it to start or move, which enter a step by
 * storing a new step instance. What can happen next is always worked out from the current step by
 * movesOf, which pairs each transition with the verdict of its rule. The expansion uses the same
 * list to show the moves on offer, so display and check agree.
 */
import { compareIds } from '../../../src/lib/entity';
import type { Row } from '../../database';
import { Problem } from '../../problem';
import { rightsTo, type Caller, type Change, type EntityRules } from '../../records';
import type { Server } from '../../server';
import { itemOf } from './items';
import { expandScheme } from './schemes';
import { verdictOn } from './verdict';

/**
 * beforeSave tests a command against these keys, so a new command only has to be added here.
 */
const commands = new Map([
  ['start_workflow', start],
  ['update_workflow_status', move],
]);

export const instanceRules: EntityRules = {
  expands: {
    workflow(rows, caller) {
      expandScheme(rows, caller);
      // Moves whose rule fails or cannot be read are not offered, though move still finds them and
      // answers with the reason.
      for (const row of rows) {
        row._current_step_instance = currentStepOf(caller.server, row.id) ?? null;
        row._available_transitions = movesOf(caller.server, row.id)
          .filter(({ verdict }) => verdict === 'holds' || verdict === 'says nothing')
          .map(({ transition }) => transition);
      }
    },
  },

  // A save without a command needs a caller who may do anything. A command on an existing instance
  // loses its workflow_scheme_id, so that nobody can switch the scheme along with a move.
  beforeSave({ values, before }, caller) {
    if (values.command && !commands.has(values.command)) throw new Problem(422, `There is no command "${values.command}".`);
    if (!values.command && !caller.mayDoAnything) caller.refuse('change', 'Core.WorkflowInstance');
    if (values.command && before) delete values.workflow_scheme_id;
  },

  // Without a command the lookup gives undefined and nothing further happens.
  afterSave: (change, caller) => commands.get(change.values.command)?.(change, caller),

  beforeDelete(_, caller) {
    if (!caller.mayDoAnything) caller.refuse('delete', 'Core.WorkflowInstance');
  },
};

type Saved = Change & { id: number };

/**
 * No start step and two start steps are refused alike. The start is entered directly and not
 * through moveTo, so even an automatic start step is not left at once.
 */
function start({ id, values, before }: Saved, { server }: Caller) {
  if (before) throw new Problem(409, 'This workflow has been started already.');
  const starts = server.records('Core.WorkflowStepScheme').list({ workflow_scheme_id: values.workflow_scheme_id ?? 0, is_start: 1 });
  if (starts.length !== 1) throw new Problem(422, 'This workflow cannot be started: its scheme needs exactly one start step.');
  enter(server, id, starts[0]!);
}

function move({ id, values, sent }: Saved, caller: Caller) {
  const { server } = caller;
  const item = itemOf(server, id);
  if (!item) throw new Problem(409, 'This workflow belongs to no item.');
  // The right to move a workflow comes from the item it belongs to, not from the instance.
  if (!rightsTo(caller, item.entity, item.row.id)) caller.refuse('change', item.entity);

  const chosen = movesOf(server, id).find(({ transition }) => compareIds(transition.id, values.new_transition?.id));
  // The sender may say which step it saw. If the workflow has moved on since, the move is refused,
  // even if the same transition is possible again. A chosen move implies a current step, because
  // movesOf returns nothing without one.
  const seen = sent._current_step_instance?.id;
  if (!chosen || (seen && !compareIds(seen, currentStepOf(server, id)!.id)))
    throw new Problem(409, 'This move is no longer possible. Somebody else may have moved the workflow on.');
  const { transition, verdict } = chosen;
  if (verdict === 'fails') throw new Problem(422, `The rule of "${transition.name}" is not fulfilled.`);
  if (verdict === 'unreadable') throw new Problem(422, `The rule of "${transition.name}" cannot be read. Please tell an administrator.`);
  moveTo(server, id, transition._step_to_scheme_id);
}

/** An automatic step is left at once, by the first transition whose rule holds; but only once a move, or a circle would never end. */
function moveTo(server: Server, id: number, step: Row, passed: readonly number[] = []) {
  // The step has to be entered first, as movesOf starts from whatever step is current.
  enter(server, id, step);
  if (!step.automatic || passed.includes(step.id)) return;
  // A rule that says nothing is enough for a move by hand, but not for an automatic one. With
  // automatic steps A and B leading to each other, the path is A, B, A: on the second visit A is
  // in passed and the workflow rests there.
  const next = movesOf(server, id).find(({ verdict }) => verdict === 'holds');
  if (next) moveTo(server, id, next.transition._step_to_scheme_id, [...passed, step.id]);
}

/**
 * Name and description are copied from the step of the scheme, so the instance has its own.
 */
function enter(server: Server, workflow_instance_id: number, { id, name, description }: Row) {
  const step = { name, description, is_current: 1, workflow_step_scheme_id: id, workflow_instance_id };
  server.records('Core.WorkflowStepInstance').store(step);
}

const currentStepOf = (server: Server, workflow_instance_id: number) =>
  server.records('Core.WorkflowStepInstance').first({ workflow_instance_id, is_current: 1 });

/** The transitions that leave the current step, each with what its rule says of the item. */
function movesOf(server: Server, id: number) {
  // An instance that stands on no step has no moves, which makes move answer 409.
  const step_from_scheme_id = currentStepOf(server, id)?.workflow_step_scheme_id;
  if (!step_from_scheme_id) return [];
  // Without an item, rules are judged against an empty row. The rule itself is taken out of each
  // transition below, so it is not sent along with the available moves.
  const item = itemOf(server, id)?.row ?? {};
  return server
    .records('Core.WorkflowTransitionScheme')
    .list({ step_from_scheme_id, expand: 'rule|step_to_scheme', sort: 'id' })
    .map(({ _rule_id: rule, ...transition }) => ({ transition, verdict: verdictOn(rule?.xml, item) }));
}
