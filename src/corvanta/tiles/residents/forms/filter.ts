/*
 * Draws the panel that narrows the residents list by property, university, lease dates and age.
 * The controls are bound to the roll's filter and write into it, and the panel then only tells the
 * tile that something has changed. Clearing is likewise an event: the panel empties no field by
 * itself.
 */
import { html } from 'lit-html';
import { CheckBox, ComboBox, DatePicker } from '../../../../lib/controls';
import type { AnyList, Emitter } from '../../../../lib/data';
import { View } from '../../../../lib/views';
import { shared } from '../../../state';
import type { Roll } from '../roll';

/** Narrows the list with every change of a control. */
export class FilterView extends View<{ roll: Roll; tile: Emitter }> {
  static override tag = 'section';
  static override className = 'card residents-filter';

  override onShow() {
    this.el.ariaLabel = 'Filter';
    // Listening on the section covers all the controls within it, so none has to report to the
    // tile on its own.
    this.el.addEventListener('written', () => this.options.tile.trigger('trigger:applyFilter'));
  }

  override template() {
    const {
      roll: { filter: model },
      tile,
    } = this.options;
    // `name` has to be a field of the filter, as the control is bound by it. The label also fills
    // the empty choice: "University" gives "Select a University".
    const choice = (name: string, label: string, options: AnyList) =>
      this.place(name, () => new ComboBox({ model, name, label, options, empty: `Select a ${label}` }));
    const day = (name: string, label: string, placeholder: string) =>
      this.place(name, () => new DatePicker({ model, name, label, placeholder, dateFormat: 'yyyy-mm-dd' }));
    const tick = (name: string, label: string, fieldId: string) =>
      this.place(name, () => new CheckBox({ model, name, label, fieldId, inputFirst: true }));
    return html`
      ${choice('property_id', 'Property', shared.currentProperties)}
      ${choice('university_id', 'University', shared.currentUniversities)}
      ${day('lease_start', 'Lease Start', 'Start date')}
      ${day('lease_end', 'Lease End', 'End date')}
      <div class="ticks">
        ${tick('over_18', 'Over 18s', 'filter-over-18s')}
        ${tick('under_18', 'Under 18s', 'filter-under-18s')}
        <button type="button" class="button quiet" name="clear" @click=${() => tile.trigger('trigger:clearFilter')}>Clear</button>
      </div>`;
  }
}
