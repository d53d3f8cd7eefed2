import back from '@tabler/icons/outline/arrow-left.svg?raw';
import { html, nothing } from 'lit-html';
import type { AnyRecord } from '../../data';
import { upperCaseFirst } from '../../text';
import { icon, View } from '../../views';
import { titleKeyOf, type OnBoard } from '../options';
import { titleField } from './parts';

/** The name of a board, which is saved as soon as it changes. */
export class BoardCreateEdit extends View<OnBoard & { model: AnyRecord; layoutId: string }> {
  static override className = 'stack board-form';
  static override redrawOn = { model: 'sync', collection: '' };

  override template() {
    const { vent, model, layoutId } = this.options;
    const fieldId = `BoardManagementDisplay-${upperCaseFirst(titleKeyOf(model))}`;
    const view = () => vent.trigger('trigger:switchBoard', model.id);
    this.el.id = layoutId;
    return html`
      <div class="toolbar">
        <button type="button" class="button quiet veska-board-back"
          @click=${() => vent.trigger('trigger:board:list:clicked')}>${icon(back)}Back to List</button>
        ${model.id ? html`<button type="button" class="button secondary end veska-board-view-board" @click=${view}>View Board</button>` : nothing}
      </div>
      <h1>${model.id ? `Edit ${model.displayText}` : 'Create'}</h1>
      <div class="card">${this.place('name', () => titleField(model, fieldId, () => vent.trigger('trigger:board:save:clicked', model)))}</div>`;
  }
}
