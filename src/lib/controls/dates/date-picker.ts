import calendar from '@tabler/icons/outline/calendar.svg?raw';
import clock from '@tabler/icons/outline/clock.svg?raw';
import { html, nothing } from 'lit-html';
import { live } from 'lit-html/directives/live.js';
import { ref } from 'lit-html/directives/ref.js';
import { device } from '../../../platform/device';
import { config } from '../../config';
import type { AnyRecord } from '../../data';
import { icon } from '../../views';
import { control, type ControlOf } from '../definition';
import { enteredValue, noteTyping, type Typing } from '../text/typing';
import { isWithin, type Limits } from './calendar-views';
import { DatePanel, type CalendarSettings } from './date-panel';
import { hasDay, readMoment, writeInPattern } from './patterns';

export interface DateOptions extends CalendarSettings {
  /** The text that is shown is the text that is written: "dd-mm-yyyy hh:ii:ss" or "DD-MM-YYYY HH:mm". */
  dateFormat: string;
  dateType: 'date' | 'datetime';
  /** The first and the last day that can be chosen. */
  startDate: string;
  endDate: string;
  /** Shown at first, in place of the record's value; it is not written. */
  initialDate: string | ((record?: AnyRecord) => string);
  maxlength: number;
  autocomplete: boolean;
  /** Only the calendar changes the date. */
  disableKeyPress: boolean;
  /** On a phone the device's own picker opens. */
  useMobile: boolean;
  titleText: string;
  /** Called in place of the write. */
  onInputChange(name: string, text: string, record?: AnyRecord): void;
  /** Told of a date that was picked rather than typed, before it is written. */
  onPick(date: Date): void;
}

export interface DateMembers extends Typing {
  panel: DatePanel;
  /** Shown although the record does not hold it. */
  unwritten?: string;
  getInitialDate(): string;
}
type Field = ControlOf<string, DateOptions, DateMembers>;

/** A text input with a calendar under it. What is typed is read in any usual form and written in the control's pattern. */
export const DatePicker = control<string, DateOptions, DateMembers>('DatePicker', {
  commit,

  members: field => ({
    panel: panelOf(field),
    unwritten: initialOf(field),
    getInitialDate: () => initialOf(field) ?? field.value,
  }),

  read: (stored, field) => inPattern(stored, patternOf(field)),

  write(text, field) {
    const { onInputChange } = field.options;
    field.unwritten = onInputChange ? text : undefined;
    onInputChange?.(field.name, text, field.record);
    return onInputChange ? {} : { [field.name]: text || null };
  },

  follow(field) {
    field.typed = undefined;
    field.unwritten = undefined;
  },

  draw(field) {
    const { useMobile = true } = field.options;
    return html`
      <span class="veska-input veska-date-picker">
        ${useMobile && device.isNative ? devicesPicker(field) : typedInput(field)}
        <span class="postfix">${icon(hasDay(patternOf(field)) ? calendar : clock)}</span>
      </span>
      ${field.place('panel', () => field.panel)}`;
  },
});

function typedInput(field: Field) {
  const { placeholder, maxlength = 255, autocomplete, disableKeyPress } = field.options;
  const given = field.attributes({
    class: 'veska-date-picker-input',
    inputmode: 'none', // The phone's keyboard would lie over the calendar.
    autocomplete: autocomplete ? 'on' : 'off',
    placeholder,
    maxlength,
  });
  return html`<input type="text" ${given} ${ref(field.panel.watch)} .value=${live(shownText(field))} ?disabled=${field.isLocked}
    @beforeinput=${(event: InputEvent) => disableKeyPress && keepFromTyping(field, event)}
    @input=${(event: Event) => noteTyping(field, event)}
    @change=${() => commit(field)}
    @blur=${() => commit(field)}>`;
}

/** Where only the calendar sets the date, the keys that delete still empty the field. */
function keepFromTyping(field: Field, event: InputEvent) {
  event.preventDefault();
  if (event.inputType.startsWith('delete')) enter(field, '');
}

