import { html, nothing } from 'lit-html';
import type { AnyList, Emitter } from '../../../lib/data';
import { View } from '../../../lib/views';
import type { Roll } from './roll';

const showAll = 'Show All';
const labels = [showAll, 'Ok', 'Unknown', 'Late', 'Curfew Breach', 'Welfare Alert'];

/** The count stands on the chosen status, since it comes with the answer. Pressing that one again asks afresh. */
export class StatusTabs extends View<{ roll: Roll; tile: Emitter; collection: AnyList }> {
  override template() {
    const { roll, tile } = this.options;
    const chosen = roll.status ?? showAll;
    return html`
      <div class="status-tabs" role="group" aria-label="Status">${labels.map(
        label => html`
        <button type="button" aria-pressed=${label === chosen} @click=${() => tile.trigger('trigger:applyStatus', label)}>
          ${label}${label === chosen && roll.isAnswered ? html`<b>${roll.total}</b>` : nothing}
        </button>`,
      )}
      </div>`;
  }
}
