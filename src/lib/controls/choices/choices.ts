import { AnyList, AnyRecord } from '../../data';
import { relationOf, type Field } from '../../entity';
import { isSet } from './marks';

/** A record, an entry of an enumeration such as `{ value, option }`, or a plain value. */
export type Item = AnyRecord | { readonly [key: string]: any } | string | number; // Enumerations have keys of their own.
type Reader = string | ((item: any) => unknown); // The screen knows what its items are.

/** What every control that offers a list can be told. */
export interface ChoiceOptions {
  /** Unless given, the choices of the record's field. */
  options: AnyList | readonly Item[];
  /** Unless given, `id`; for what has none, `value`. */
  valueField: Reader;
  /** Unless given, what the entity is displayed by, `name` or `option`. */
  optionField: Reader;
  /** An attribute, optionally followed by " DESC". */
  sortBy: string;
  optionsFilter(item: any, position: number, all: readonly any[]): unknown;
  /** The attribute that marks what cannot be chosen. */
  isDisabled: string;
  /** The leading entry; a text stands for one with the empty value. */
  empty: string | { value: unknown; option: string };
}

export interface Choice {
  /** The value as text, as the page reports it. */
  value: string;
  text: string;
  isDisabled?: boolean;
  /** "Select a …" must not look like a choice that was made. */
  isInvitation?: boolean;
  item?: Item;
}

interface Chooser {
  options: Partial<ChoiceOptions>;
  definition?: Field;
}

export function choicesOf({ options, definition }: Chooser): Choice[] {
  const { optionsFilter, sortBy } = options;
  const given = options.options ? [...options.options] : (definition?.choices ?? []);
  const items = sortBy ? sorted(given, sortBy) : given;
  return (optionsFilter ? items.filter(optionsFilter) : items).map(item => choiceOf(item, options));
}

export const choiceWith = (value: unknown, field: Chooser) => choicesOf(field).find(choice => choice.value === valueText(value));

export function choiceOf(item: Item, options: Partial<ChoiceOptions>): Choice {
  const { optionField, isDisabled } = options;
  const text = optionField ? readWith(optionField, item) : usualText(item);
  return {
    item,
    value: valueText(valueOfItem(item, options)),
    text: String((typeof text === 'function' ? text(item) : text) ?? ''),
    isDisabled: !!isDisabled && typeof item === 'object' && isSet(attributeOf(item, isDisabled)),
  };
}

export const valueOfItem = (item: Item, { valueField }: Partial<ChoiceOptions>) =>
  valueField ? readWith(valueField, item) : (attributeOf(item, 'id') ?? attributeOf(item, 'value'));

export function leadingChoice({ empty }: Partial<ChoiceOptions>): Choice[] {
  if (empty === undefined) return [];
  if (typeof empty === 'string') return [{ value: '', text: empty, isInvitation: true }];
  const value = valueText(empty.value);
  return [{ value, text: empty.option, isInvitation: !value || value === '0' }];
}

/** A plain value is its own every attribute. */
export function attributeOf(item: Item, key: string): unknown {
  if (item instanceof AnyRecord) return item.get(key);
  return typeof item === 'object' ? item[key] : item;
}

/** The form in which values are compared: 5 is "5", true is "1", a record is its id. */
export function valueText(value: unknown): string {
  if (typeof value === 'boolean') return value ? '1' : '0';
  return value && typeof value === 'object' ? valueText((value as { id?: unknown }).id) : String(value ?? '');
}

/** The values of a stored list, also of one that was kept as "1,12" or as an object. */
export function valueTexts(stored: unknown): string[] {
  if (stored == null || stored === '' || stored === false) return [];
  const values =
    typeof stored === 'object'
      ? Object.values(stored)
      : String(stored)
          .split(',')
          .map(text => text.trim());
  return values.map(valueText);
}

export const recordOfChoice = (choice?: Choice) => (choice?.item instanceof AnyRecord ? choice.item : null);

/** One chosen value with its record: the record under "_name", the value under "name". */
export function pairOf({ name, options, definition }: Chooser & { name: string }, value: unknown, chosen?: Choice) {
  const record = recordOfChoice(chosen);
  const isText = !definition || definition.kind === 'text';
  const emptyIsNull = typeof options.empty === 'object' && options.empty.value === null;
  const held = record || options.options instanceof AnyList ? { [`_${name}`]: record } : {};
  return { ...held, [name]: value === '' && (!isText || emptyIsNull) ? null : value };
}

/** What a record or an entry holds under "_key", as a list. */
export function heldBy(item: Item | undefined, key: string): Item[] {
  const isRelation = item instanceof AnyRecord && relationOf(item.entity, key);
  const held: unknown = isRelation ? item.related(key) : item instanceof AnyRecord ? item.attributes[`_${key}`] : Object(item)[`_${key}`];
  return held instanceof AnyList || Array.isArray(held) ? [...held] : [];
}

/** Several chosen values with their records. Those that the record held already count too: not all of them may be on offer. */
export function listPairOf(record: AnyRecord | undefined, name: string, values: readonly unknown[], offered: readonly Choice[]) {
  const known = [...heldBy(record, name).map(item => choiceOf(item, {})), ...offered];
  const records = new Map(known.map(choice => [choice.value, recordOfChoice(choice)]));
  const held = values.flatMap(value => records.get(valueText(value)) ?? []);
  // A relation takes its ids from its records: where one is unknown, the ids go alone, or that one would be lost.
  return { [`_${name}`]: held.length === values.length ? held : null, [name]: values };
}

/** For a control that looks for what is typed among its choices. */
export const notAmongChoices = 'Choose it from the list, or empty the field';

/** A stored record whose list was never fetched: a choice made on it would replace what nobody has seen. */
export const isUnfetched = ({ record, name, definition }: { record?: AnyRecord; name: string; definition?: Field }) =>
  definition?.kind === 'many' && !record!.isNew() && record!.get(name) === undefined;

const readWith = (reader: Reader, item: Item) => (typeof reader === 'function' ? reader(item) : attributeOf(item, reader));

function usualText(item: Item) {
  if (item instanceof AnyRecord && item.entity.display) return item.displayText;
  return attributeOf(item, 'name') ?? attributeOf(item, 'option') ?? attributeOf(item, 'id');
}

/** What lacks the attribute comes last; descending turns the whole list round. */
function sorted(items: readonly Item[], sortBy: string) {
  const [key, direction] = sortBy.trim().split(/\s+/);
  const keyed = items.map(item => ({ item, by: attributeOf(item, key!) as string | number | null | undefined }));
  keyed.sort(({ by: a }, { by: b }) => (a == null || b == null ? Number(a == null) - Number(b == null) : a < b ? -1 : Number(a > b)));
  if (direction?.toLowerCase() === 'desc') keyed.reverse();
  return keyed.map(({ item }) => item);
}
