import { entity, longText, many, one, text } from '../../../lib/entity';
import { recordVersion } from '../../record-version';

/** The design of a workflow: its steps, and through them its transitions. For administrators, and whom a host lets read it. */
export const WorkflowScheme = entity({
  display: 'name',
  fields: {
    name: text({ required: true }),
    description: longText(),
    step_schemes: many('Core.WorkflowStepScheme', {
      owned: true,
      controlOptions: {
        cells: ['name', 'description', 'is_start'],
        cellSettings: {
          description: { control: 'TextField' },
          is_start: { label: 'Start', tooltip: 'This Step is the entry point of the workflow' },
        },
      },
    }),
    workflow_instances: many('Core.WorkflowInstance', { label: 'Workflow instance' }),
    workflow_association_id: one('Core.WorkflowAssociation', { computed: 'here', far: false }),
    _version: recordVersion,
  },
  local: {},
  admin: { columns: ['name', 'description'], formExpand: ['step_schemes'], editCancel: false },
});
