import { entity, flag, one, text } from '../../../lib/entity';

/** What somebody whom a statement names has said at one running step. For administrators only. */
export const StepInstanceApprovalStatementEntity = entity({
  label: 'Workflow Step Instance Approval Statement Entity',
  titled: true,
  fields: {
    step_instance_id: one('Core.WorkflowStepInstance'),
    approval_statement_entity_id: one('Core.WorkflowApprovalStatementEntity'),
    is_active: flag({ initial: 0 }),
    approved: flag({ initial: 0 }),
    rejected: flag({ initial: 0 }),
    rejected_reason: text(),
  },
  local: { remote: false, sequence: 0 },
  admin: false,
});
