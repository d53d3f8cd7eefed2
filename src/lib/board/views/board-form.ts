/*
 * Draws the page on which a board is created or edited; whether the model has an id decides
 * between the two, for the heading as for the button that leads to the board. Nothing is stored
 * here: a changed name goes out on `vent` as `trigger:board:save:clicked`, and a refusal comes
 * back on the same bus. The "Try again" button therefore stands from a refusal until the model's
 * next `request`.
 */
import { html, nothing } from 'lit-html';
import type { AnyRecord } from '../../data';
import { upperCaseFirst } from '../../text';
import { View, wayBack } from '../../views';
import { titleKeyOf, type OnBoard } from '../options';
import { titleField } from './parts';

/** The name of a board, which is saved as soon as it changes. */
export class BoardCreateEdit extends View<OnBoard & { model: AnyRecord; layoutId: string }> {
  static override className = 'stack board-form';
  static override redrawOn = { model: 'sync' };

  /** Whether the last save was refused. The name saves itself only when it changes, so sending the same one again takes a button. */
  private isRefused = false;

  constructor(options: OnBoard & { model: AnyRecord; layoutId: string }) {
    super(options);
    this.listenTo(options.vent, 'trigger:board:save:refused', () => this.offerAgain(true));
    // A new attempt takes the button away, whether it came from the button or from a changed name;
    // a further refusal brings it back.
    this.listenTo(options.model, 'request', () => this.offerAgain(false));
  }

  override template() {
    const { vent, model, layoutId } = this.options;
    const fieldId = `BoardManagementDisplay-${upperCaseFirst(titleKeyOf(model))}`;
    // The id is read at the click, not at the drawing.
    const view = () => vent.trigger('trigger:switchBoard', model.id);
    const save = () => vent.trigger('trigger:board:save:clicked', model);
    this.el.id = layoutId;
    return html`
      ${wayBack(() => vent.trigger('trigger:board:list:clicked'), 'Back to List', 'veska-board-back')}
      <div class="toolbar">
        <h1>${model.id ? `Edit ${model.displayText}` : 'Create'}</h1>
        ${model.id ? html`<button type="button" class="button secondary end veska-board-view-board" @click=${view}>View Board</button>` : nothing}
      </div>
      <div class="card stack">
        ${this.place('name', () => titleField(model, fieldId, save))}
        ${this.isRefused ? html`<div><button type="button" class="button" @click=${save}>Try again</button></div>` : nothing}
      </div>`;
  }

  private offerAgain(isRefused: boolean) {
    this.isRefused = isRefused;
    this.redraw();
  }
}
