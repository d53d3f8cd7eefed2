import { html } from 'lit-html';
import { live } from 'lit-html/directives/live.js';
import { device } from '../../../platform/device';
import type { AnyRecord } from '../../data';
import { control, type ControlOf } from '../definition';
import { commitTyping, dropTyping, noteTyping, shownText, type Typing } from '../text/typing';
import { readMoment, writeInPattern } from './patterns';

export interface TimePickerOptions {
  titleText: string;
  /** The pattern of what an Android phone writes, as "h:mm a". An iPhone and a browser always write "21:05". */
  dateFormat: string;
  /** Called in place of the write. */
  onInputChange(name: string, text: string, record?: AnyRecord): void;
}
type Field = ControlOf<string, TimePickerOptions, Typing>;

const pattern = 'HH:mm';
const halfTyped = 'Enter the whole time, or none';

/** The device's own time input. It shows the time as its owner is used to. */
export const TimePicker = control<string, TimePickerOptions, Typing>('TimePicker', {
  event: 'trigger:coreDatePickerChange',
  follow: dropTyping,
  commit,

  read(stored) {
    const moment = readMoment(stored, pattern);
    return moment ? writeInPattern(moment, pattern) : '';
  },

  write(entered, field) {
    const { onInputChange, dateFormat = pattern } = field.options;
    const moment = device.isNative && device.info.platform === 'android' && readMoment(entered, pattern);
    const text = moment ? writeInPattern(moment, dateFormat) : entered;
    if (!onInputChange) return { [field.name]: text || null };
    field.typed = entered;
    onInputChange(field.name, text, field.record);
    return {};
  },

  draw(field) {
    const change = (event: Event) => {
      noteTyping(field, event);
      if (!isHalfTyped(field)) commitTyping(field);
    };
    return html`<span class="veska-input">
      <input type="time" ${field.attributes({ class: 'veska-date-picker-input', title: field.options.titleText })}
        .value=${live(shownText(field))} ?disabled=${field.isLocked} @change=${change} @blur=${() => commit(field)}>
    </span>`;
  },
});

/** Such an input says that it is empty, and the stored time would be lost. */
const isHalfTyped = (field: Field) => !!field.el.querySelector('input')?.validity.badInput;

function commit(field: Field) {
  if (isHalfTyped(field)) return field.showError(halfTyped);
  if (field.error === halfTyped) field.showError();
  if (!field.options.onInputChange) commitTyping(field);
}
