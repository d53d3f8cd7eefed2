import { derive, entityOf, relationOf, type Entity } from './catalogue';
import { one, text, type Field, type Fields, type Kind } from './fields';
import { labelOf } from './texts';

/** The name under which the server filters by this field: "CorvantaLink_property_id". */
export const filterNameOf = (entity: Entity, key: string) => `${entity.prefix}_${relationOf(entity, key)?.filter ?? key}`;

/** What a search form edits: a record whose keys are the filters, as the server names them. */
export function filterEntityOf(entity: Entity): Entity {
  const { filters = usualFilters(entity) } = entity.admin || {};
  const own = filters.map(key => (typeof key === 'string' ? { [filterNameOf(entity, key)]: filterField(entity, key) } : key));
  const fields: Fields = Object.assign(
    {},
    ...own,
    entity.isMemberBacked && {
      Member_lastname: text({ label: 'Last Name' }),
      Member_email: text({ label: 'Email' }),
    },
  );
  return derive(entity.featureName, `${entity.entityName}Filter`, { fields, stored: false });
}

/** The display field, where it is a text: a filter on it matches a part, whether or not it says `searched`. */
export function isSearched(entity: Entity, key: string) {
  const field = entity.fields[key];
  return !!field && (field.searched ?? (key === entity.display && field.kind === 'text'));
}

function usualFilters(entity: Entity) {
  const { isMemberBacked } = entity;
  const texts = Object.keys(entity.fields).filter(key => isSearched(entity, key) && !(isMemberBacked && key === entity.display));
  const relations = entity.relations.filter(({ key, field }) => !field.attached && !(isMemberBacked && key === 'member_id'));
  return [...texts, ...relations.map(({ key }) => key)];
}

/** A search is for a day, not for a second; and a check box could not say "either". */
const searchedAs: { [K in Kind]?: Partial<Field> } = {
  richText: { kind: 'text' },
  datetime: { kind: 'date' },
  flag: {
    kind: 'choice',
    choices: [
      { value: 1, option: 'Yes' },
      { value: 0, option: 'No' },
    ],
  },
};

function filterField(entity: Entity, key: string): Field {
  const { kind, choices, label, control, among, dayFirst } = entity.fields[key]!;
  const { to, owned } = relationOf(entity, key)?.field ?? {};
  const isDayFirst = dayFirst === true || undefined;
  if (!to) return { initial: null, label: labelOf(entity, key), kind, choices, among, dayFirst: isDayFirst, ...searchedAs[kind] };
  // One record is chosen, also where the form speaks of several.
  const isPlural = control === 'InlineTable' || (kind === 'many' && (owned || !label));
  return one(to, { label: isPlural ? entityOf(to).label : labelOf(entity, key) });
}
