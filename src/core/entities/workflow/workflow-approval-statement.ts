import { entity, many, number, one, text } from '../../../lib/entity';

/** One demand of an approval, such as "one of these two people". For administrators only. */
export const WorkflowApprovalStatement = entity({
  display: 'type',
  fields: {
    type: text(),
    quantity: number(),
    order: number({ control: false }),
    approval_statement_entitys: many('Core.WorkflowApprovalStatementEntity', { label: 'Approval Statement Entity', control: 'PepperBox' }),
    workflow_approval_times: many('Core.WorkflowApprovalTime', { label: 'Workflow Approval Time' }),
    approval_id: one('Core.WorkflowApproval'),
  },
  local: {},
  admin: {
    columns: ['type', 'quantity', 'approval_id'],
    toldApartBy: ['approval_id'],
    filters: ['approval_statement_entitys', 'workflow_approval_times', 'approval_id'],
    ordering: { by: 'order', within: ['approval_id'], shows: 'quantity' },
    editCancel: false,
  },
});
