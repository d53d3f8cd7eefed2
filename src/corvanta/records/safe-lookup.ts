import { AnyRecord } from '../../lib/data';

/** A property's name, or that of a record's value, or a method's name with its argument or arguments. */
type Step = string | { [method: string]: unknown };

/** Follows a path that is data, and ends quietly at a missing link: `safeLookup(record, [{ related: 'member_id' }, { get: 'email' }])`. */
export function safeLookup(start: unknown, path: readonly Step[]): unknown {
  return path.reduce<any>((value, step) => {
    // Nothing is known about what lies on the way.
    if (value == null) return value;
    if (typeof step === 'string') return value[step] ?? (value instanceof AnyRecord ? value.get(step) : undefined);
    const [[method, given] = []] = Object.entries(step);
    if (method === undefined) return value;
    return typeof value[method] === 'function' ? value[method](...(Array.isArray(given) ? given : [given])) : undefined;
  }, start);
}
