/*
 * Draws the toolbar and form for one event or occurrence, editable or read-only. Nothing is stored
 * here: Edit, save and delete each raise a trigger on `calendarBus`, the last two through
 * `raiseAndWait`. The form's single field is `event_id`, so the details view works on the core
 * event inside the host's record.
 */
import { html, nothing } from 'lit-html';
import { Form } from '../controls';
import type { Emitter } from '../data';
import { busy, confirm, View, type AnyView } from '../views';
import { calendarBus, raiseAndWait } from './bus';
import { coreEventOf, isRecurring } from './core-event';
import { EventEditDetails } from './event-edit-details';
import type { CalendarOptions, EventRecord } from './options';

export interface EventEditOptions {
  /** The host's bus. */
  vent?: Emitter;
  config: CalendarOptions;
  model: EventRecord;
  isOccurrence: boolean;
  readonly: boolean;
}

/** The frame around the details of an event, which are edited or only shown. */
export class EventEdit extends View<EventEditOptions> {
  static override className = 'event-edit';

  override template() {
    const { model, readonly, isOccurrence } = this.options;
    const edit = () => calendarBus.trigger('trigger:onClickEditEvent', model, isOccurrence);
    // The promise given to `busy` settles only once the question is answered and, after a yes,
    // `raiseAndWait` is done.
    const remove = (event: Event) => busy(event, () => this.deleteEvent());
    return html`
      <header class="toolbar">
        <h2>${model.isNew() ? 'New event' : coreEventOf(model)?.text('name')}</h2>
        <span class="end">
          ${readonly ? html`<button type="button" class="button small secondary" @click=${edit}>Edit</button>` : nothing}
          ${model.isNew() ? nothing : html`<button type="button" class="button small quiet danger" @click=${remove}>Delete</button>`}
        </span>
      </header>
      ${this.isWholeSeries ? html`<p class="quiet">This event repeats. A change counts for all its days.</p>` : nothing}
      ${this.place('form', () => this.form())}`;
  }

  protected form(): AnyView {
    const {
      model,
      readonly,
      config: { customEventEditDetails: Details = EventEditDetails },
    } = this.options;
    const details = (draft: EventRecord) => {
      // A draft without a core event gets an empty one first, because the details view is built on
      // the result of the second lookup.
      if (!coreEventOf(draft)) draft.set({ _event_id: {} });
      return new Details({ model: coreEventOf(draft)!, readonly });
    };
    return new Form({
      model,
      readonly,
      saveLabel: false,
      cancelLabel: false,
      content: form => form.field('event_id', { view: details }),
      save: event => this.save(event),
    });
  }

  protected save(event: EventRecord) {
    // Here `waiting` is spread into the one payload, while `deleteEvent` passes it as a separate
    // argument, so listeners of the two triggers find it in different places.
    return raiseAndWait(waiting => calendarBus.trigger('trigger:clickConfirm', { event, ...waiting }));
  }

  /** Somebody who has pressed one of its days may mean that day alone. */
  private get isWholeSeries() {
    const { model, isOccurrence } = this.options;
    // A recurring model opened with `isOccurrence` true gives false, which drops both the notice
    // in the template and the extra sentence in the delete question.
    return !model.isNew() && !isOccurrence && isRecurring(model);
  }

  private async deleteEvent() {
    const extent = this.isWholeSeries ? ' It repeats, and all its days will be deleted.' : '';
    if (!(await confirm(`Are you sure you want to delete this event?${extent}`, { warning: true }))) return;
    await raiseAndWait(waiting => calendarBus.trigger('trigger:deleteEvent', this.model, waiting));
  }
}
