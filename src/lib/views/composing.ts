/**
 * Whether a key goes to an input method, as for Chinese or Japanese. Its Enter only takes over what was composed.
 * Safari reports that Enter after the end of the composition, and tells it only by the code 229.
 */
export const isForInputMethod = ({ isComposing, keyCode }: KeyboardEvent) => isComposing || keyCode === 229;

/** Whether Enter was pressed to enter what stands in an input. Left alone, it would submit the form around that. */
export const isEnterInInput = (event: KeyboardEvent) =>
  event.key === 'Enter' && !isForInputMethod(event) && event.target instanceof HTMLInputElement;

const singleLines = ['text', 'password', 'email', 'tel', 'number'];

/** For a few fields whose button stands outside their form: Enter in one of them, which is "Go" on a phone, presses it. */
export function onEnter(fields: HTMLElement, press: () => unknown) {
  fields.addEventListener('keydown', event => {
    if (!isEnterInInput(event) || !singleLines.includes((event.target as HTMLInputElement).type)) return;
    event.preventDefault();
    void press();
  });
}
