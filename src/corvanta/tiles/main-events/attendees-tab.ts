import { html, nothing } from 'lit-html';
import { failedState, failureText, loadingState, onWake, View } from '../../../lib/views';
import { fullTime } from '../../events/card/wording';
import { loadAttendees, residentsOf, ticketsOf, type Attendee } from './attendance';
import type { TabOptions } from './given';

/** A tab that is about the event's residents. */
export class AttendeesTab extends View<TabOptions> {
  static override className = 'panel-tab';

  protected readonly residents = residentsOf(this.model);

  override onShow() {
    this.listenTo(this.residents, 'request sync error', this.redraw);
    onWake(this, () => loadAttendees(this.model));
    if (!this.residents.isLoading) void loadAttendees(this.model);
  }

  /** An event of every week has the same name each time. */
  protected heading() {
    return html`<h2>${this.model.displayText}</h2><time>${fullTime(this.model.get('start'))}</time>`;
  }

  /** Says how many tickets are held by others than these, and what that means here. */
  protected elsewhere(attendees: readonly Attendee[], consequence: string) {
    const missing = (this.model.get('attendee_count') ?? 0) - ticketsOf(attendees);
    return missing > 0
      ? html`<p class="notes">Tickets of residents who live elsewhere or have left: ${missing}. ${consequence}</p>`
      : undefined;
  }

  /** A list that did not arrive must not look like an event without attendees. */
  protected whenLoaded(content: () => unknown) {
    const { length, isLoading, problem } = this.residents;
    const text = `The attendees could not be ${length ? 'refreshed' : 'loaded'}.\n${failureText(problem)}`;
    if (length) return html`${problem ? html`<p class="form-errors" role="alert">${text}</p>` : nothing}${content()}`;
    if (problem) return failedState({ text, retry: () => void loadAttendees(this.model) });
    return isLoading ? loadingState() : content();
  }
}
