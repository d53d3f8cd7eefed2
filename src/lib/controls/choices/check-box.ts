import { html } from 'lit-html';
import { live } from 'lit-html/directives/live.js';
import { confirm } from '../../views';
import { isSet } from './marks';
import { control } from '../definition';

export interface CheckBoxOptions {
  /** A plain box before its text, as for terms and filters, in place of the sliding one. */
  inputFirst: boolean;
  /** Asked before the box is ticked. */
  confirmCheck: string;
  /** Asked before the box is cleared. */
  confirmUnCheck: string;
}

/** Yes or no, kept as 1 or 0. */
export const CheckBox = control<0 | 1, CheckBoxOptions>('CheckBox', {
  label: 'own',
  read: stored => (isSet(stored) ? 1 : 0),
  details: () => [],

  draw(field) {
    const { confirmCheck, confirmUnCheck, inputFirst } = field.options;
    const press = async (event: Event) => {
      const question = field.value ? confirmUnCheck : confirmCheck;
      if (question) field.render(); // Nothing shows as changed before the answer.
      if (!question || (await field.waitFor(confirm(question)))) field.write(field.value ? 0 : 1);
      field.announce(field.value);
      field.trigger('trigger:input:change', event, field.record);
    };
    // The browser has ticked the box before anybody was asked: `live` puts it back.
    return html`<span class=${inputFirst ? 'tick' : 'veska-check-box'}>
      <input type="checkbox" value="1" ${field.attributes()} .checked=${live(!!field.value)} ?disabled=${field.isLocked} @change=${press}>
      ${field.label()}
    </span>`;
  },
});
