/*
 * Draws the controls of the residents list: a panel of filters and a row of status tabs. Both read
 * the roll and leave the list itself alone: they trigger events on the tile, which has to act on
 * them. The filter controls write into the roll's filter before the tile hears of it, while a tab
 * sends its label along.
 */
import { html, nothing } from 'lit-html';
import { CheckBox, ComboBox, DatePicker } from '../../../lib/controls';
import type { AnyList, Emitter } from '../../../lib/data';
import { View } from '../../../lib/views';
import { shared } from '../../state';
import type { Roll } from './roll';

interface Options { roll: Roll; tile: Emitter }

/** Narrows the list with every change of a control. */
export class FilterView extends View<Options> {
  static override tag = 'section';
  static override className = 'card residents-filter';

  override onShow() {
    this.el.ariaLabel = 'Filter';
    // One listener on the section stands for all the controls, so a new one needs no wiring of its
    // own.
    this.el.addEventListener('written', () => this.options.tile.trigger('trigger:applyFilter'));
  }

  override template() {
    const { roll: { filter: model }, tile } = this.options;
    // The name serves twice: as the control's place in this view and as the field of the filter
    // that it writes.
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

const showAll = 'Show All';
/**
 * The labels are also what a press sends to the tile, and they are compared with `roll.status`, so
 * their spelling is more than display. "Show All" is no status: it counts as chosen while the roll
 * has none.
 */
const labels = [showAll, 'Ok', 'Unknown', 'Late', 'Curfew Breach', 'Welfare Alert'];

/** The count stands on the chosen status, since it comes with the answer. Pressing that one again asks afresh. */
export class StatusTabs extends View<Options & { collection: AnyList }> {
  static override redrawOn = { model: '', collection: 'request sync update' };

  private revealed?: string | null;

  override template() {
    const { roll, tile } = this.options;
    const chosen = roll.status ?? showAll;
    return html`
      <div class="status-tabs" role="group" aria-label="Status">${labels.map(label => html`
        <button type="button" aria-pressed=${label === chosen} @click=${() => tile.trigger('trigger:applyStatus', label)}>
          ${label}${label === chosen && roll.isAnswered ? html`<b>${roll.total}</b>` : nothing}
        </button>`)}
      </div>`;
  }

  /** On a phone the line is longer than the screen. */
  override afterRender() {
    // Relies on one tab being pressed: a `roll.status` outside `labels` would leave nothing to
    // find here.
    const chosen = this.el.querySelector<HTMLElement>('[aria-pressed=true]')!;
    // The text includes the count, so the tab is brought into sight when another is chosen and
    // again when its count changes. Any other redraw leaves the line where the person has scrolled
    // it.
    if (chosen.textContent !== this.revealed) chosen.scrollIntoView({ block: 'nearest', inline: 'nearest' });
    this.revealed = chosen.textContent;
  }
}
