import { isSame } from '../../src/lib/entity';
import type { Caller } from './caller';
import type { Change } from './rules';

/** Fields that the server and administrators set. Whoever else may change the whole record sends them along in vain. */
export function keepReserved(keys: readonly string[], { values, before }: Change, caller: Caller) {
  if (caller.mayDoAnything) return;
  // What this person may not even read comes back empty.
  const lost = keys.filter(key => before && (values[key] ?? null) !== null && !isSame(values[key], before[key] ?? null));
  if (lost.length) console.warn(`Not saved, since only administrators set them: ${lost.join(', ')}`);
  for (const key of keys) delete values[key];
}
