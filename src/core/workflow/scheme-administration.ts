// For forms that stand in the place of the generated ones of a scheme.
import { formFieldsOf, References, type Administration } from '../../lib/admin';
import { fieldView } from '../../lib/controls';
import type { EntityList, RecordOf } from '../../lib/data';
import type { Region } from '../../lib/views';

const key = 'transition_from_schemes';

/** Shows the transitions that leave a step, to be edited and saved with it. `collection` has the steps that they may lead to. */
export async function showEditTransactionsView(
  view: { transitionsField: Pick<Region, 'show'> },
  step: RecordOf<'Core.WorkflowStepScheme'>,
  { collection }: { collection: EntityList<'Core.WorkflowStepScheme'> },
) {
  // Begun as an empty list, they would replace the stored ones.
  if (step.id && !step.related(key)) {
    const stored = await step.another({ id: step.id }).fetch({ expand: [key] });
    step.set({ [`_${key}`]: stored.related(key) ?? [] }, { fromServer: true });
  }
  const usual = formFieldsOf(step.entity, [key], { kind: 'edit', references: new References({}) })[key];
  const fieldId = `WorkflowTransitionSchemes${step.cid}`;
  view.transitionsField.show(fieldView(step, key, { ...usual, fieldId, cellSettings: { step_to_scheme_id: { options: collection } } }));
}

/** Shows the scheme that is being edited again, as it is stored. */
export function editWorkflowStepScheme({ tile }: Pick<Administration, 'tile'>) {
  tile.navigate(tile.route, { replace: true });
}
