/*
 * Draws a colour as two inputs over one text: a text input, and the device's colour input inside
 * the swatch before it. Typing only notes the text; a change, a blur or a choice in the device's
 * picker commits it. The drawing function stands apart from the control, so that another control
 * can reuse it and receive the text element through `watch`.
 */
import { html } from 'lit-html';
import { live } from 'lit-html/directives/live.js';
import { ref } from 'lit-html/directives/ref.js';
import { control, type ControlOf } from '../definition';
import { commitTyping, dropTyping, enteredValue, noteTyping, shownText, type Typing } from '../text/typing';

/** A colour as text, without label and palette. */
export const ColorPickerInput = control<string, {}, Typing>('ColorPickerInput', {
  event: 'trigger:input:blured',
  details: () => [],
  writes: 'loudly',
  label: 'own',
  read: stored => String(stored ?? ''),
  follow: dropTyping,
  commit: field => commitTyping(field),
  draw: field => colourInput(field),
});

/** The swatch before the text opens the device's own picker, for every colour that a palette lacks. */
export function colourInput(field: ControlOf<string, {}, Typing>, watch?: (input?: Element) => void) {
  const text = shownText(field);
  // The commit comes first, so whoever listens for the event runs after it.
  const leave = () => {
    commitTyping(field);
    field.trigger('trigger:input:blured');
  };
  // Only text that CSS accepts as a colour enters the style. "red" paints the swatch, but the
  // device's input takes six hex digits and so starts at #000000.
  return html`<span class="veska-input veska-colour">
    <span class="swatch" style=${CSS.supports('color', text) ? `background: ${text}` : ''}>
      <input type="color" aria-label="More colours" .value=${/^#[\da-f]{6}$/i.test(text) ? text : '#000000'} ?disabled=${field.isLocked}
        @change=${(event: Event) => commitTyping(field, enteredValue(event).toUpperCase())}>
    </span>
    <input type="text" ${field.attributes({ placeholder: field.options.placeholder })} ${ref(watch)} spellcheck="false"
      .value=${live(text)} ?readonly=${field.isLocked}
      @input=${(event: Event) => noteTyping(field, event)} @change=${() => commitTyping(field)}
      @focus=${() => field.trigger('trigger:input:focused')} @blur=${leave}>
  </span>`;
}
