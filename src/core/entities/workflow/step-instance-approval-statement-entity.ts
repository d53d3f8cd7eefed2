import { entity, flag, one, text } from '../../../lib/entity';

/** What somebody whom a statement names has said at one running step. For administrators only. */
export const StepInstanceApprovalStatementEntity = entity({
  label: 'Workflow Step Instance Approval Statement Entity',
  fields: {
    step_instance_id: one('Core.WorkflowStepInstance', { label: 'Step Instance' }),
    approval_statement_entity_id: one('Core.WorkflowApprovalStatementEntity', { label: 'Approval Statement Entity' }),
    is_active: flag({ initial: 0, label: 'Is Active' }),
    approved: flag({ initial: 0 }),
    rejected: flag({ initial: 0 }),
    rejected_reason: text({ label: 'Rejected Reason' }),
  },
  local: { remote: false, sequence: 0 },
  admin: false,
});
