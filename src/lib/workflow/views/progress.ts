/*
 * Draws the standing of one item and raises events for what the user presses, without changing
 * data itself. A standing comes in through `show`, which redraws, and its content decides what
 * appears: a notice where there is no scheme, an offer to start where there is no instance, and
 * otherwise the current step with a button for each move, above a table of the steps. The variant
 * settles the leave button and the wording of the moves.
 */
import arrow from '@tabler/icons/outline/arrow-right.svg?raw';
import route from '@tabler/icons/outline/route.svg?raw';
import { html, nothing } from 'lit-html';
import { keyed } from 'lit-html/directives/keyed.js';
import { emptyState, icon, isFocusLost, onFirstClick, View } from '../../views';
import { stepsOf, type Scheme, type Standing, type Step, type Transition } from '../records';
import type { Variant } from '../variants';
import './progress.css';

/** A section that is not named is shown. */
export type VisibleSections = { [Section in 'title' | 'status' | 'actions' | 'transitions' | 'backBtn']?: boolean };

interface Options {
  visibleSections?: VisibleSections;
  layoutId?: string;
  variant: Variant;
}

/** Where an item stands and where it can go, then the whole way. Raises "trigger:changeWorkflowStatus" (instance, transition, button). */
export class WorkflowProgress extends View<Options> {
  static override className = 'card workflow-progress';

  /**
   * Undefined until the first `show`, and no section is drawn before that.
   */
  private standing?: Standing;

  /**
   * Turns true with the first `show`, even if that standing has neither scheme nor moves.
   */
  get hasContent() {
    return !!this.standing;
  }

  show(standing: Standing) {
    this.standing = standing;
    this.render();
  }

  /** For when the pressed button has gone with its step. */
  takeLostFocus() {
    // Leaves the focus alone while something still holds it. The status block can take it by
    // script because of its tabindex of -1; where that block is not drawn, as in the two prompts,
    // nothing happens.
    if (isFocusLost()) this.el.querySelector<HTMLElement>('.workflow-status')?.focus();
  }

  override template() {
    // The defaults replace undefined alone, so an explicit false hides a section.
    const { layoutId, variant, visibleSections: { title = true, backBtn = true } = {} } = this.options;
    const { leave } = variant;
    if (layoutId) this.el.id = layoutId;
    return html`
      ${title ? html`<h2>Workflow Progress</h2>` : nothing}
      ${this.standing ? this.sections(this.standing) : nothing}
      ${
        backBtn
          ? html`<div class="button-group">
            <button type="button" class="button secondary" @click=${() => this.trigger(leave.event)}>${leave.label}</button></div>`
          : nothing
      }`;
  }

  /**
   * The scheme is checked before the instance: an instance whose scheme is absent gets the notice
   * and does not reach the lookups below, which need a scheme.
   */
  private sections({ scheme, instance, moves }: Standing) {
    if (!scheme) return this.place('associate', () => new WorkflowProgressAssociate({}));
    if (!instance) return this.place('start', () => new WorkflowProgressStart({ model: scheme }));
    const { status = true, actions = true, transitions = true } = this.options.visibleSections ?? {};
    const current = instance.related('current_step_instance');
    const step = stepsOf(scheme).get(current?.get('workflow_step_scheme_id'));
    // The step of the scheme is asked first, and the step instance fills in where that step is not
    // found or has no value. An empty string counts as a value, since `??` passes over null and
    // undefined alone.
    const said = (key: 'name' | 'description') => step?.get(key) ?? current?.get(key);
    const now = html`
      <div class="workflow-now">
        ${status ? html`<div class="workflow-status" tabindex="-1"><small>Current step</small><strong>${said('name') ?? 'None'}</strong><p>${said('description')}</p></div>` : nothing}
        ${actions ? html`<div class="button-group">${moves.map(move => this.moveButton(move, scheme))}</div>` : nothing}
      </div>`;
    // The key gives a new current step new elements. Without it lit would reuse the old ones, and
    // the button just pressed could become a different move while it still holds the focus.
    return [status || actions ? keyed(current?.id, now) : nothing, transitions ? stepTable(scheme, step) : nothing];
  }

  private moveButton(move: Transition, scheme: Scheme) {
    // The instance is read at the press, while the move is the one this button was drawn for.
    const press = onFirstClick(({ currentTarget }) =>
      this.trigger('trigger:changeWorkflowStatus', this.standing!.instance, move, currentTarget),
    );
    // For a move "Approve" that leads to "Done", a variant with `namesTarget` shows "Done" with a
    // small "Approve", and the other shows "Approve" with a small arrow and "Done".
    const [name, target] = [move.get('name'), targetOf(move, scheme)];
    // Both are said, since two moves may share either.
    const label = this.options.variant.namesTarget
      ? html`${target} <small>${name}</small>`
      : html`${name} <small>${icon(arrow)}<span class="only-heard">to</span> ${target}</small>`;
    return html`<button type="button" class="button" @click=${press}>${label}</button>`;
  }
}

/** Offers to start an item's workflow. Raises "trigger:onWorkflowStart" (button). */
export class WorkflowProgressStart extends View<{ model: Scheme }> {
  static override className = 'card workflow-prompt';

  override template() {
    const start = onFirstClick(({ currentTarget }) => this.trigger('trigger:onWorkflowStart', currentTarget));
    return emptyState({
      picture: route,
      text: `Workflow "${this.model.text('name')}" is not started. Would you like to start it?`,
      actions: html`<button type="button" class="button" @click=${start}>Start the Workflow</button>`,
    });
  }
}

export class WorkflowProgressAssociate extends View {
  static override className = 'card workflow-prompt';

  override template() {
    return emptyState({ picture: route, text: 'No workflow is set up for this kind of record.' });
  }
}

/**
 * Rows are compared with `current` by identity, so it must be the very record out of
 * `stepsOf(scheme)`; a copy with the same id would mark no row. Undefined marks none either.
 */
function stepTable(scheme: Scheme, current?: Step) {
  // Where the item stands, each move says what it needs: a rule only refuses it, or hides its button.
  const line = (move: Transition, step: Step) =>
    html`<li class="move"><span>${move.get('name')}</span>${icon(arrow)}<b>${targetOf(move, scheme)}</b>
      ${step === current && move.get('description') ? html`<small>${move.get('description')}</small>` : nothing}</li>`;
  const row = (step: Step) => html`
    <tr class=${step === current ? 'veska-workflow-current-step' : nothing} aria-current=${step === current ? 'step' : nothing}>
      <td>${step.get('is_start') ? html`<i class="start" role="img" aria-label="Start"></i>` : nothing}</td>
      <th scope="row">${step.get('name')}</th>
      <td><ul>${step.related('transition_from_schemes')?.models.map(move => line(move, step))}</ul></td>
    </tr>`;
  return html`
    <table class="workflow-steps">
      <thead><tr><th>Start</th><th>From</th><th><span class="move"><span>Transition</span>${icon(arrow)}<span>To</span></span></th></tr></thead>
      <tbody>${stepsOf(scheme).models.map(row)}</tbody>
    </table>`;
}

/**
 * The related record wins; failing that, the id is looked up among the steps of the scheme. A move
 * with the id 7 and no related record is thus named after step 7, or yields undefined if the
 * scheme has no such step.
 */
const targetOf = (move: Transition, scheme: Scheme) =>
  (move.related('step_to_scheme_id') ?? stepsOf(scheme).get(move.get('step_to_scheme_id')))?.get('name');
