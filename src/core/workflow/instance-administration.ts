import type { AdminExtension } from '../../lib/admin';
import type { FormField } from '../../lib/controls';
import type { RecordOf } from '../../lib/data';

/** A workflow that has begun stays with its scheme: from the step on which its item stands, no move of another one leads on. */
export default {
  fields(run): { [key: string]: FormField } {
    return run.related('current_step_instance') ? { workflow_scheme_id: { readonly: true } } : {};
  },
} satisfies AdminExtension<RecordOf<'Core.WorkflowInstance'>>;
