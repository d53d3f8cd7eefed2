import { html, nothing } from 'lit-html';
import { briefly, pagedListOf, type AnyList, type Emitter } from '../../../lib/data';
import { debounced, View } from '../../../lib/views';
import { residentStatusEnum } from '../../values';
import type { Roll } from './roll';

const { WELFARE_ALERT: call } = residentStatusEnum;
const showAll = 'Show All';
const labels = [showAll, 'Ok', 'Unknown', 'Late', 'Curfew Breach', call];

/** The count stands on the chosen status, since it comes with the answer. Pressing that one again asks afresh. */
export class StatusTabs extends View<{ roll: Roll; tile: Emitter; collection: AnyList }> {
  /**
   * Whenever the list is asked for, and after each change of a resident, all calls for help from its properties are counted: they may stand
   * further down than it has been loaded, or be hidden by a search that somebody has left there.
   */
  private readonly calls = pagedListOf('Corvanta.Student', { pageSize: 1 });
  /** Without their number, the list would seem to say that nobody calls. */
  private isUncounted = false;

  override onShow() {
    const { collection } = this.options;
    this.listenTo(this.calls, 'sync error', () => {
      this.isUncounted = !!this.calls.problem;
      this.redraw();
    });
    // A moment later: the list of another house is asked for while this view still stands, and its own view counts, too.
    const count = debounced(this, 0, () => this.countCalls());
    // Beside the list: on a slow line it would stand there without their number for as long again.
    this.listenTo(collection, 'request', asked => asked === collection && count());
    this.listenTo(collection, 'sync destroy', changed => changed !== collection && count());
    count();
  }

  override template() {
    const { roll, tile } = this.options;
    const { totalRecords } = this.calls.state;
    const chosen = roll.status ?? showAll;
    // Where a search hides some of them, the list would otherwise seem to say that nobody calls.
    const listed = chosen === call && roll.isAnswered && roll.total < totalRecords ? `${roll.total} of ` : '';
    const count = totalRecords || (this.isUncounted && '?');
    const counts: { [label: string]: unknown } = {
      [chosen]: roll.isAnswered ? html`<b>${roll.total}</b>` : nothing,
      ...(count && { [call]: html`<b class="badge" data-look="urgent">${listed}${count}</b>` }),
    };
    return html`
      <div class="status-tabs" role="group" aria-label="Status">${labels.map(
        label => html`
        <button type="button" aria-pressed=${label === chosen} @click=${() => tile.trigger('trigger:applyStatus', label)}>
          ${label}${counts[label] ?? nothing}
        </button>`,
      )}
      </div>
      <span role="status" class="only-heard">${totalRecords ? `${call}: ${totalRecords}` : nothing}</span>`;
  }

  private countCalls() {
    const { where, matchesNothing } = this.options.collection.query;
    const query = { where: { property_id: where?.property_id }, matchesNothing, params: { curfew_status: call } };
    this.calls.fetch(query, briefly()).catch(() => {}); // The list itself says that the line is bad.
  }
}
