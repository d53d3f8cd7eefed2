import { Problem } from '../problem';

/** A field of a request that should be text. Anything else counts as not given. */
export const textOf = (value: unknown) => (typeof value === 'string' || typeof value === 'number' ? String(value) : '');

/** Refuses when any of the fields has a complaint. */
export function refuseFields(complaints: { [field: string]: string | false | undefined }) {
  const errors = Object.entries(complaints).filter((entry): entry is [string, string] => Boolean(entry[1]));
  if (errors.length) throw new Problem(422, 'Please check your form', { errors: Object.fromEntries(errors) });
}
