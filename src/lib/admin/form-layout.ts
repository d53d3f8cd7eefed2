import { entityOf, farSideOf, relationOf, type Entity, type RelationOptions } from '../entity';
import type { FormKind } from './extension';

/** Fields that stand together, in a group when there is a legend. */
export interface Section {
  legend?: string;
  keys: string[];
}

const ofLogin = ['member_id', 'password', 'confirm_password'];

/** Which fields a form shows, and in which order. */
export function sectionsOf(entity: Entity, kind: FormKind): Section[] {
  const { legends = {} } = entity.admin || {};
  // The person comes first; a password belongs to a new one only.
  const sections: Section[] = [
    { keys: entity.isMemberBacked ? ofLogin.filter(key => key === 'member_id' || (kind === 'create' && entity.fields[key])) : [] },
  ];

  for (const key of formKeys(entity)) {
    if (legends[key]) sections.push({ legend: legends[key], keys: [] });
    if (isOnForm(entity, key, kind) && !(entity.isMemberBacked && ofLogin.includes(key))) sections.at(-1)!.keys.push(key);
  }
  return sections.filter(({ keys }) => keys.length);
}

export const keysOf = (entity: Entity, kind: FormKind) => sectionsOf(entity, kind).flatMap(({ keys }) => keys);

/** The fields of a record that is edited in one row of another record's form. */
export function rowKeysOf(entity: Entity, outer: Entity, kind: FormKind) {
  const { requires = [], row = keysOf(entity, kind) } = entity.admin || {};
  return row.filter(key => {
    const field = relationOf(entity, key)?.field;
    return !field || (field.to !== outer.name && field.kind === 'one' && !requires.includes(key));
  });
}

/** The relations that a record's form shows. Of one that is typed into a text field there is only the id. */
export const relationsOn = (entity: Entity) =>
  keysOf(entity, 'edit').filter(key => relationOf(entity, key) && entity.fields[key]!.control !== 'TextField');

/** What a record must be fetched with for its form. */
export function expandsOf(entity: Entity): string[] {
  return relationsOn(entity).flatMap(key => {
    const { field } = relationOf(entity, key)!;
    const part = entityOf(field.to);
    const cells = field.controlOptions?.cells as string[] | undefined;
    const ofPart = isInline(field) ? (cells ?? rowKeysOf(part, entity, 'edit')).filter(inner => isEditedInPlace(part, inner)) : [];
    const picked = field.controlOptions?.pick ?? [];
    return [key, ...[ofPart, picked].flat().map(inner => `${key}.${inner}`)];
  });
}

/** Whether a relation's records are typed into the form, not chosen in it. */
export const isInline = ({ control, owned }: RelationOptions) => (control ? control === 'InlineTable' : !!owned);

function isEditedInPlace(entity: Entity, key: string) {
  const field = relationOf(entity, key)?.field;
  return field?.owned || field?.attached;
}

function isOnForm(entity: Entity, key: string, kind: FormKind) {
  const { on, control } = entity.fields[key]!;
  return control !== false && (!on || on === (kind === 'edit' ? 'edit' : 'create'));
}

function formKeys(entity: Entity) {
  return Object.entries(entity.fields)
    .filter(([key, { computed, kind, control }]) => control || (!computed && kind !== 'json' && !isPointedFrom(entity, key)))
    .map(([key]) => key);
}

/** Records that point at this one by a field of their own are changed in their own forms. */
function isPointedFrom(entity: Entity, key: string) {
  const field = relationOf(entity, key)?.field;
  return field?.kind === 'many' && !field.owned && farSideOf(entity, key)?.field.kind === 'one';
}
