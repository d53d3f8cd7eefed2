import { html } from 'lit-html';
import type { TileApplication } from '../../../../lib/shell';
import { showMessage, View } from '../../../../lib/views';
import { editorForm, propertyTitle } from '../../../management';
import type { Property } from '../../../places';
import { shared } from '../../../state';
import { PropertyEditor } from './editor';
import { pushSwitches } from './residents';

/** The property editor as a page. Only here do its switches reach the residents. */
export class PropertyPage extends View<{ tile: TileApplication; model: Property }> {
  static override redrawOn = {};

  override template() {
    const title = this.model.isNew() ? html`<header class="page-title"><h1>New Property</h1></header>` : propertyTitle(this.model);
    return html`${title}${this.place('form', () => this.makeForm())}`;
  }

  private makeForm() {
    const { model } = this;
    const editor = new PropertyEditor(model, true);
    const form = editorForm(model, editor, shared.currentProperties, {
      content: shown => html`<div class="pane fills">${editor.content(shown)}</div>`,
      saveLabel: model.isNew() ? 'Save' : 'Update',
    });
    const leave = () => this.isDestroyed || this.options.tile.trigger('trigger:routeBackToProperty');
    return form.on('trigger:formCancel', leave).on('trigger:formSubmit', async () => {
      if (model.isNew()) showMessage('message', withoutNumbers(form.draft.text('name')), 0);
      else await pushSwitches(model, await editor.switchesForResidents(form.draft));
      leave();
    });
  }
}

/** Whoever makes a property and moves people in may never open its settings, and a call for help would wake nobody. */
const withoutNumbers = (name: string) =>
  `${name} has been saved. Until its settings hold phone numbers, nobody gets a text message when a resident calls for help.`;
