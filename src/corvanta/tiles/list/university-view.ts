/*
 * Draws one university as a card of form fields. A table of settings names the fields, and the
 * template turns each entry into a column whose control is bound to the record.
 */
import { html } from 'lit-html';
import { fieldView, type FieldSettings } from '../../../lib/controls';
import type { RecordOf } from '../../../lib/data';
import { View } from '../../../lib/views';
import { shared } from '../../state';

/**
 * A function, not a constant: regions and properties are taken from `shared` when a card is drawn,
 * not when the module loads.
 */
const fields = (): { [name: string]: FieldSettings } => ({
  name: { label: 'Name', placeholder: 'Name', readonly: true, fieldId: 'CorvantaListTileUniversityName' },
  region_id: { label: 'Region', options: shared.currentRegions, readonly: true, fieldId: 'CorvantaListTileUniversityRegionId' },
  contact_name: { label: 'Contact Name', placeholder: 'Contact name', readonly: true, fieldId: 'CorvantaListTileUniversityContactName' },
  email_preference: {
    label: 'Email Preference',
    empty: 'Reporting Type',
    readonly: true,
    fieldId: 'CorvantaListTileUniversityEmailPreference',
  },
  email: { label: 'Email', placeholder: 'Email', readonly: true, fieldId: 'CorvantaListTileUniversityEmail' },
  propertys: { label: 'Reporting Properties', control: 'ChipsView', collection: shared.currentProperties, option: 'name' },
});

/** One university, to be read. Only its properties can be changed, and that stays in the record. */
export class CorvantaListTileUniversityView extends View<{ model: RecordOf<'Corvanta.University'> }> {
  static override tag = 'article';
  static override className = 'card';

  override template() {
    // Several cards share a page, so the record's id is added to keep element ids unique: record 7
    // gets `CorvantaListTileUniversityName7`. `propertys` has no `fieldId`, and `&&` keeps it
    // undefined instead of making the text "undefined7".
    const columns = Object.entries(fields()).map(
      ([name, { fieldId, ...settings }]) => html`
      <div class="columns medium-6">
        ${this.place(name, () => fieldView(this.model, name, { ...settings, fieldId: fieldId && `${fieldId}${this.model.id}` }))}
      </div>`,
    );
    return html`<div class="row form-fields">${columns}</div>`;
  }
}
