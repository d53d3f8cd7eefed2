import type { Control } from '../control';

/** What the controls share in which people type: the text stays theirs until they leave the input or submit. */
export interface Typing {
  /** What stands in the input and is not written yet. */
  typed?: string;
}
type Field = Pick<Control<string>, 'value' | 'change' | 'render' | 'error'> & Typing;

/** What stands in the input, list or text area that raised an event. */
export const enteredValue = ({ target }: Event) => (target as HTMLInputElement).value;

/** For a control that looks for what is typed among its choices. */
export const notAmongChoices = 'Choose it from the list, or empty the field';

export const shownText = (field: Field) => field.typed ?? field.value;

/** The error goes with the first key: going on blur, it would move the button that is being pressed. */
export function noteTyping(field: Field, event: Event, text = enteredValue(event)) {
  field.typed = text;
  field.error = undefined;
  field.render();
}

export function commitTyping(field: Field, text = field.typed) {
  if (text === undefined) return;
  field.typed = undefined;
  if (text === field.value) field.render();
  else field.change(text);
}

export const dropTyping = (field: Typing) => {
  field.typed = undefined;
};
