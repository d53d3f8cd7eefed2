import type { Control } from '../control';

/** What the controls share in which people type: the text stays theirs until they leave the input or submit. */
export interface Typing {
  /** What stands in the input and is not written yet. */
  typed?: string;
}
type Field = Pick<
  Control<string, { maxlength: number }>,
  'value' | 'change' | 'render' | 'error' | 'showError' | 'options' | 'definition'
> &
  Typing;

/** What stands in the input, list or text area that raised an event. */
export const enteredValue = ({ target }: Event) => (target as HTMLInputElement).value;

export const shownText = (field: Field) => field.typed ?? field.value;

/** The error goes with the first key: going on blur, it would move the button that is being pressed. */
export function noteTyping(field: Field, event: Event, text = enteredValue(event)) {
  field.typed = text;
  field.error = undefined;
  field.render();
}

/** What is wrong with a text beyond its limit. The browser's own limit cuts a pasted address without a word, and its link leads nowhere. */
export const tooLong = ({ length }: string, limit = Infinity) =>
  length > limit ? `Use at most ${limit} characters. These are ${length}.` : undefined;

/** A text that is too long stays in the input, and the record keeps what it had. What is stored may be longer than its limit of today. */
export function commitTyping(field: Field, text = field.typed, usualLimit = Infinity) {
  if (text === undefined) return;
  const { maxlength = field.definition?.length?.[1] ?? usualLimit } = field.options;
  const refusal = tooLong(text, Math.max(maxlength, field.value.length));
  field.typed = refusal && text;
  if (refusal) return field.showError(refusal);
  if (text === field.value) field.render();
  else field.change(text);
}

export const dropTyping = (field: Typing & { error?: string }) => {
  field.typed = field.error = undefined;
};
