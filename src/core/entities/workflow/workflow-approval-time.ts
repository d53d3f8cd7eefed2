import { choice, entity, many, number } from '../../../lib/entity';
import { timeTypesEnum, workflowApprovalTimeActionEnum } from '../../values';

/** What is to happen when a statement has waited for some time. For administrators only. */
export const WorkflowApprovalTime = entity({
  titled: true,
  fields: {
    time_type: choice(timeTypesEnum, { controlOptions: { empty: 'Select a TimeType' } }),
    time: number({ pattern: 'digits' }),
    action: choice(workflowApprovalTimeActionEnum),
    /** Statements, whatever the name says. */
    workflow_approvals: many('Core.WorkflowApprovalStatement', {
      label: 'Workflow Approval',
      filter: 'workflow_approval_workflow_approval_time_id',
    }),
  },
  local: {},
  admin: { columns: ['action', 'time', 'time_type'], toldApartBy: ['time', 'time_type', 'workflow_approvals'], editCancel: false },
});
