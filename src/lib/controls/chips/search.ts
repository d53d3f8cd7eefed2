import { patient, type AnyRecord } from '../../data';
import { finds, isSameText } from '../../text';
import type { Chips } from './chips-view';
import { linkedRecord } from './link';

export const nameOf = (record: AnyRecord, { options }: Chips) => String(record.get(options.option ?? 'name') ?? '');

/** What contains the text and is not linked yet, in the order of the source. */
export async function suggestionsFor(typed: string, field: Chips) {
  const text = typed.trim();
  if (!text) return;
  const source = await sourceFor(text, field);
  const linked = new Set(field.value.map(String));
  const matches = source.filter(record => !linked.has(String(record.id)) && finds(text, nameOf(record, field)));
  return matches.slice(0, field.options.displayLimit);
}

/** The records of this name. Looks further than the suggestions, which leave out what is linked: a name that exists must not be saved a second time. */
export async function namesakes(text: string, field: Chips) {
  const isMeant = (record?: AnyRecord) => !!record && isSameText(text, nameOf(record, field));
  const linked = field.value.map(id => linkedRecord(field, id));
  const known = [...linked, ...field.known.values()].find(isMeant);
  if (known) return [known];
  const { collection, searchBackend } = field.options;
  // The name may be among choices that are still on their way, or that could not be fetched.
  if (!searchBackend && collection?.isPartial && !collection.models.some(isMeant)) await collection.fetch(undefined, patient());
  return (await sourceFor(text, field)).filter(isMeant);
}

async function sourceFor(text: string, { options, value }: Chips) {
  const { collection, searchBackend, option = 'name', backendConditionsCallback, inlineSearchSpinner, hideSearchSpinner } = options;
  if (!collection || !searchBackend) return collection?.models ?? [];
  const { backendModelName = collection.entity.prefix } = options;
  const params = { ...collection.query.params, [`${backendModelName}_${option}`]: text, [`${backendModelName}_excluded_ids`]: value };
  const query = { ...collection.query, params: backendConditionsCallback?.(params) ?? params };
  await collection.fetch(query, { suppressSpinner: inlineSearchSpinner || hideSearchSpinner });
  return collection.models;
}
