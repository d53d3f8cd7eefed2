import { entity, many, one, text } from '../../../lib/entity';
import { needed } from './shared';

/** Who has to agree to a transition. For administrators only. */
export const WorkflowApproval = entity({
  fields: {
    name: text(),
    // Not required: a statement names its approval, so neither could be made first.
    approval_statements: many('Core.WorkflowApprovalStatement', { label: 'Approval Statement', control: 'PepperBox' }),
    transition_scheme_id: one('Core.WorkflowTransitionScheme', { ...needed('Transition Scheme'), far: 'approval_id' }),
  },
  local: {},
  admin: { columns: ['name', 'transition_scheme_id'], toldApartBy: ['transition_scheme_id'], editCancel: false },
});
