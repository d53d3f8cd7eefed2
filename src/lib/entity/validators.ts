// Rules for a field's `rules`: `phone: text({ rules: [validators.phoneNumber] })`.
import { momentOf } from './dates';
import type { Row, Rule } from './fields';
import { isValidId } from './ids';
import { patterns } from './rules';
import { sentence } from './texts';
import { isEmpty, isOn } from './values';

/** Makes a rule that passes an empty value: refusing that is left to `required`. */
/* @__NO_SIDE_EFFECTS__ */
function demands(isGood: (value: unknown) => unknown, message: string): Rule {
  // A rule gives false for a value that passes and the message for one that fails. The empty test
  // comes first, so `isGood` never has to deal with null or blank text.
  return value => !isEmpty(value) && !isGood(value) && message;
}

/* @__NO_SIDE_EFFECTS__ */
function matches(pattern: RegExp, message: string) {
  // One pattern serves every call, so it must not have the `g` or `y` flag: `test` would then go
  // on from where the last match ended.
  return demands(value => pattern.test(String(value)), message);
}

export const email = matches(patterns.email.allows, ' must be a valid email');
export const url = matches(patterns.url.allows, ' must be a valid url');
export const creditCard = matches(/^\d{4}-?\d{4}-?\d{4}-?\d{4}$/, 'must be must be a valid credit card number');
/**
 * The area code may be left out; eight digits must follow, split as 2, 2, 1 and 3. "0412 345 678"
 * is read as 04, 12, 34, 5 and 678.
 */
export const phoneNumber = matches(/^\(?((0|\+61)[23478])?\)?[ -]?\d{2}[ -]?\d{2}[ -]?\d[ -]?\d{3}$/, 'Must be a valid phone number');

/**
 * The clock is read at each check, not on load. A moment that comes out as NaN fails here and in
 * `pastTime`, as comparisons with NaN are false.
 */
export const futureTime = demands(value => Number(momentOf(value)) > Date.now(), 'Must be in the future');
export const pastTime = demands(value => Number(momentOf(value)) < Date.now(), 'Must be in the past');
export const greaterThanZero = demands(value => Number(value) > 0, 'Must be greater than 0');
export const idNumericOrUuid = demands(isValidId, 'This field must be numeric or a UUID');

/** For a field that holds JSON: what has arrived parsed is sound, and a text must parse. */
export const jsonText = demands(value => typeof value !== 'string' || parses(value), 'Must be valid JSON');

export const greaterThanDate =
  (other: string): Rule =>
  (value, { key, values }) =>
    Number(momentOf(value)) < Number(momentOf(values[other])) && `${key} must be after ${other}`;

export const notNull: Rule = value => value === null && ' is required';

/**
 * Everything but 1, "1" and true counts as off, so an unset value passes when `wanted` is false.
 */
export const acceptance =
  (wanted: boolean): Rule =>
  value =>
    isOn(value) !== wanted && `This field must be ${wanted}`;

/**
 * What stands under the key with "_" goes first, unless it is null or undefined. If neither is set
 * there is no length, and the rule passes.
 */
export const collectionSize =
  (message: string): Rule =>
  (value, { key, values }) =>
    (values[`_${key}`] ?? value)?.length === 0 && message;

export const signature =
  (message: string): Rule =>
  value =>
    !partOf(value, 'json') && message;

export const internalAttribute =
  (name: string): Rule =>
  (value, { key, values }) =>
    isEmpty(partOf(values[`_${key}`] ?? value, name)) && `${sentence(name)} is required`;

export const validateGoogleStreet: Rule = (_, { values }) => values.google_street === false && 'Please enter a valid street address';

export const passwords: Rule = (value, { values }) =>
  (value ?? '') !== (values.confirm_password ?? '') && 'Please ensure your Password and Confirm Passwords match';

export const requiredPasswordIfNew: Rule = (value, { key, values }) => {
  const { length } = String(value ?? '').trim();
  // An id of 0 counts as new, too.
  return !values.id && length < 12 && `${sentence(key)} ${length ? 'must be at least 12 characters' : 'is required'}`;
};

export function digits({ integer, fraction }: { integer: number; fraction: number }): Rule {
  const isSound = integer >= 0 && fraction >= 0 && integer + fraction > 0;
  // This rule does not go through `demands`, so a wrong setup shows up even on an empty field.
  if (!isSound) return () => `Invalid validation rule: digits${JSON.stringify({ integer, fraction })}`;
  // With 3 and 2 this is ^\d{0,3}(\.\d{1,2})?$: "123.45" and ".5" pass, "1234" and "5." do not.
  // With an integer of 0, the "0?" still lets "0.5" through.
  const pattern = new RegExp(`^${integer ? `\\d{0,${integer}}` : '0?'}${fraction ? `(\\.\\d{1,${fraction}})?` : ''}$`);
  return matches(pattern, ` must be a number with no more than ${integer} digits before the decimal point and ${fraction} after`);
}

const videoPaths = new Map([
  ['youtube.com', /^\/watch\?v=./],
  ['www.youtube.com', /^\/watch\?v=./],
  ['youtu.be', /^\/./],
  ['vimeo.com', /^\/\d+($|[/?])/],
  ['mpora.com', /^\/videos\/[^/]+\/embed/],
]);

/** The host is read from the address: a known one further down the path makes no link good. */
export const validateVideoUrl: Rule = value => {
  if (isEmpty(value)) return 'Invalid URL entered';
  // A text that does not match leaves both parts '', and '' is no known host.
  const [, host = '', path = ''] = /^(?:https?:\/\/)?([^/]+)(.*)$/i.exec(String(value)) ?? [];
  const wanted = videoPaths.get(host.toLowerCase());
  return wanted ? !wanted.test(path) && 'Invalid URL entered' : 'Invalid URL entered!';
};

/** A related value is a record on the client and a plain row on the server. */
const partOf = (value: unknown, key: string) => ((value as Row | null)?.attributes ?? value)?.[key];

/**
 * The parsed value is dropped: "7" and "null" pass just as an object does.
 */
function parses(text: string) {
  try {
    JSON.parse(text);
    return true;
  } catch {
    return false;
  }
}
