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

/** Below this width a side panel covers its page. */
export const hasRoomForPanel = () => matchMedia('(width > 64rem)').matches;

/** On a phone Back closes what covers its page, until the signal ends that. */
export function closeByBack({ signal }: { signal: AbortSignal }, close: Step) {
  if (!hasRoomForPanel()) signal.addEventListener('abort', takeBack(close));
}

export const backStep = () => [...steps].at(-1);

export function whenBackIsTaken(tell: () => void) {
  announce = tell;
}
