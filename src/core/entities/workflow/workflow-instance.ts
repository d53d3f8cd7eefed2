import { entity, json, longText, many, one, text } from '../../../lib/entity';

/** One run of a scheme. The item that runs it points here. For administrators, and whom a host lets start and move it. */
export const WorkflowInstance = entity({
  display: 'name',
  fields: {
    name: text(),
    description: longText(),
    workflow_step_instances: many('Core.WorkflowStepInstance', { label: 'Workflow step instance' }),
    workflow_scheme_id: one('Core.WorkflowScheme', { keeps: 'items follow it' }),
    // These two come with the expand "workflow".
    current_step_instance: one('Core.WorkflowStepInstance', { computed: true, far: false, expand: 'workflow' }),
    available_transitions: many('Core.WorkflowTransitionScheme', { computed: true, far: false }),
    /** "start_workflow", or "update_workflow_status" together with the `new_transition`. */
    command: text({ transient: true, control: false }),
    new_transition: json<{ id: unknown }>({ transient: true }),
  },
  local: {},
  admin: {
    columns: ['name', 'description', 'workflow_scheme_id', { key: 'current_step_instance.name', label: 'Current step' }],
    toldApartBy: ['current_step_instance.name', 'created'],
    filters: ['workflow_step_instances', 'workflow_scheme_id'],
    formExpand: ['current_step_instance'],
    extension: () => import('../../workflow/instance-administration'),
    editCancel: false,
  },
});
