import { DatePicker, readMoment } from '../../lib/controls';
import { draft, type AnyRecord } from '../../lib/data';
import { momentOf, text, timestampOf, type Errors } from '../../lib/entity';
import { View } from '../../lib/views';

export interface DateTimePickerOptions {
  model: AnyRecord;
  /** The field that is edited. It holds "YYYY-MM-DD HH:mm:ss". */
  dateAttribute: string;
  /** Of the input, no more. */
  name?: string;
  labelName?: string;
  fieldId?: string;
  pickerClass?: string;
  calendarClass?: string;
  /** Off: the calendar ends at the day. */
  timePicker?: boolean;
  locale?: { format: string };
  /** Starts at the present time, whatever the record holds. */
  rightNow?: boolean;
  readonly?: boolean;
}

/**
 * One date and time of a record, to the minute. The record always holds what is shown: an empty field is given the present time.
 * Typing changes the record silently. A pick in the calendar does so loudly, and raises "apply:daterangepicker" with the date.
 */
export class DateTimePicker extends View<DateTimePickerOptions> {
  private readonly name = this.options.name ?? 'datetimepicker';
  private readonly shown: AnyRecord = draft('DateTimePicker', { fields: { [this.name]: text() } });
  private readonly picker = this.makePicker();

  override onShow() {
    const { dateAttribute, rightNow, calendarClass } = this.options;
    if (calendarClass) this.picker.panel.el.classList.add(...calendarClass.split(' '));
    this.listenTo(this.model, 'change', () => this.show(this.stored));
    this.listenTo(this.model, 'invalid', (_, errors: Errors) => this.picker.showRefusal(errors[dateAttribute]));
    this.show(rightNow ? undefined : this.stored);
  }

  override template() {
    return this.place('picker', () => this.picker);
  }

  private get stored() {
    return momentOf(this.model.get(this.options.dateAttribute));
  }

  private makePicker() {
    const { labelName = '', fieldId, pickerClass = 'datetime-picker', timePicker = true, locale, readonly } = this.options;
    return new DatePicker({
      model: this.shown,
      name: this.name,
      label: labelName,
      fieldId,
      fieldClass: pickerClass,
      dateType: timePicker ? 'datetime' : 'date',
      dateFormat: locale?.format ?? 'DD/MM/YYYY hh:mm A',
      readonly,
      onPick: date => this.apply(date),
    }).on('trigger:coreDatePickerChange', (typed: string) => this.show(readMoment(typed) ?? this.stored));
  }

  private show(date = new Date()) {
    const value = toTheMinute(date);
    this.model.set({ [this.options.dateAttribute]: value }, { silent: true });
    this.shown.set({ [this.name]: value });
  }

  private apply(date: Date) {
    this.model.set({ [this.options.dateAttribute]: toTheMinute(date) });
    this.trigger('apply:daterangepicker', date);
  }
}

const toTheMinute = (date: Date) => timestampOf(date).replace(/\d\d$/, '00');
