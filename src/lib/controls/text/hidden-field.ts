import { html } from 'lit-html';
import { control } from '../definition';
import { enteredValue } from './typing';

/** A value that travels with a form and that nobody edits. Only code raises a change on its input. */
export const HiddenField = control<string>('HiddenField', {
  label: 'own',
  writes: 'silently',
  read: stored => String(stored ?? ''),
  start: field => {
    field.el.hidden = true;
  },
  draw: field => html`<input type="hidden" id=${field.id} name=${field.name} .value=${field.value}
    @change=${(event: Event) => field.change(enteredValue(event))}>`,
});
