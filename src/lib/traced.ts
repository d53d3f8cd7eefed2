import { getLogger } from './log';

/** Runs the start or the stop of a module, such as "Extension.Calendar", between two lines of its trace log. */
export function traced(module: string, step: 'onStart' | 'onStop', work: () => unknown) {
  const log = getLogger(`VESKA.${module}`);
  const title = module.replace('Extension.', '').replace('.', ' ');
  log.trace(`${title} Module ${step} begin`);
  work();
  log.trace(`${title} Module ${step} end`);
}
