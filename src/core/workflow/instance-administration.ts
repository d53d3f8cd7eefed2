import type { AdminExtension } from '../../lib/admin';
import type { FormField } from '../../lib/controls';
import { pagedListOf, type RecordOf } from '../../lib/data';

type Run = RecordOf<'Core.WorkflowInstance'>;

const begun = new WeakSet<Run>();

/** A workflow that has begun stays with its scheme: from the step on which its item stands, no move of another one leads on. */
export default {
  async beforeForm(run, kind) {
    if (kind !== 'edit') return;
    const { state } = await pagedListOf('Core.WorkflowStepInstance', { pageSize: 1 }).fetch({ where: { workflow_instance_id: run.id } });
    if (state.totalRecords) begun.add(run);
  },
  fields: (run): { [key: string]: FormField } => (begun.has(run) ? { workflow_scheme_id: { readonly: true } } : {}),
} satisfies AdminExtension<Run>;