/** The web view's own input lies unseen over the text: a tap on it opens the device's picker. */
function devicesPicker(field: Field) {
  const { placeholder, titleText } = field.options;
  const [type, pattern] = !hasDay(patternOf(field))
    ? ['time', 'HH:mm']
    : hasTime(field)
      ? ['datetime-local', 'YYYY-MM-DDTHH:mm']
      : ['date', 'YYYY-MM-DD'];
  const { first, last } = limitsOf(field);
  const [min, max] = [first, last && new Date(last.setHours(23, 59))].map(limit => (limit ? writeInPattern(limit, pattern) : nothing));
  const text = shownText(field);
  const moment = readMoment(text, patternOf(field));
  return html`
    <span class=${text ? 'shown' : 'shown quiet'} aria-hidden="true">${text || placeholder}</span>
    <input ${field.attributes({ type, class: 'unseen', title: titleText })} min=${min} max=${max} ?disabled=${field.isLocked}
      .value=${live(moment ? writeInPattern(moment, pattern) : '')} @input=${(event: Event) => pick(field, enteredValue(event))}>`;
}

function pick(field: Field, text: string) {
  if (text && !refusalOf(text, field)) field.options.onPick?.(readMoment(text, patternOf(field))!);
  enter(field, text);
}

function commit(field: Field) {
  if (field.typed !== undefined) enter(field, field.typed);
}

/** What is no date stays in the input with a word on what to do, and the record keeps what it had. */
function enter(field: Field, text: string) {
  const refusal = text.trim() && refusalOf(text, field);
  if (refusal) return field.showError(refusal);
  const pattern = patternOf(field);
  const written = inPattern(text.trim(), pattern, readMoment(field.unwritten ?? field.value, pattern));
  field.typed = undefined;
  field.error = undefined;
  if (written === field.value && field.unwritten === undefined) field.render();
  else field.change(written);
}

function refusalOf(text: string, field: Field) {
  const pattern = patternOf(field);
  const moment = readMoment(text, pattern);
  if (!moment) return `Enter a ${hasDay(pattern) ? 'date' : 'time'} such as ${writeInPattern(new Date(), pattern)}`;
  const { first, last } = limitsOf(field);
  const end = new Date(+moment + 1);
  if (!isWithin({ first }, moment, end)) return `Choose ${writeInPattern(first!, 'dd-mm-yyyy')} or a later day`;
  if (!isWithin({ last }, moment, end)) return `Choose ${writeInPattern(last!, 'dd-mm-yyyy')} or an earlier day`;
}

function panelOf(field: Field) {
  const pattern = patternOf(field);
  const { startView = 'month', minView = hasTime(field) ? 'hour' : 'month', maxView = 'decade' } = field.options;
  const { weekStart = config.weekStart, closeButton = false, autoclose = true } = field.options;
  return new DatePanel({
    startView,
    minView,
    maxView,
    weekStart,
    closeButton,
    autoclose,
    limits: limitsOf(field),
    showsDay: hasDay(pattern),
    read: text => readMoment(text, pattern),
    onPick: date => pick(field, writeInPattern(date, pattern)),
    mayClear: () => !field.isRequired,
    onClear: () => enter(field, ''),
  });
}

const shownText = (field: Field) => field.typed ?? field.unwritten ?? field.value;
const hasTime = ({ options }: Field) => options.dateType === 'datetime';
const patternOf = (field: Field) => field.options.dateFormat ?? (hasTime(field) ? usualWithTime() : 'dd-mm-yyyy');
const usualWithTime = () => (config.isApp ? 'DD-MM-YYYY HH:mm' : 'dd-mm-yyyy hh:ii:ss');
const limitsOf = ({ options }: Field): Limits => ({ first: readMoment(options.startDate), last: readMoment(options.endDate) });

function initialOf({ options: { initialDate }, record }: Field) {
  return (typeof initialDate === 'function' ? initialDate(record) : initialDate) || undefined;
}

/** What is no date is shown as it stands. */
function inPattern(value: unknown, pattern: string, before?: Date) {
  const moment = readMoment(value, pattern, before);
  return moment ? writeInPattern(moment, pattern) : String(value ?? '');
}
