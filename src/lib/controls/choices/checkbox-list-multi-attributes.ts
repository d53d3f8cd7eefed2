/*
 * Shows several flags of one record as boxes in a fieldset. The record is the only state:
 * `template` reads each flag from it, and a press goes through `turn`, which writes the flag back
 * and then tells the listeners.
 */
import { html } from 'lit-html';
import type { AnyRecord } from '../../data';
import { View } from '../../views';
import { attributes } from '../attributes';
import { isSet } from './marks';
import { tick } from './tick';

export interface CheckboxListMultiAttributesOptions {
  model: AnyRecord;
  /** From each attribute to the text beside its box. */
  modelAttributes: { [attribute: string]: string };
  labelName?: string;
  listClass?: string;
  itemClass?: string;
  readonly?: boolean;
}

/** Several flags of one record under one title. Raises "click:options:<attribute>" with the new state. */
export class CheckboxListMultiAttributes extends View<CheckboxListMultiAttributesOptions> {
  static override className = 'veska-checkbox-list-multi-attributes';

  override template() {
    const { modelAttributes, labelName, listClass = '', itemClass, readonly } = this.options;
    const boxes = Object.entries(modelAttributes).map(([attribute, text]) =>
      tick({
        text,
        isOn: isSet(this.model.get(attribute)),
        isLocked: readonly,
        given: attributes({ attribute, class: itemClass }),
        press: isOn => this.turn(attribute, isOn),
      }),
    );
    return html`<fieldset class="tick-list ${listClass}"><legend>${labelName}</legend>${boxes}</fieldset>`;
  }

  /**
   * The record is set before the event is raised, so a listener that reads it finds the new state.
   * The record gets 1 or 0, the listener true or false.
   */
  private turn(attribute: string, isOn: boolean) {
    this.model.set({ [attribute]: isOn ? 1 : 0 });
    this.trigger(`click:options:${attribute}`, isOn);
  }
}
