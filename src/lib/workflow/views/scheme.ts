/*
 * Puts a scheme and its steps into one form that edits a draft. Submitting first takes in
 * half-typed rows, then checks the start step, and then hands the draft to the `save` function
 * from the options.
 */
import { html } from 'lit-html';
import { Form } from '../../controls';
import { showMessage, View } from '../../views';
import { stepsOf, type Scheme } from '../records';
import type { Variant } from '../variants';
import './scheme.css';
import { StepTable } from './steps';

interface Options {
  model: Scheme;
  /** As "Core.CoreDocument". */
  kind: string;
  variant: Variant;
  save(scheme: Scheme): Promise<unknown>;
}

/** The scheme of one kind on one screen: its steps, and under one of them its transitions. Nothing is sent before Save. */
export class CoreWorkflowSchemeCreate extends View<Options> {
  static override className = 'workflow-scheme';
  static override redrawOn = {};

  /**
   * Set when the form content first places the table; `beforeSubmit` depends on it.
   */
  private steps!: StepTable;

  override template() {
    const { model, kind } = this.options;
    return html`
      <h1>${model.id ? 'Edit' : 'Create'} Workflow Scheme <span class="quiet">for ${kind.replace('.', ' ')}</span></h1>
      ${this.place('form', () => this.form())}`;
  }

  private form() {
    const { model, kind, variant } = this.options;
    const form = new Form({
      model,
      formId: 'CoreWorkflowScheme',
      saveLabel: 'Save Workflow Scheme',
      content: own => html`
        <div class="about">${own.field('name')}${own.field('description', { rows: 1 })}</div>
        ${own.place('steps', () => (this.steps = new StepTable({ collection: stepsOf(own.draft), kind, variant })))}`,
      // Typed rows are added first so that the count of starts includes them. A nameless
      // transition does not stop the submit here; its step is merely opened so that the marks can
      // be seen.
      beforeSubmit: draft => {
        if (!this.steps.addTyped() || !hasOneStart(draft)) return false;
        this.steps.showRefused();
        return true;
      },
      save: draft => this.trigger('trigger:createWorkflowSchemeEventSubmit', draft).options.save(draft),
    });
    this.listenTo(form, 'trigger:formCancel', () => this.trigger('trigger:createWorkflowSchemeEventCancel'));
    return form;
  }
}

/**
 * A scheme without steps passes. With three steps, no start asks for "one step" and two starts ask
 * for "only one step".
 */
function hasOneStart(scheme: Scheme) {
  const steps = stepsOf(scheme).models;
  const starts = steps.filter(step => step.get('is_start')).length;
  const hasOne = !steps.length || starts === 1;
  if (!hasOne) showMessage('alert', `Please mark ${starts ? 'only ' : ''}one step as the start.`);
  return hasOne;
}
