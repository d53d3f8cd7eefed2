import { entity, many, number, one } from '../../../lib/entity';
import { stepApprovals } from './shared';

/** Somebody whom a statement names, by the id of a record of any kind. For administrators only. */
export const WorkflowApprovalStatementEntity = entity({
  display: 'foreign_key',
  titled: true,
  fields: {
    foreign_key: number(),
    step_instances: many('Core.WorkflowStepInstance', { through: 'Core.StepInstanceApprovalStatementEntity', label: 'Step Instance' }),
    step_instance_approval_statement_entitys: stepApprovals('step_instance_id'),
    approval_statement_id: one('Core.WorkflowApprovalStatement'),
  },
  local: {},
  admin: {
    columns: ['foreign_key', 'approval_statement_id'],
    filters: ['step_instances', 'approval_statement_id'],
    toldApartBy: ['approval_statement_id'],
    editCancel: false,
  },
});
