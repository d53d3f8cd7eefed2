import type { AdminExtension } from '../../lib/admin';
import type { FormField } from '../../lib/controls';
import type { RecordOf } from '../../lib/data';

/** A step with moves stays in its scheme: they would lead from one scheme to another, and no item could follow them. */
export default {
  fields(step): { [key: string]: FormField } {
    const hasMoves = [step.get('transition_from_schemes'), step.get('transition_to_schemes')].some(moves => moves?.length);
    return hasMoves ? { workflow_scheme_id: { readonly: true } } : {};
  },
} satisfies AdminExtension<RecordOf<'Core.WorkflowStepScheme'>>;
