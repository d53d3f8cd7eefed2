// Answers that are one value under one key.
import { isEmpty, isOn, patterns, type Row } from '../../../lib/entity';
import { replaceWordChars, textOfMarkup } from '../../../lib/text';
import { cellOf, codec, demand, rowsIn } from './codec';

const valueIn = (stored: unknown, key: string) => rowsIn(stored)[0]?.[key];

/** Compares whole texts, with their case. A number equals a text that reads as that number. */
const equals = (value: unknown, wanted: unknown) =>
  !isEmpty(wanted) &&
  (typeof value === 'number' || typeof wanted === 'number' ? Number(value) === Number(wanted) : plain(value) === plain(wanted));

/** Some inputs make typographic characters plain and drop the blanks around a text, and others keep them as they were typed. */
const plain = (value: unknown) => (typeof value === 'string' ? replaceWordChars(value).trim() : value);

const keyed = <Value>(key: string) =>
  codec<Value | null>({
    getData: stored => valueIn(stored, key) || null,
    setData: value => (value ? { [key]: value } : {}),
    getDisplayData: stored => cellOf(valueIn(stored, key)),
    checkAnswered: stored => !!valueIn(stored, key),
    checkContains: (stored, wanted) => !!valueIn(stored, key) && equals(valueIn(stored, key), wanted),
  });

const formats = new Map([
  ['NUMERIC', { allows: patterns.number.allows, says: 'must be a number' }],
  ['EMAIL', { allows: patterns.email.allows, says: 'must be a valid email' }],
  ['URL', { allows: patterns.url.allows, says: 'must be a valid URL' }],
]);

/** The message for a text that may not be entered. Whichever test has failed, it names them all. */
function validateText(text: string | null, question: Row) {
  const format = formats.get(String(question.validation).toUpperCase());
  const required = demand(question);
  if (!format) return isEmpty(text) && required;
  const isWrong = isEmpty(text) ? required : !format.allows.test(String(text).trim());
  return isWrong && (required ? `${required}, and ${format.says}` : `${question.name} ${format.says}`);
}

export const textAnswer = { ...keyed<string>('text'), validate: validateText };

/** People read and compare the words of an answer that was written with formatting; its markup is only stored. */
export const formattedText = {
  ...textAnswer,
  validate: (text: string | null, question: Row) => validateText(wordsIn(text, question) || text, question),
  getDisplayData: (stored: unknown, question: Row) => cellOf(wordsIn(valueIn(stored, 'text'), question)),
  checkContains: (stored: unknown, wanted: unknown) =>
    textAnswer.checkContains(stored, wanted) || textAnswer.checkContains({ text: textOfMarkup(valueIn(stored, 'text')) }, wanted),
};

const wordsIn = (text: string | null, { show_wysiwyg }: Row) => (isOn(show_wysiwyg) ? textOfMarkup(text) : text);

/** "DD-MM-YYYY" */
export const dateAnswer = keyed<string>('date');

export const pointAnswer = { ...keyed<number>('value'), setScore: (point: number | null) => Number(point) || null };

/** Older answers of 0 were stored without their key. A slider has no other way to be empty. */
const numberIn = (stored: unknown) => (stored ? (valueIn(stored, 'value') ?? 0) : undefined);

/** Stored bounds may be the wrong way round. */
const boundsOf = ({ minimum, maximum }: Row) => [Number(minimum), Number(maximum)].sort((one, other) => one - other) as [number, number];

/** An untouched slider answers its minimum. */
export const numberAnswer = codec<number>({
  getData(stored, question) {
    const [least, most] = boundsOf(question);
    const canBeZero = least <= 0 && most >= 0;
    return Number((canBeZero ? numberIn(stored) : valueIn(stored, 'value')) ?? least);
  },
  setData: value => ({ value }),
  setScore: value => value,
  validate(value, question) {
    const [least, most] = boundsOf(question);
    const isWithin = value >= least && value <= most;
    return (
      !isWithin && `${question.name} must be a number between ${least} and ${most}${isOn(question.required) ? ', and is required' : ''}`
    );
  },
  getDisplayData: stored => cellOf(numberIn(stored)),
  checkAnswered: stored => !isEmpty(numberIn(stored)),
  checkContains: (stored, wanted) => !isEmpty(numberIn(stored)) && equals(numberIn(stored), wanted),
});
