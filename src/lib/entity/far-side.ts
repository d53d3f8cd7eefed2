import { entityOf, relationOf, type Entity, type Relation } from './catalogue';

/** The relation of the other entity that says the same as this one. */
export function farSideOf(entity: Entity, key: string): Relation | undefined {
  const { far, to } = relationOf(entity, key)!.field;
  if (far === false) return;
  const target = entityOf(to);
  const back = target.relations.filter(other => other.field.to === entity.name && (other.key !== key || target !== entity));
  if (far) return back.find(other => other.key === far);
  const claimed = entity.relations.flatMap(({ field }) => (field.to === to && field.far) || []);
  const named = back.find(other => other.field.far === key);
  const free = back.filter(other => other.field.far === undefined && !claimed.includes(other.key));
  if (named || free.length < 2) return named ?? free[0];
  throw new Error(`${entity.name}.${key} could be the other side of ${free.map(other => other.key).join(' or ')}: say which with "far"`);
}

/** The key on the other side of a one-to-one that has an id on both sides. Both name each other with `far`. */
export function mirrorOf({ field }: Relation) {
  const far = field.kind === 'one' && field.far ? relationOf(entityOf(field.to), field.far) : undefined;
  return far?.field.kind === 'one' ? far.key : undefined;
}
