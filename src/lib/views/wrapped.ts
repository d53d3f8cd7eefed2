/** An element, or a set of them as a page's own libraries wrap it. */
export type Wrapped<N extends Node = HTMLElement> = N | ArrayLike<N>;
export const unwrapped = <N extends Node>(given?: Wrapped<N> | null) => (given instanceof Node ? given : given?.[0]);
