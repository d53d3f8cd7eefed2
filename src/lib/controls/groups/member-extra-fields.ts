/*
 * Draws one text field in a row for each name in the `fields` option, all bound to the same
 * record.
 */
import { html } from 'lit-html';
import type { AnyRecord } from '../../data';
import { upperCaseFirst } from '../../text';
import { FieldGroup, type GroupOptions } from './field-group';

/** Further texts of a member, named by the screen. */
export class MemberExtraFields extends FieldGroup<GroupOptions & { model: AnyRecord; fields: readonly string[] }> {
  protected readonly suffix = 'MemberId';

  override template() {
    return html`<div class="row form-fields">${this.options.fields.map(name => this.block('', this.text(name)))}</div>`;
  }

  private text(name: string) {
    // One title serves as label, placeholder and tooltip alike, while the record is still read and
    // written under the name as given.
    const title = upperCaseFirst(name);
    const texts = { label: title, placeholder: title, tooltip: title };
    return this.field(this.model, name, { control: 'TextField', fieldId: this.layoutId + name, ...texts });
  }
}
