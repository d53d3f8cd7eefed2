/*
 * Draws a slider for one number or for a range, with number inputs beside it unless they are
 * turned off. What is shown comes from `read`: the record's value or, during a drag that is not
 * written yet, the range held in `dragged`. Typing is held apart in `typed` until `commit` brings
 * it within the bounds and writes it. Both are cleared before the write, so that a drawing after
 * it shows the written value.
 */
import { html, nothing } from 'lit-html';
import { live } from 'lit-html/directives/live.js';
import { attributes } from '../attributes';
import { control, type ControlOf } from '../definition';
import { enteredValue } from '../text/typing';
import { plainNumber, takePoint, typedNumber } from '../text/numbers';
import { numberOf, scaleOf, track, within, type ScaleOptions } from './scale';
import type { Range } from './two-handles';

export interface SliderOptions extends ScaleOptions {
  /** Two handles, and `{ min, max }` in the record. */
  range: boolean;
  showRangeInputs: boolean;
  /** The values in words, with the placeholder as their unit. */
  showRangeValues: boolean;
  /** A range is written when its handle is let go, not at every step. */
  changeAfterDrag: boolean;
  minLabel: string;
  maxLabel: string;
  valueLabel: string;
}

type End = 'value' | 'min' | 'max';
interface Members {
  /**
   * The text as typed, for drawing, and the same as a plain number, for `commit`.
   */
  typed?: { end: End; text: string; number: string };
  /** Where the handles are while nothing is written yet. */
  dragged?: Range;
  enable(isEnabled: boolean): void;
}
type Field = ControlOf<number | Range, SliderOptions, Members>;

export const Slider = control<number | Range, SliderOptions, Members>('Slider', {
  event: 'trigger:onInputChanged',
  // Listeners get the record and one number, or the record and both ends.
  details: (value, { record }) => (typeof value === 'number' ? [record, value] : [record, value.min, value.max]),
  members: field => ({ enable: isEnabled => field.setReadOnly(!isEnabled) }),
  commit,

  // A handle always stands somewhere, and what is seen is what a save sends.
  start({ record, name, options }) {
    // Only a missing or empty value is filled, so a stored 0 stays; silent, since nobody has
    // changed anything yet.
    if (name && (record?.get(name) ?? '') === '') record?.set({ [name]: scaleOf(options).min }, { silent: true });
  },

  read(stored, { options, dragged }) {
    const { min, max } = scaleOf(options);
    // `Object(null)` is an empty object, so a missing range does not throw. Each end falls back
    // alone: a stored minimum of 20 without a maximum reads as 20 to 100 on a scale of 1 to 100.
    const ends = Object(stored) as Partial<Range>;
    return options.range ? (dragged ?? { min: numberOf(ends.min) ?? min, max: numberOf(ends.max) ?? max }) : (numberOf(stored) ?? min);
  },

  draw(field) {
    const { showRangeValues, showRangeInputs = true, range } = field.options;
    const ends: End[] = range ? ['min', 'max'] : ['value'];
    const input = (end: End) => (showRangeInputs ? numberInput(field, end) : nothing);
    return html`
      ${showRangeValues ? html`<div class="range-values">${ends.map(end => inWords(field, end))}</div>` : nothing}
      <div class="veska-slider">${range ? [input('min'), twoHandles(field), input('max')] : [oneHandle(field), input('value')]}</div>`;
  },
});

function oneHandle(field: Field) {
  // The field's own attributes go to the number input where there is one; the handle then takes
  // only its name from the label.
  const named = field.options.showRangeInputs === false ? field.attributes() : attributes({ 'aria-labelledby': `${field.id}-label` });
  return track(scaleOf(field.options), valueAt(field, 'value'), field.isLocked, named, value => field.change(value));
}

function twoHandles(field: Field) {
  return field.widget(async (el, _, change) => {
    // Loaded only when a range is drawn.
    const { startTwoHandles } = await import('./two-handles');
    const drag = (range: Range) => {
      field.dragged = range;
      field.render();
    };
    const release = (range: Range) => {
      field.dragged = undefined;
      change(range);
    };
    return startTwoHandles(el, field.value as Range, {
      scale: scaleOf(field.options),
      names: [captionOf(field, 'min'), captionOf(field, 'max')],
      ...(field.options.changeAfterDrag ? { onMove: drag, onRelease: release } : { onMove: change }),
    });
  });
}

function numberInput(field: Field, end: End) {
  const { placeholder } = field.options;
  // Two inputs cannot share the field's id, so each end adds its own ending and caption.
  const own = end === 'value' ? {} : { id: field.id + (end === 'min' ? 'Min' : 'Max'), 'aria-label': captionOf(field, end) };
  // `live` compares with what the input really holds: after 250 is cut to 100, the next draw
  // replaces the text even if 100 was also drawn last time.
  const text = field.typed?.end === end ? field.typed.text : String(valueAt(field, end));
  return html`<span class="veska-input">
    <input type="number" ${field.attributes({ ...scaleOf(field.options), placeholder, ...own })} .value=${live(text)} ?readonly=${field.isLocked}
      @beforeinput=${takePoint} @input=${(event: Event) => {
        field.typed = { end, text: enteredValue(event), number: plainNumber(typedNumber(event.target as HTMLInputElement)) };
      }} @change=${() => commit(field)}>
  </span>`;
}

/** What is typed is brought within the bounds; neither end of a range passes the other. */
function commit(field: Field) {
  if (!field.typed) return;
  const { end, number } = field.typed;
  const { min, max } = scaleOf(field.options);
  // An emptied input gives its own bound. On 1 to 100 with a range of 20 to 60, a typed maximum of
  // 10 becomes 20 and 250 becomes 100.
  const typed = numberOf(number) ?? (end === 'max' ? max : min);
  const value = field.value;
  field.typed = undefined;
  if (typeof value === 'number') field.change(within(typed, min, max));
  else if (end === 'min') field.change({ min: within(typed, min, value.max), max: value.max });
  else field.change({ min: value.min, max: within(typed, value.min, max) });
}

const inWords = (field: Field, end: End) =>
  html`<span class="range-values-${end}">${captionOf(field, end)}: <b>${valueAt(field, end)}</b> ${field.options.placeholder}</span>`;

const valueAt = ({ value }: Field, end: End) => (typeof value === 'number' ? value : value[end as keyof Range]);
const captionOf = ({ options }: Field, end: End) => options[`${end}Label`] ?? { min: 'Min', max: 'Max', value: 'Value' }[end];
