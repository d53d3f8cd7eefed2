import discardIcon from '@tabler/icons/outline/arrow-back-up.svg?raw';
import clearIcon from '@tabler/icons/outline/x.svg?raw';
import { html, nothing } from 'lit-html';
import { live } from 'lit-html/directives/live.js';
import { device } from '../../../platform/device';
import type { Field as FieldDefinition } from '../../entity';
import { replaceWordChars, slugify, withoutMarks, withPlainDigits } from '../../text';
import { completeAddress, icon, isForInputMethod } from '../../views';
import { control, type ControlOf } from '../definition';
import { hideKeyboard, showKeyboard } from '../choices/host-entry';
import { tooltipMark, type Content } from '../label';
import { numberBeingTyped, plainNumber, takePoint, typedNumber } from './numbers';
import { commitTyping, dropTyping, enteredValue, noteTyping, type Typing } from './typing';

export interface TextFieldOptions {
  fieldType: 'text' | 'number' | 'email' | 'password' | 'search' | 'tel' | 'url' | 'date' | 'time';
  maxlength: number;
  autocomplete: AutoFill;
  /** Which of the host's keyboards opens, or else of the device's. */
  keyboardType: 'numeric' | 'decimal' | 'tel' | 'email' | 'url' | 'search';
  tabIndex: number;
  autoFocus: boolean;
  /** From the stored value to the shown text. */
  displayValue(value: string): string;
  /** What is typed is cut to the first match. */
  pattern: RegExp;
  /** Turns the filter of a number field off. */
  double: boolean;
  onKeyUp(this: Field, event: KeyboardEvent): void;
  /** Runs before the record is written. */
  onInputChange(this: Field, event?: Event): void;
  prefix: Content;
  /** The least width of the prefix, in twelfths of the field. */
  prefixSize: number;
  pretext: Content;
  postfix: Content;
  postfixSize: number;
  postfixTip: string;
  postLabel: Content;
  postLabelClass: string;
  clearButton: boolean;
  discardChangesButton: boolean;
  /** Locked until it is double-clicked, or Enter is pressed on it. */
  doubleClickToEdit: boolean;
}
interface Members extends Typing {
  isEditing?: boolean;
}
type Field = ControlOf<string, TextFieldOptions, Members>;

export const TextField = control<string, TextFieldOptions, Members>('TextField', {
  className: 'veska-textfield-wrapper',
  read: stored => String(stored ?? ''),
  follow,
  commit,
  shown: field => field.options.autoFocus && field.focus(),

  draw(field) {
    const { prefix, prefixSize, pretext, postLabel, postLabelClass, postfix, postfixSize, postfixTip, displayValue } = field.options;
    const text = field.typed ?? displayValue?.(field.value) ?? field.value;
    field.el.classList.toggle('empty', !text);
    return html`<span class="veska-input ${field.isLocked || isEditable(field) ? '' : 'can-be-opened'}">
      ${affix('pretext', prefix, prefixSize)}${affix('pretext', pretext)}
      ${input(field, text)}
      ${affix(`postfix ${postLabelClass ?? ''}`, postLabel)}${affix('postfix', postfixTip ? tooltipMark(postfixTip) : postfix, postfixSize)}
      ${buttons(field, text)}
    </span>`;
  },
});

function affix(className: string, content?: Content, twelfths?: number) {
  return content
    ? html`<span class=${className} style=${twelfths ? `min-width: ${(twelfths / 12) * 100}%` : nothing}>${content}</span>`
    : nothing;
}

function input(field: Field, text: string) {
  const { placeholder, disabled, tabIndex, keyboardType, doubleClickToEdit, autocomplete = 'off' } = field.options;
  const type = typeOf(field);
  // In a browser a real number input hides what it cannot read, and changes its value when the page is scrolled over it.
  const isPlainNumber = type === 'number' && !device.isNative;
  const given = field.attributes({
    type: isPlainNumber ? 'text' : type,
    inputmode: keyboardType ?? (isPlainNumber ? 'decimal' : undefined),
    title: doubleClickToEdit ? 'Double Click to edit' : undefined,
    tabindex: tabIndex,
    placeholder,
    autocomplete,
    disabled,
    readonly: !isEditable(field),
  });
  return html`<input ${given} .value=${live(text)}
    @beforeinput=${type === 'number' && !isPlainNumber ? takePoint : nothing}
    @input=${(event: Event) => noteTyping(field, event, filtered(field, enteredValue(event), text))}
    @change=${(event: Event) => takeChange(field, event, text)}
    @keydown=${(event: KeyboardEvent) => pressKey(field, event)}
    @keyup=${(event: KeyboardEvent) => releaseKey(field, event)}
    @dblclick=${() => beginEdit(field)}
    @focus=${(event: Event) => arrive(field, event)}
    @blur=${(event: Event) => leave(field, event)}>`;
}

function buttons(field: Field, text: string) {
  const { clearButton, discardChangesButton } = field.options;
  if (!isEditable(field)) return nothing;
  const clear = (event: Event) => {
    noteTyping(field, event, '');
    field.focus();
  };
  return [
    clearButton && text ? button('Clear', 'deleteicon', clearIcon, clear) : nothing,
    discardChangesButton ? button('Discard', 'discard-changes', discardIcon, event => discard(field, event)) : nothing,
  ];
}

/** A button inside the input. The focus stays in the text: leaving it would write what is about to be cleared. */
const button = (label: string, className: string, picture: string, press: (event: Event) => void) =>
  html`<button type="button" class="round ${className}" tabindex="-1" aria-label=${label} title=${label}
    @mousedown=${(event: Event) => event.preventDefault()} @click=${press}>${icon(picture)}</button>`;

