import { html, nothing } from 'lit-html';
import { AnyList } from '../../data';
import { type Choice, type ChoiceOptions } from './choices';
import { isSet } from './marks';

/** Whether a value is none of the choices, once those have come. It stays in the record. */
export function isStray(value: string, choices: readonly Choice[], { options }: Partial<ChoiceOptions>) {
  const haveCome = !(options instanceof AnyList) || (options.length > 0 && !options.isLoading);
  return haveCome && isSet(value) && !choices.some(choice => choice.value === value);
}

export function strayNote(isLocked: boolean) {
  const advice = isLocked ? nothing : ' It is kept unless you choose another.';
  return html`<small class="notes">The present value is not among these choices.${advice}</small>`;
}
