/*
 * Shows a date picker bound to `start_date` of the filter model and, when it reports a change,
 * raises `trigger:filterChanged` on the calendar bus with that same model.
 */
import { DatePicker } from '../controls';
import type { AnyRecord } from '../data';
import { View } from '../views';
import { calendarBus } from './bus';

/** The usual filter knows only the date that the calendar shows. */
export class EventFilterView extends View<{ model: AnyRecord }> {
  static override className = 'calendar-filter';

  override template() {
    const { model } = this;
    const picker = () =>
      new DatePicker({ model, name: 'start_date', label: 'Go to date' }).on('trigger:coreDatePickerChange', () =>
        calendarBus.trigger('trigger:filterChanged', model),
      );
    return this.place('date', picker);
  }
}