const isEditable = (field: Field) => !field.isLocked && (field.isEditing || !field.options.doubleClickToEdit);
const isAddress = ({ options, definition }: Field) => options.fieldType === 'url' || ['url', 'link'].includes(String(definition?.pattern));
const isSlug = ({ options }: Field) => options.fieldClass?.includes('veska-slug');

function typeOf({ options, definition }: Field) {
  const { kind, pattern, secret }: Partial<FieldDefinition> = definition ?? {};
  return options.fieldType ?? (secret ? 'password' : kind === 'number' ? 'number' : pattern === 'email' ? 'email' : 'text');
}

function filtered(field: Field, text: string, before: string) {
  const { pattern, double } = field.options;
  // A slug loses its last dash, and nobody could type a second word. Nor may a first letter that is dropped take the dash along.
  if (isSlug(field)) return slugify(text) + (/\w[\s-]\W*$/.test(text) ? '-' : '');
  if (pattern) return text && (text.match(pattern)?.[0] ?? before);
  if (typeOf(field) !== 'number' || double) return text;
  const [kept] = numberBeingTyped.exec(inPlainSigns(text))!;
  return kept.length === text.length ? text : kept; // Exchanged under the cursor, a digit would send it to the end.
}

/** A pasted "$1,200.50" or "−33.8" would be cut to nothing, and "1 200" to 1. */
const inPlainSigns = (text: string) =>
  withPlainDigits(text)
    .replace('\u066B', '.') // The point of an Arabic number pad.
    .replace(/^\s*(?:[A-Z]{0,3}\p{Sc}\s*)?/u, '')
    .replace(/^[\u2212\u2013]/, '-')
    .replace(/(?<=^[+-]?\d{1,3}(?:\s\d{3})*)\s(?=\d{3}(?!\d))/g, '');

/** Hears of a value from elsewhere. One that could not be typed here is refused: the record gets its former value back. */
function follow(field: Field) {
  const {
    record,
    name,
    value,
    options: { pattern },
  } = field;
  dropTyping(field);
  if (pattern && value && !value.match(pattern)) record!.set({ [name]: record!.previous(name) }, { silent: true });
}

function commit(field: Field, event?: Event) {
  if (field.typed === undefined) return;
  // Blanks around a text are not seen: an address is refused for them, and a name sorted to the top.
  const plain = typeOf(field) === 'password' ? field.typed : visible(replaceWordChars(field.typed));
  field.typed = meant(field, plain);
  field.options.onInputChange?.call(field, event);
  commitTyping(field, field.typed, 255);
  if (['date', 'time'].includes(typeOf(field))) field.trigger('trigger:input:change', event, field.record);
}

/** Signs that nobody sees are no text: a name made of them would leave its rows in all lists without one. */
const visible = (text: string) => (/[^\s\p{DI}\u2800]/u.test(text) ? text.trim() : '');

function meant(field: Field, plain: string) {
  if (isSlug(field)) return slugify(plain);
  if (isAddress(field)) return completeAddress(plain);
  if (typeOf(field) === 'number') return plainNumber(typedNumber(field.el.querySelector('input')!, inPlainSigns(plain)));
  const isCode = ['email', 'tel', 'numeric'].includes(field.options.keyboardType ?? typeOf(field));
  return isCode ? withPlainDigits(withoutMarks(plain)).trim() : plain;
}

/** A password manager may fill the input without a key being pressed. */
function takeChange(field: Field, event: Event, shown: string) {
  if (enteredValue(event) !== shown) field.typed = enteredValue(event);
  commit(field, event);
}

function pressKey(field: Field, event: KeyboardEvent) {
  const { doubleClickToEdit, discardChangesButton } = field.options;
  if (isForInputMethod(event)) return;
  if (event.key === 'Escape' && (field.isEditing || (discardChangesButton && field.typed !== undefined))) return discard(field, event);
  if (event.key !== 'Enter') return;
  commit(field, event);
  if (!doubleClickToEdit) return;
  event.preventDefault();
  if (field.isEditing) endEdit(field, event);
  else beginEdit(field);
}

function releaseKey(field: Field, event: KeyboardEvent) {
  field.options.onKeyUp?.call(field, event);
  field.trigger('trigger:input:keyup', event, field.record);
}

function arrive(field: Field, event: Event) {
  if (field.isLocked) return;
  const enter = (text: string) => {
    commitTyping(field, typeOf(field) === 'number' ? plainNumber(text) : text);
    field.trigger('trigger:input:change', event, field.record);
  };
  if (isEditable(field)) showKeyboard({ input: event.target as HTMLInputElement, keyboardType: field.options.keyboardType, enter });
  field.trigger('trigger:input:focus', event, field.record);
}

function leave(field: Field, event: Event) {
  hideKeyboard(event.target as HTMLInputElement);
  commit(field, event);
  endEdit(field, event);
  field.trigger('trigger:input:blur', event, field.record);
}

function discard(field: Field, event: Event) {
  event.preventDefault(); // Escape would also close the dialog that the field stands in.
  dropTyping(field);
  endEdit(field, event);
  field.render();
}

function beginEdit(field: Field) {
  if (field.isLocked || isEditable(field)) return;
  field.isEditing = true;
  field.render();
}

/** An empty field stays open: nothing in it needs the lock, and locked it looks as though it could not be filled in. */
function endEdit(field: Field, event: Event) {
  if (!field.isEditing || !field.value) return;
  field.isEditing = false;
  field.render();
  field.trigger('trigger:input:deactivate', event);
}
