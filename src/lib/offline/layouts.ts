/*
 * Derives the tables of the device from the entity definitions. `layoutOf` joins the columns and
 * links of one entity, and both depend on `hasOwnTable`: records that have a table of their own
 * are reached by key, others are held as JSON in the row that names them.
 */
import { allEntities, entityOf, farSideOf, isSearched, relationOf, type Entity, type Field, type Kind, type Relation } from '../entity';
import { editsColumnOf, type Column, type Link, type Table } from './tables/layout';

/** The entities that have a table, in the order in which their changes are sent. */
export const localEntities = () =>
  allEntities()
    .filter(({ local }) => local)
    .sort((one, other) => (one.local!.sequence ?? 0) - (other.local!.sequence ?? 0));

/**
 * Needs an entity with `local` set, as `localEntities` returns them.
 */
export function layoutOf(entity: Entity, version: number): Table {
  const { name, table, modelName, label, prefix, display } = entity;
  const { sequence, customFilters, customSorting, defaultExpands, uniqueConstraints, afterCreateTable } = entity.local!;
  const columns = Object.keys(entity.fields).flatMap(key => columnsFor(entity, key));
  const links = entity.relations.map(relation => linkOf(entity, relation));
  return {
    name,
    table,
    modelName,
    label,
    prefix,
    display,
    sequence,
    version,
    columns,
    links,
    customFilters,
    customSorting,
    defaultExpands,
    uniqueConstraints,
    afterCreateTable,
  };
}

const types: { [K in Kind]?: string } = { number: 'NUMERIC', flag: 'NUMERIC', one: 'NUMERIC', json: 'BLOB', many: 'BLOB' };

/**
 * Choices with numbers win over the kind, so a text field whose first choice is 1 becomes NUMERIC.
 * Kinds not listed above are compared without regard to case.
 */
const typeOf = ({ kind, choices }: Field) => (typeof choices?.[0]?.value === 'number' ? 'NUMERIC' : (types[kind] ?? 'TEXT COLLATE NOCASE'));

function columnsFor(entity: Entity, name: string): Column[] {
  const [field, relation] = [entity.fields[name]!, relationOf(entity, name)];
  if (field.secret || field.transient || field.stamped || entity.local!.without?.includes(name)) return [];
  if (name === 'created' || name === 'modified') return [];
  const type = typeOf(field);
  const own = { name, type, isJson: type === 'BLOB', isComputed: !!field.computed, isSearched: isSearched(entity, name) };
  if (!relation || hasOwnTable(relation)) return [own];
  // From here on the related records lie in the row itself. An owned list needs no key column
  // beside them; a single record, or a list that is not owned, keeps both.
  const held = { name: relation.held, type: 'BLOB', isJson: true, isComputed: !relation.field.owned };
  if (relation.field.onePer) return [held, { ...held, name: editsColumnOf(relation), isComputed: true }];
  return relation.field.owned && field.kind === 'many' ? [held] : [own, held];
}

const hasOwnTable = ({ field }: Relation) => !field.owned && !!entityOf(field.to).local;

function linkOf(entity: Entity, relation: Relation): Link {
  const { key, held, expand, filter, field } = relation;
  const link = { key, held, expand, filter, isMany: field.kind === 'many', isOwned: !!field.owned, onePer: field.onePer };
  if (!hasOwnTable(relation)) return link;
  // Only a plain list can be found through a key on the far side, and only if that side names a
  // single record.
  const far = link.isMany && !field.through ? farSideOf(entity, key) : undefined;
  return { ...link, to: field.to, far: far?.field.kind === 'one' ? far.key : undefined };
}
