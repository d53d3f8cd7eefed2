/*
 * Edits the rule of a transition in a block workspace inside a form. The workspace opens
 * asynchronously, and the form is then drawn again so that Save becomes usable. On submit the form
 * sends nothing itself: its event leads to `onSave`, which puts the name, the blocks and their
 * code into the transition.
 */
import { html, nothing } from 'lit-html';
import { openWorkspace, type Workspace } from '../../../platform/blocks';
import { Form } from '../../controls';
import { draft, recordOf } from '../../data';
import { allEntities, text } from '../../entity';
import { confirm, LightboxRegion, View, Widget } from '../../views';
import type { Step, Transition } from '../records';

interface Options {
  model: Transition;
  /** The step that the transition leaves. */
  step: Step;
  /** The kind whose fields the rule can ask about. */
  kind: string;
  toolbox: readonly string[];
}

/** The rule of one transition, built from blocks. Save writes it into the transition, which is sent with its scheme, and raises "saved". */
export class WorkflowTransitionRules extends View<Options> {
  static override className = 'rule-editor';
  static override redrawOn = {};

  /**
   * Undefined until the blocks have opened. Save is disabled for that long, and the `!` in the
   * submit steps relies on it.
   */
  private workspace?: Workspace;
  /**
   * A record of its own, so a name typed here does not reach the transition if the user cancels.
   */
  private readonly named = draft(
    'CoreWorkflowTransitionRule',
    { fields: { name: text({ required: true }) } },
    { name: this.model.get('name') },
  );

  override template() {
    return this.place('form', () => this.form());
  }

  private form() {
    const form = new Form({
      model: this.named,
      formId: 'CoreWorkflowTransitionRule',
      saveLabel: false,
      cancelLabel: false,
      content: own => html`
        <header>
          <h2>New Transition Rule</h2>
          <span class="button-group">
            <button class="button veska-submit-button" ?disabled=${!this.workspace}>Save Rule</button>
            <button type="button" class="button quiet" @click=${LightboxRegion.close}>Cancel</button>
          </span>
        </header>
        ${own.field('name', { placeholder: 'Name', tooltip: 'The Name for your workflow transition rule' })}
        ${this.workspace?.hasLostBlocks ? html`<p class="form-errors" role="alert">The stored rule could not be read, or not all of it.</p>` : nothing}
        <div class="rule-workspace">${own.place('blocks', () => this.blocks(own))}</div>`,
      // Without lost blocks this is true at once; otherwise the answer to the question decides,
      // because saving overwrites the blocks that could not be read.
      beforeSubmit: () => !this.workspace!.hasLostBlocks || confirm('Replace the stored rule, which could not be read?', { warning: true }),
      save: false,
    });
    this.listenTo(form, 'trigger:formSubmit', this.onSave);
    return form;
  }

  private blocks(form: { render(): unknown }) {
    const { model, kind, toolbox } = this.options;
    return new Widget<void>(undefined, async el => {
      // Must be assigned before the form is drawn again, since the button and the warning both
      // read it.
      this.workspace = await openWorkspace(el, { toolbox, attributes: attributesOf(kind), xml: model.related('rule_id')?.get('xml') });
      form.render();
      return this.workspace;
    });
  }

  private onSave() {
    const { model, step } = this.options;
    const name = this.named.get('name');
    // The xml is what the editor opens from next time, so it has to be stored along with the code.
    const written = { xml: this.workspace!.toXml(), code: this.workspace!.toCode() };
    // A rule that is already there stays the same record and takes the new contents; a new one is
    // made only where the transition has none.
    const rule = model.related('rule_id') ?? recordOf('Core.WorkflowRule', { name, _step_scheme_id: step });
    model.set({ name, _rule_id: rule.set(written) });
    this.trigger('saved');
    LightboxRegion.close();
  }
}

/** The fields that can be compared, numbers first. None for a kind that only the server knows. */
function attributesOf(kind: string) {
  // "Core.CoreDocument" matches the feature "Core" with the prefix "CoreDocument". Without a match
  // the fields default to none and the result is an empty list.
  const { fields = {} } = allEntities().find(({ featureName, prefix }) => `${featureName}.${prefix}` === kind) ?? {};
  const comparable = Object.keys(fields).filter(
    key => !['one', 'many', 'json', 'richText'].includes(fields[key]!.kind) && !fields[key]!.secret,
  );
  // A set keeps the first place of a duplicate: title, price and size, the last two numbers,
  // become price, size, title.
  return [...new Set([...comparable.filter(key => fields[key]!.kind === 'number'), ...comparable])];
}
