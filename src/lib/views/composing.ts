/**
 * Whether a key goes to an input method, as for Chinese or Japanese. Its Enter only takes over what was composed.
 * Safari reports that Enter after the end of the composition, and tells it only by the code 229.
 */
export const isForInputMethod = ({ isComposing, keyCode }: KeyboardEvent) => isComposing || keyCode === 229;
