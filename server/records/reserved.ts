import type { Caller } from './caller';
import type { Change } from './rules';

/** Fields that the server and administrators set. Whoever else may change the whole record sends them along in vain. */
export function keepReserved(keys: readonly string[], { values }: Change, caller: Caller) {
  if (!caller.mayDoAnything) for (const key of keys) delete values[key];
}
