type Step = () => unknown;

/** The newest last. */
const steps = new Set<Step>();
let announce: (() => void) | undefined;

/** Has Back take this step in place of leaving the page: something is open that it closes. Returns the end of that. */
export function takeBack(step: Step) {
  steps.add(step);
  announce?.();
  return () => void steps.delete(step);
}

export const backStep = () => [...steps].at(-1);

export function whenBackIsTaken(tell: () => void) {
  announce = tell;
}
