/*
 * Draws the fields of one event, bound to its model, with the buttons below. The model's
 * `is_recurring` decides whether the repeat column is there and how the "Repeat" button looks, and
 * the `readonly` option takes away every button but the one that closes. Saving and closing are
 * left to others: confirming submits the surrounding form, and cancelling goes out over the shared
 * bus.
 */
import { html, nothing } from 'lit-html';
import { CheckBox, ComboBox, DatePicker, fieldView, TextArea, TextField, TimePicker, type FieldSettings } from '../controls';
import type { AnyRecord } from '../data';
import { isOn } from '../entity';
import { View } from '../views';
import { calendarBus } from './bus';
import { formValuesOf, RecurringTypeEnum } from './core-event';

const date = { control: DatePicker, className: 'veska-date-entry' };
const time = { control: TimePicker, className: 'veska-time-entry' };

/**
 * The keys are the model attributes that the controls read and write. `satisfies` checks each
 * entry yet keeps the exact keys, so `field` accepts no other name.
 */
const fields = {
  name: { control: TextField, fieldId: 'CoreCalendarEventName', label: 'Name' },
  start_date: { ...date, fieldId: 'StartDate', label: 'Start', tooltip: 'Set event start date' },
  start_time: { ...time, fieldId: 'StartTime', label: 'Start time', tooltip: 'Set event start time' },
  end_date: { ...date, fieldId: 'EndDate', label: 'End', tooltip: 'Set event end date' },
  end_time: { ...time, fieldId: 'EndTime', label: 'End time', tooltip: 'Set event end time' },
  AllDay: { control: CheckBox, fieldId: 'AllDay', label: 'All Day', tooltip: 'Is this an all-day event or not?' },
  EventDescription: { control: TextArea, fieldId: 'EventDescription', label: 'Event Description' },
  recurringType: { control: ComboBox, label: 'Repeats', options: RecurringTypeEnum, empty: undefined },
} satisfies { [name: string]: FieldSettings };

/** The fields of a Core event and the buttons under them. It stands inside a form, which "Confirm" submits. */
export class EventEditDetails extends View<{ model: AnyRecord; readonly?: boolean }> {
  static override className = 'event-edit-details stack';

  constructor(options: EventEditDetails['options']) {
    super(options);
    // Adds `AllDay`, `EventDescription` and `recurringType`, which the controls are bound to,
    // before the first drawing. On saving, `storedValuesOf` and `repeatAsChosen` carry them back
    // into the stored fields and the pattern.
    this.model.set(formValuesOf(this.model.attributes), { silent: true });
  }

  private get repeats() {
    return isOn(this.model.get('is_recurring'));
  }

  /**
   * "Confirm" has no type and so submits by default; the other buttons need `type="button"` so
   * that they don't.
   */
  override template() {
    const {
      repeats,
      options: { readonly },
    } = this;
    const cancel = () => calendarBus.trigger('trigger:clickCancel');
    return html`
      <div class="row">
        <section class="columns stack ${repeats ? 'medium-6 large-6' : ''}">
          <h3>Details</h3>
          ${this.field('name')}
          <div class="event-times">
            ${this.field('start_date')}${this.field('start_time')}${this.field('end_date')}${this.field('end_time')}${this.field('AllDay')}
          </div>
          ${this.field('EventDescription')}
        </section>
        ${repeats ? html`<section class="columns stack medium-6 large-6"><h3>Repeat</h3>${this.field('recurringType')}</section>` : nothing}
      </div>
      <div class="form-actions">
        ${readonly ? nothing : html`<button class="button confirm-add">Confirm</button>`}
        <button type="button" class="button quiet cancel-add" @click=${cancel}>${readonly ? 'Close' : 'Cancel'}</button>
        ${
          readonly
            ? nothing
            : html`
          <button type="button" class="button repeat-event ${repeats ? 'secondary' : 'quiet'}" aria-pressed=${repeats}
            @click=${this.onClickRepeat}>Repeat</button>`
        }
      </div>`;
  }

  /**
   * Changes the model only, 0 to 1 or back. The pattern itself is given to the event at saving.
   */
  onClickRepeat() {
    this.model.set({ is_recurring: Number(!this.repeats) });
  }

  /**
   * One `readonly` option governs all the controls; left out, it counts as false.
   */
  private field(name: keyof typeof fields) {
    return this.place(name, () => fieldView(this.model, name, { ...fields[name], readonly: !!this.options.readonly }));
  }
}
