import { many, whileOffered } from '../../../lib/entity';

/** The options of a relation without which a record means nothing. */
export const needed = (label: string) => ({
  label,
  required: whileOffered('Core'),
  message: `Please select a ${label.replaceAll(' ', '')}`,
});

const cell = (id: string) => ({ fieldId: `CoreWorkflowStepInstanceApprovalStatementEntity${id}` });
const cellSettings = {
  step_instance_id: cell('StepInstance'),
  approval_statement_entity_id: cell('ApprovalStatementEntityId'),
  is_active: cell('IsActive'),
  approved: cell('Approved'),
  rejected: cell('Rejected'),
  rejected_reason: cell('RejectedReason'),
};

/** The approvals of running steps as a table in a form. `pick` is the side that each new row chooses. */
export const stepApprovals = (pick: 'step_instance_id' | 'approval_statement_entity_id') =>
  many('Core.StepInstanceApprovalStatementEntity', {
    owned: true,
    control: false,
    label: 'Approvals',
    controlOptions: { pick, cellSettings },
  });
