import puzzle from '@tabler/icons/outline/puzzle.svg?raw';
import { nothing } from 'lit-html';
import { config } from '../../config';
import { ComboBox, control } from '../../controls';
import { recordOf } from '../../data';
import { busy, LightboxRegion, touch } from '../../views';
import { keyOf, type Step, type Steps, type Transition } from '../records';
import type { Variant } from '../variants';
import { nameColumns, roundButton, Rows } from './rows';
import { WorkflowTransitionRules } from './rule';

interface Options {
  step: Step;
  /** All steps of the scheme. */
  steps: Steps;
  kind: string;
  variant: Variant;
}

/** The transitions that leave one step. */
export class TransitionTable extends Rows<Transition, Options> {
  static override className = 'scheme-rows transitions';

  protected readonly legend = 'Transition from schemes';
  protected readonly columns = {
    ...nameColumns('transition'),
    step_to_scheme_id: {
      control: TargetBox,
      label: 'Step to scheme',
      tooltip: 'The Step to scheme for your workflow transition scheme',
      empty: 'Select a Step to scheme',
      required: true,
      options: this.options.steps,
      valueField: keyOf,
    },
  };

  protected blank() {
    return recordOf('Core.WorkflowTransitionScheme');
  }

  /** A chosen target is not checked: it may be a temporary id. */
  protected lifted(transition: Transition) {
    const needsTarget = this.options.variant.checksTarget && !transition.get('step_to_scheme_id');
    return needsTarget ? ['step_from_scheme_id'] : ['step_from_scheme_id', 'step_to_scheme_id'];
  }

  /** The app has no block editor. */
  protected command(transition: Transition) {
    return config.isApp ? nothing : roundButton('Edit transition rules', puzzle, '', event => busy(event, () => this.editRow(transition)));
  }

  private async editRow(model: Transition) {
    const { step, kind, variant } = this.options;
    await fetchRule(model);
    if (this.isDestroyed) return;
    const size = { width: '90%', maxWidth: 750 };
    // Only its own buttons close it: Escape and a press beside it also close the menus of the blocks.
    const waysOut = { overlayClose: false, escKey: false, closeButton: false };
    const editor = new WorkflowTransitionRules({ model, step, kind, toolbox: variant.toolbox });
    this.listenTo(editor, 'saved', () => touch(this.el)); // It stands in a dialog, outside the form that sends its rule.
    LightboxRegion.show(editor, { label: 'New Transition Rule', ...size, ...waysOut });
  }
}

/** Chooses among the steps as they are now, saved or not. */
const TargetBox = control('ComboBox', {
  ...ComboBox.definition,
  start: field => void field.listenTo(field.options.options as Steps, 'change:name', field.redraw),
  write: (key, { options }) => ({ step_to_scheme_id: key || null, _step_to_scheme_id: (options.options as Steps).get(key) ?? null }),
});

/** A stored rule that did not come with its transition would be replaced unseen. */
async function fetchRule(transition: Transition) {
  if (transition.isNew() || transition.related('rule_id')) return;
  const stored = await recordOf('Core.WorkflowTransitionScheme', { id: transition.id }).fetch({ expand: ['rule_id'] });
  const rule = stored.related('rule_id');
  if (rule?.id) transition.set({ _rule_id: rule });
}
