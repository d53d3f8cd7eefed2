/*
 * Sets who may read and write the workflow records, guards some fields of a room change, and seeds
 * two staff pages and a workflow. Both pages hold the same tile and differ in its variant. The
 * computed days of notice count from the day a change was created to its move date, and the seeded
 * workflow's rule tests them.
 */
import { isEmployee } from '../../corvanta/person';
import type { Host } from '../host';
import { seedWorkflow } from './seed';

const pages = [
  { variant: 'Front', name: 'Workflow', slug: 'examples/workflow' },
  { variant: 'Administration', name: 'Workflow administration', slug: 'examples/workflow-admin' },
];

/**
 * Shared by the scheme and step records, which employees can read but get no write access to here.
 */
const staffRead = { access: { read: ['employee'] } };

export const workflow: Host = {
  name: 'Workflow',
  about: 'Staff start the workflow of a room change and move it on. Administrators design its steps, transitions and rules.',
  links: [
    { text: 'Move a room change (staff)', address: '/examples/workflow' },
    { text: 'The same, offering only the moves that the rules allow', address: '/examples/workflow-admin' },
    { text: 'Design the scheme', address: '/examples/workflow#workflow/editscheme', isForAdministrators: true },
    { text: 'The same, in the administration variant', address: '/examples/workflow-admin#workflow/editscheme', isForAdministrators: true },
  ],
  entities: {
    'Core.WorkflowScheme': staffRead,
    'Core.WorkflowStepScheme': staffRead,
    'Core.WorkflowTransitionScheme': staffRead,
    'Core.WorkflowStepInstance': staffRead,
    'Core.WorkflowInstance': { access: { read: ['employee'], write: { employee: 'all' } } },
    'Examples.RoomChange': {
      computed: { days_of_notice: 'CAST(julianday(move_date) - julianday(date(created)) AS INTEGER)' },
      // Residents may change their own wish, but not its workflow, nor what the rules ask about it.
      beforeSave({ values }, { person, mayDoAnything }) {
        // The fields are dropped from the values without an error, so the rest of a resident's
        // edit still goes through. The first test comes before the person is looked at.
        if (!mayDoAnything && !isEmployee(person!))
          for (const key of ['free_rooms', 'rent_owing', 'workflow_instance_id']) delete values[key];
      },
    },
  },
  seed(seed) {
    for (const { variant, ...page } of pages)
      seed.page({ ...page, show: 0, security_scheme: 'staff' }, [{ tile: 'Examples.RoomChangeWorkflowTile', settings: { variant } }]);
    seedWorkflow(seed);
  },
};
