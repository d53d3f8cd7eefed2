import { many, whileOffered } from '../../../lib/entity';

/** The options of a relation without which a record means nothing. */
export const needed = (label: string) => ({
  label,
  required: whileOffered('Core'),
  message: `Please select a ${label.replaceAll(' ', '')}`,
});

const flags = ['is_active', 'approved', 'rejected', 'rejected_reason'];
const flagIds = ['IsActive', 'Approved', 'Rejected', 'RejectedReason'].map(
  name => `CoreWorkflowStepInstanceApprovalStatementEntity${name}`,
);

/** The approvals of running steps as a table in a form. `pick` is the side that each new row chooses. */
export const stepApprovals = (pick: 'step_instance_id' | 'approval_statement_entity_id') =>
  many('Core.StepInstanceApprovalStatementEntity', {
    owned: true,
    label: 'Approvals',
    controlOptions: { pick, cellSettings: Object.fromEntries(flags.map((key, at) => [key, { fieldId: flagIds[at] }])) },
  });
