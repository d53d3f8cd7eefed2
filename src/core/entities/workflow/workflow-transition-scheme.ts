import { entity, one, text } from '../../../lib/entity';

/** A move from one step to another, which a rule and an approval may guard. Whoever may read the scheme may read it. */
export const WorkflowTransitionScheme = entity({
  display: 'name',
  fields: {
    name: text({ required: true }),
    description: text(),
    rule_id: one('Core.WorkflowRule', { far: 'transition_scheme_id' }),
    approval_id: one('Core.WorkflowApproval', { far: 'transition_scheme_id' }),
    step_from_scheme_id: one('Core.WorkflowStepScheme', { required: true, far: 'transition_from_schemes' }),
    step_to_scheme_id: one('Core.WorkflowStepScheme', { required: true, far: 'transition_to_schemes' }),
  },
  local: {},
  admin: {
    columns: ['name', 'step_from_scheme_id', 'step_to_scheme_id'],
    filters: ['rule_id', 'approval_id', 'step_from_scheme_id', 'step_to_scheme_id'],
    toldApartBy: ['step_from_scheme_id'],
    editCancel: false,
  },
});
