import { entity, flag, longText, many, one, text } from '../../../lib/entity';
import { stepApprovals } from './shared';

/** A step on which an instance stands, or has stood. For administrators, and whom a host lets read it. */
export const WorkflowStepInstance = entity({
  display: 'name',
  unique: { is_current: { says: 'is the current step', within: 'workflow_instance_id' } },
  fields: {
    name: text({ tip: false }),
    description: longText({ tip: false }),
    is_current: flag({ initial: 0, label: 'Is Current' }),
    approval_statement_entitys: many('Core.WorkflowApprovalStatementEntity', {
      through: 'Core.StepInstanceApprovalStatementEntity',
      label: 'Approval Statement Entity',
    }),
    step_instance_approval_statement_entitys: stepApprovals('approval_statement_entity_id'),
    // A run makes its steps itself. Taken out of it by hand, the current one would leave the item without a way on.
    workflow_step_scheme_id: one('Core.WorkflowStepScheme', { control: false }),
    workflow_instance_id: one('Core.WorkflowInstance', { control: false, far: 'workflow_step_instances' }),
  },
  local: {},
  admin: {
    columns: ['name', 'workflow_instance_id', 'is_current'],
    toldApartBy: ['workflow_instance_id', 'created'],
    filters: ['approval_statement_entitys', 'workflow_step_scheme_id', 'workflow_instance_id', 'is_current'],
    formExpand: ['approval_statement_entitys'],
    editCancel: false,
  },
});
