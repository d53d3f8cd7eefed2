import { html } from 'lit-html';
import type { AnyRecord } from '../../data';
import { View } from '../../views';
import { fieldView, type FieldSettings } from '../form/field';
import { fieldIdOf } from '../label';

export interface GroupOptions {
  /** The beginning of the ids of its fields. */
  fieldId?: string;
  fieldClass?: string;
  /** The classes of the group's own element. */
  className?: string;
  displayReadonly?: boolean;
}

let made = 0;

/** Several controls that screens show together, always the same ones in the same order. */
export abstract class FieldGroup<Options extends GroupOptions> extends View<Options> {
  static override className = 'field-group';
  static override redrawOn = {};

  /** Follows `fieldId` in the ids of the fields. */
  protected abstract readonly suffix: string;
  private readonly prefix = this.options.fieldId ?? `Group${++made}`;

  get layoutId() {
    return this.prefix + this.suffix;
  }

  /** A control is made anew when its record or its required mark is another. */
  protected field(record: AnyRecord, name: string, settings: FieldSettings = {}) {
    const { fieldClass, displayReadonly: readonly } = this.options;
    const make = () => fieldView(record, name, { fieldId: fieldIdOf(this.layoutId, name), fieldClass, readonly, ...settings });
    return this.place(`${record.cid} ${name} ${settings.required}`, make);
  }

  /** Short fields share a line where there is room. */
  protected block(className: string, content: unknown, width = 'medium-6') {
    return html`<div class="columns ${width} ${className}">${content}</div>`;
  }
}
