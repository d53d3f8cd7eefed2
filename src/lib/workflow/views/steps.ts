import split from '@tabler/icons/outline/arrows-split-2.svg?raw';
import { html } from 'lit-html';
import { listOf, recordOf } from '../../data';
import { compareIds, isOn } from '../../entity';
import { icon } from '../../views';
import { keyOf, transitionsOf, type Step, type Steps } from '../records';
import { newTempId, type Variant } from '../variants';
import { nameColumns, Rows } from './rows';
import { TransitionTable } from './transitions';

interface Options {
  collection: Steps;
  kind: string;
  variant: Variant;
}

/** The steps of a scheme. The transitions of one step at a time are open under its row. */
export class StepTable extends Rows<Step, Options> {
  static override className = 'card scheme-rows steps';

  protected readonly legend = 'Step schemes';
  protected readonly columns = {
    ...nameColumns('step'),
    is_start: { label: 'Start', tooltip: 'This Step is the entry point of the workflow', inputFirst: true },
    automatic: { label: 'Auto', tooltip: 'If the rules are fullfilled, the transition is automatic', inputFirst: true },
  };
  private open?: { step: Step; table: TransitionTable };

  constructor(options: Options) {
    super(options);
    this.listenTo(options.collection, 'change:is_start', this.keepOneStart);
  }

  override addTyped() {
    return super.addTyped() && (this.open?.table.addTyped() ?? true);
  }

  /** Opens the first step below which a transition still lacks something: its marks could not be seen. */
  showRefused() {
    const lacksName = (step: Step) => transitionsOf(step).models.some(transition => !transition.get('name'));
    const step = this.options.collection.models.find(lacksName);
    if (step && this.open?.step !== step) this.toggleTransitions(step);
  }

  protected blank() {
    const { variant, collection } = this.options;
    const is_start = variant.presetsStart && !collection.length ? 1 : 0;
    return recordOf('Core.WorkflowStepScheme', { is_start, temp_id: newTempId() });
  }

  protected lifted() {
    return ['workflow_scheme_id'];
  }

  protected command(step: Step) {
    return html`<button type="button" class="round" aria-label="Edit Transitions" title="Edit Transitions"
      aria-expanded=${this.open?.step === step} @click=${() => this.toggleTransitions(step)}>${icon(split)}</button>`;
  }

  protected override below(step: Step) {
    const { open } = this;
    return open?.step === step ? this.place(open.table, () => open.table) : undefined;
  }

  protected override added(step: Step) {
    this.keepOneStart(step);
  }

  protected override async reasonToStay(step: Step) {
    const where = { workflow_step_scheme_id: step.id, is_current: 1 };
    // Where the question fails, the save itself tells what is wrong.
    const standing = await listOf('Core.WorkflowStepInstance')
      .fetch({ where })
      .catch(() => undefined);
    const isInUse = standing?.models.some(
      ({ attributes }) => isOn(attributes.is_current) && compareIds(attributes.workflow_step_scheme_id, step.id),
    );
    if (isInUse) return `The step "${step.text('name')}" cannot be deleted while an item stands on it.`;
  }

  /** The transitions that leave a step go with it, and so do those that lead to it. */
  protected override goingWith(gone: Step) {
    return this.options.collection.models.flatMap(step => {
      const transitions = step.related('transition_from_schemes')?.models ?? [];
      return transitions.filter(transition => step === gone || compareIds(transition.get('step_to_scheme_id'), keyOf(gone)));
    });
  }

  protected override removed(gone: Step) {
    if (this.open?.step === gone) this.open = undefined;
    const going = this.goingWith(gone);
    for (const step of this.options.collection.models) step.related('transition_from_schemes')?.remove(going);
  }

  private toggleTransitions(step: Step) {
    const { collection: steps, kind, variant } = this.options;
    const closes = this.open?.step === step;
    // A transition that was only typed would go with its table. One that cannot be added yet keeps it open.
    if (this.open?.table.addTyped() === false) return;
    this.open = closes ? undefined : { step, table: new TransitionTable({ collection: transitionsOf(step), step, steps, kind, variant }) };
    this.render().trigger('trigger:showEditTransitions', step);
  }

  private keepOneStart(latest: Step) {
    if (!latest.get('is_start')) return;
    const isChosenHere = (step: Step) => step.changedKeys().includes('is_start');
    const others = this.options.collection.models.filter(step => step !== latest && step.get('is_start'));
    // A colleague's choice arrives with the save, and gives way to one that was made here.
    const givesWay = !isChosenHere(latest) && others.some(isChosenHere);
    for (const step of givesWay ? [latest] : others) step.set({ is_start: 0 });
  }
}
