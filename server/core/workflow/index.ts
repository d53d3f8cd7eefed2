/*
 * Joins the workflow entities into one feature and sets the rules that keep a scheme and its runs
 * consistent when either is edited. Steps, transitions and workflow rules refer to each other, and
 * goesWith names the references whose owner takes a record along when it is deleted. The hooks
 * handle what that alone would get wrong: a step still in use, a lost start, or a rule listed
 * under the wrong step. Running workflows and items have their rules in their own modules.
 */
import type { ServerFeature } from '../../feature';
import { Problem } from '../../problem';
import { sql, tableOf } from '../../sql';
import { instanceRules } from './instances';
import { itemRules } from './items';
import { expandScheme, serveSchemes } from './schemes';

export { saveScheme } from './schemes';

const associations = () => tableOf('Core.WorkflowAssociation');

/** Schemes and their runs. This server keeps approvals, and asks nobody for one. */
export const workflow: ServerFeature = {
  routes: serveSchemes,
  everyEntity: itemRules,
  entities: {
    'Core.WorkflowScheme': {
      computed: {
        // A scheme with several associations shows the one with the lowest id, and one without any
        // shows null. The filter below matches any of them, not just the lowest.
        workflow_association_id: () =>
          sql`SELECT min(id) FROM ${associations()} WHERE workflow_scheme_id = ${tableOf('Core.WorkflowScheme')}.id`,
      },
      filters: { workflow_association_id: id => sql`id IN (SELECT workflow_scheme_id FROM ${associations()} WHERE id = ${Number(id)})` },
    },
    'Core.WorkflowAssociation': { expands: { workflow_scheme: expandScheme } },
    'Core.WorkflowStepScheme': {
      sort: 'id',
      // An item stands on the step as it is called now. What it has passed keeps its name.
      afterSave({ id, values: { name }, before }, { server }) {
        // A new step, a save that sends no name and an unchanged name leave nothing to pass on.
        if (!before || !name || name === before.name) return;
        const standing = server.records('Core.WorkflowStepInstance');
        for (const step of standing.list({ workflow_step_scheme_id: id, is_current: 1 })) standing.store({ name }, step.id);
      },
      // The checks come first and the rules are moved last, so a refused deletion has not moved
      // any rule.
      beforeDelete({ id, name, is_start, workflow_scheme_id }, { server }) {
        const steps = server.records('Core.WorkflowStepScheme');
        const isInUse = server.records('Core.WorkflowStepInstance').count({ workflow_step_scheme_id: id, is_current: 1 });
        if (isInUse) throw new Problem(409, `The step "${name}" cannot be deleted while an item stands on it.`);
        // The start may still go in two cases: when its scheme no longer exists, so that the first
        // count is 0, and when it is the last step, so that the second count is 1.
        const isNeeded =
          is_start && server.records('Core.WorkflowScheme').count({ id: workflow_scheme_id }) && steps.count({ workflow_scheme_id }) > 1;
        if (isNeeded) throw new Problem(409, `The step "${name}" cannot be deleted while it is the start. Please mark another one first.`);
        // A rule goes with its transition alone: without it the move would be free for all.
        const rules = server.records('Core.WorkflowRule');
        // Rules go with their step too, so one whose transition leaves another step is moved there
        // first. If step 5 is deleted and lists a rule for a transition from step 3, the rule gets
        // step_scheme_id 3. A rule whose transition leaves step 5 itself stays, as that transition
        // goes as well.
        for (const { id: rule, _transition_scheme_id: guarded } of rules.list({ step_scheme_id: id, expand: 'transition_scheme' }))
          if (guarded && guarded.step_from_scheme_id !== id) rules.store({ step_scheme_id: guarded.step_from_scheme_id }, rule);
      },
    },
    'Core.WorkflowTransitionScheme': {
      goesWith: ['step_from_scheme_id', 'step_to_scheme_id'],
      // The record is read again with both steps expanded, since a change may have sent only one
      // of them.
      afterSave({ id }, { server }) {
        const saved = server.records('Core.WorkflowTransitionScheme').get(id, 'step_from_scheme|step_to_scheme');
        if (saved._step_from_scheme_id.workflow_scheme_id !== saved._step_to_scheme_id.workflow_scheme_id)
          throw new Problem(422, `The transition "${saved.name}" leads to a step of another scheme.`);
        // Its rule is listed under the step that it leaves.
        const rules = server.records('Core.WorkflowRule');
        // When a transition is moved to start from another step, its rules follow, so they do not
        // go when the old step is deleted.
        for (const rule of rules.list({ transition_scheme_id: id })) rules.store({ step_scheme_id: saved.step_from_scheme_id }, rule.id);
      },
    },
    'Core.WorkflowRule': {
      outlivesOwner: true,
      goesWith: ['transition_scheme_id', 'step_scheme_id'],
    },
    'Core.WorkflowApproval': { goesWith: ['transition_scheme_id'] },
    'Core.WorkflowApprovalStatement': { goesWith: ['approval_id'] },
    'Core.WorkflowApprovalStatementEntity': { goesWith: ['approval_statement_id'] },
    'Core.WorkflowInstance': instanceRules,
    'Core.WorkflowStepInstance': {
      goesWith: ['workflow_instance_id'],
      // Once the workflow itself is gone the count is 0, so its current step can be deleted along
      // with it.
      beforeDelete({ name, is_current, workflow_instance_id }, { server }) {
        if (is_current && server.records('Core.WorkflowInstance').count({ id: workflow_instance_id }))
          throw new Problem(409, `"${name}" cannot be deleted while it is the current step of a workflow.`);
      },
    },
  },
};
