/*
 * Draws a box for each choice of a field and keeps the ticked ones on its record as ids. Inside
 * the control values are texts: `read` turns whatever is stored into texts, `draw` compares them
 * with the choices, and a press sends the toggled list through `field.write` to `write`, which
 * casts them back to ids.
 */
import { html, nothing } from 'lit-html';
import { AnyList } from '../../data';
import { castId } from '../../entity';
import { choicesOf, isUnfetched, listPairOf, recordOfChoice, valueTexts, type ChoiceOptions } from './choices';
import { control } from '../definition';
import { tick, toggled } from './tick';

export interface CheckBoxesOptions extends ChoiceOptions {
  /** The attribute that the list is read from, where that is not `name`; the records under "_submission" are kept in step. */
  submission: string;
  customCss: string;
}

/** Several of a list, a box for each. The values are written as ids. */
export const CheckBoxes = control<string[], CheckBoxesOptions, { hasWritten: boolean }>('CheckBoxes', {
  label: 'group',
  members: () => ({ hasWritten: false }),
  isDisabled: field => field.options.disabled || isUnfetched(field),
  // `submission` counts only until the first write, since `write` stores the ids under the field's
  // own name; reading on from `submission` would show the old ticks.
  read: (stored, { options: { submission }, record, hasWritten }) =>
    tickedIn(submission && !hasWritten ? (record?.get(submission) ?? stored) : stored),

  write(values, field) {
    const { submission = field.name } = field.options;
    const ids = values.map(castId);
    field.hasWritten = true;
    if (field.definition?.kind === 'many') return listPairOf(field.record, field.name, ids, choicesOf(field));
    const held = field.record!.attributes[`_${submission}`];
    const ticked = choicesOf(field)
      .filter(({ value }) => values.includes(value))
      .flatMap(choice => recordOfChoice(choice) ?? []);
    // Only records on offer get into this list, in the order of the choices. It changes silently
    // unless `silentChange` is false.
    if (held instanceof AnyList) held.set(ticked, { silent: field.options.silentChange ?? true });
    return { [field.name]: ids };
  },

  draw(field) {
    const ticked = new Set(field.value);
    const boxes = choicesOf(field).map(({ value, text, isDisabled }) =>
      tick({
        text,
        isOn: ticked.has(value),
        isLocked: field.isLocked || isDisabled,
        colour: field.options.textColor,
        given: field.attributes({ id: `${field.id}_${value}`, value, 'aria-label': undefined, 'aria-required': undefined }),
        press(isOn) {
          field.write(toggled(field.value, value, isOn));
          field.trigger('trigger:coreCheckBoxesChange', value);
        },
      }),
    );
    return html`<div class="tick-list" id=${field.id} style=${field.options.customCss ?? nothing}>${boxes}</div>`;
  },
});

/** Kept as an object, the ticked values are its keys. */
const tickedIn = (stored: unknown) =>
  stored && typeof stored === 'object' && !Array.isArray(stored) ? Object.keys(stored) : valueTexts(stored);
