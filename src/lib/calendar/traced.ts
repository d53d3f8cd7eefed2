import { getLogger } from '../log';

/** Writes the start or the stop of a calendar module to the trace log. */
export function traced(step: 'onStart' | 'onStop', work: () => unknown) {
  const log = getLogger('VESKA.Extension.Calendar');
  log.trace(`Calendar Module ${step} begin`);
  work();
  log.trace(`Calendar Module ${step} end`);
}
