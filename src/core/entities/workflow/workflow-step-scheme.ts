/*
 * Describes a step and ties it to its scheme, its transitions, its rules and its running
 * instances. A transition joins two steps, so it appears from both ends: one from A to B is in A's
 * transition_from_schemes and in B's transition_to_schemes. Just the leaving side is owned, so a
 * transition is edited with the step it starts from. The start is unique within
 * workflow_scheme_id, so two schemes can each have their own.
 */
import { entity, flag, longText, many, one, text } from '../../../lib/entity';

/** One step of a scheme. Whoever may read the scheme may read it. */
export const WorkflowStepScheme = entity({
  display: 'name',
  unique: { is_start: { says: 'is the start', within: 'workflow_scheme_id' } },
  fields: {
    name: text({ required: true }),
    description: longText(),
    is_start: flag({ initial: 0, label: 'Is Start' }),
    automatic: flag({ initial: 0 }),
    transition_from_schemes: many('Core.WorkflowTransitionScheme', {
      owned: true,
      far: 'step_from_scheme_id',
      controlOptions: { cells: ['name', 'description', 'step_to_scheme_id'] },
    }),
    transition_to_schemes: many('Core.WorkflowTransitionScheme', { far: 'step_to_scheme_id' }),
    step_instances: many('Core.WorkflowStepInstance', { label: 'Step instance' }),
    rules: many('Core.WorkflowRule', { label: 'Rule', control: 'PepperBox' }),
    workflow_scheme_id: one('Core.WorkflowScheme', { required: true, label: 'Workflow scheme' }),
    /** What transitions call the step until it is saved. */
    temp_id: text({ transient: true, control: false }),
  },
  local: {},
  admin: {
    columns: ['name', 'workflow_scheme_id', 'is_start', 'automatic'],
    filters: [
      {
        CoreWorkflowStepScheme_transition_from_scheme_id: one('Core.WorkflowTransitionScheme', { label: 'Transition from scheme' }),
        CoreWorkflowStepScheme_transition_to_scheme_id: one('Core.WorkflowTransitionScheme', { label: 'Transition to scheme' }),
      },
      'step_instances',
      'rules',
      'workflow_scheme_id',
    ],
    expand: ['transition_from_schemes', 'transition_to_schemes'],
    toldApartBy: ['workflow_scheme_id'],
    // Loaded through a function, so that evaluating the entity does not pull in the
    // administration's code.
    extension: () => import('../../workflow/step-administration'),
    editCancel: false,
  },
});
