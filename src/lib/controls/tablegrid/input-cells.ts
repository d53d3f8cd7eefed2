import { html, nothing } from 'lit-html';
import { live } from 'lit-html/directives/live.js';
import type { AnyView } from '../../views';
import { CheckBox } from '../choices/check-box';
import { ComboBox } from '../choices/combo-box';
import { DatePicker } from '../dates/date-picker';
import { enteredValue } from '../text/typing';
import { TablegridField } from './cell';

/** A text to type in the cell. The record hears of every key, and is saved when the input is left. */
export class TablegridTextField extends TablegridField {
  /** The text as it was typed: the record may read "1." as 1. */
  private typed?: string;

  override template() {
    const { type = 'text', readonly, disabled } = this.options;
    return html`
      <span class="veska-input">
        <input type=${type} aria-label=${this.header} aria-invalid=${!!this.error} .value=${live(this.typed ?? this.text)}
          ?readonly=${readonly} ?disabled=${disabled} @click=${this.clicked} @input=${this.write} @change=${this.changed}>
      </span>
      ${this.error ? html`<small class="error" role="alert">${this.error}</small>` : nothing}`;
  }

  protected write(event: Event) {
    this.typed = enteredValue(event);
    this.model.set({ [this.attribute]: this.typed }, { silent: this.options.silentChange });
  }

  protected override changed() {
    this.typed = undefined;
    super.changed();
  }
}

/** A cell around a form control without its label. */
abstract class ControlCell extends TablegridField {
  protected abstract control(options: object): AnyView;

  override template() {
    const { model, silentChange } = this.options;
    const options = { model, name: this.attribute, label: '', value: this.fallback, readonly: this.isLocked, silentChange };
    return html`<div @click=${this.clicked} @written=${this.changed}>${this.place('control', () => this.control(options))}</div>`;
  }
}

export class TablegridCheckboxField extends ControlCell {
  static override className = 'checkbox';
  protected control(options: object) {
    return new CheckBox({ ...options, inputFirst: true });
  }
}

export class TablegridDateField extends ControlCell {
  protected control(options: object) {
    return new DatePicker(options);
  }
}

export class TablegridSelectField extends ControlCell {
  protected control(given: object) {
    const { options, valueField, optionField } = this.options;
    // Without a leading entry the first choice would show although nothing is stored.
    return new ComboBox({ ...given, options, valueField, optionField, empty: '' });
  }
}
