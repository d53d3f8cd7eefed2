import { derive, relationOf, type Entity } from './catalogue';
import { text, type Field, type Fields } from './fields';
import { labelOf } from './texts';

/** The name under which the server filters by this field: "CorvantaLink_property_id". */
export const filterNameOf = (entity: Entity, key: string) => `${entity.prefix}_${relationOf(entity, key)?.filter ?? key}`;

/** What a search form edits: a record whose keys are the filters, as the server names them. */
export function filterEntityOf(entity: Entity): Entity {
  const { filters = usualFilters(entity), member } = entity.admin || {};
  const own = filters.map(key => typeof key === 'string' ? { [filterNameOf(entity, key)]: filterField(entity, key) } : key);
  const fields: Fields = Object.assign({}, ...own, member && {
    Member_lastname: text({ label: 'Last Name' }),
    Member_email: text({ label: 'Email' }),
  });
  return derive(entity.featureName, `${entity.entityName}Filter`, { fields, stored: false });
}

/** The display field, where it is a text: a filter on it matches a part, whether or not it says `searched`. */
export function isSearched(entity: Entity, key: string) {
  const field = entity.fields[key];
  return !!field && (field.searched ?? (key === entity.display && field.kind === 'text'));
}

function usualFilters(entity: Entity) {
  const isMemberBacked = !!entity.admin && entity.admin.member;
  const texts = Object.keys(entity.fields).filter(key => isSearched(entity, key) && !(isMemberBacked && key === entity.display));
  const relations = entity.relations.filter(({ key, field }) => !field.attached && !(isMemberBacked && key === 'member_id'));
  return [...texts, ...relations.map(({ key }) => key)];
}

const yesOrNo = [{ value: 1, option: 'Yes' }, { value: 0, option: 'No' }];

function filterField(entity: Entity, key: string): Field {
  const { kind, choices } = entity.fields[key]!;
  const to = relationOf(entity, key)?.field.to;
  const plain = { initial: null, label: labelOf(entity, key) };
  if (to) return { ...plain, kind: 'one', to } as Field; // A `One` whose target is known only now.
  // A check box could not say "either".
  return kind === 'flag' ? { ...plain, kind: 'choice', choices: yesOrNo } : { ...plain, kind: kind === 'richText' ? 'text' : kind, choices };
}
