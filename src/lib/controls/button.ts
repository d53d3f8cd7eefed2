import { html } from 'lit-html';
import type { AnyRecord } from '../data';
import { View } from '../views';
import { attributes, type Attributes } from './attributes';
import type { Content } from './label';

export interface ButtonOptions {
  label?: Content;
  /** Further classes: "secondary", "quiet", "danger", "small", "expand". */
  classTag?: string;
  attributes?: Attributes;
  disabled?: boolean;
  readonly?: boolean;
  model?: AnyRecord;
}

/** A button that can be placed and listened to like a control. */
export class Button extends View<ButtonOptions> {
  override template() {
    const { label, classTag = '', disabled, readonly } = this.options;
    const given = { type: 'button', ...this.options.attributes, disabled: disabled === true || !!readonly };
    return html`<button class="veska-button button ${classTag}" ${attributes(given)} @click=${this.press}>${label}</button>`;
  }

  private press(event: MouseEvent) {
    this.trigger('trigger:onButtonClicked', event);
  }
}
