/*
 * Draws a read-only rating as two inputs: one shows the band in words, such as "High (12)", the
 * other is hidden and holds the bare "12" under the field's name. A new value can enter through
 * the hidden input's change event.
 */
import { html } from 'lit-html';
import { control } from '../definition';
import { enteredValue } from '../text/typing';
import { translateValueToClass, translateValueToLabel } from './bands';

const translations = { translateValueToClass, translateValueToLabel };

/** Shows a rating in its band's name and colour. Nobody types here: on "trigger:input:focus" the screen offers a `RiskMatrix`. */
export const RiskField = control<string, {}, typeof translations>('RiskField', {
  writes: 'loudly',
  members: () => translations,
  read: stored => String(stored ?? ''),

  draw(field) {
    const { placeholder } = field.options;
    const className = `veska-risk-matrix-input ${translateValueToClass(field.value)}`;
    // A browser fires no change on a hidden input by itself: a script has to set the value and
    // dispatch the event. An empty value throws, and the rating stays.
    const take = (event: Event) => {
      if (!enteredValue(event)) throw new Error('Unexpected value: ');
      field.change(enteredValue(event));
    };
    return html`<span class="veska-input ${field.isLocked ? '' : 'can-be-opened'}">
      <input type="text" readonly ${field.attributes({ class: className, name: undefined, placeholder })}
        .value=${translateValueToLabel(field.value)}
        @focus=${({ target }: Event) => field.isLocked || field.trigger('trigger:input:focus', target)}>
      <input type="hidden" id="${field.id}_" name=${field.name} .value=${field.value} @change=${take}>
    </span>`;
  },
});
