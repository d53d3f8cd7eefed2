import { allEntities, isSearched, type Entity, type Field } from '../../src/lib/entity';

/** The fields that every record has. Whoever may see the record may see them. */
export const givenFields: { [key: string]: Field } = {
  id: { kind: 'number', initial: null },
  created: { kind: 'datetime', initial: null },
  modified: { kind: 'datetime', initial: null },
};

export const storedEntities = () => allEntities().filter(({ stored }) => stored !== false);

/** The field under this key, which may come from a request and be "constructor". */
export const fieldOf = ({ fields }: Entity, key: string) => [givenFields, fields].find(some => Object.hasOwn(some, key))?.[key];

export const isColumn = ({ kind, computed, transient }: Field) => kind !== 'many' && !computed && !transient;

const columns = new WeakMap<Entity, string[]>();

export function columnsOf(entity: Entity) {
  if (!columns.has(entity))
    columns.set(
      entity,
      Object.keys(entity.fields).filter(key => isColumn(entity.fields[key]!) && !givenFields[key]),
    );
  return columns.get(entity)!;
}

/** What records are found and ordered by: relations, and what the administration shows or asks for. */
export function indexedKeysOf(entity: Entity) {
  const { columns = [], filters = [] } = entity.admin || {};
  const named = [entity.display, ...columns.map(column => (typeof column === 'string' ? column : column.key)), ...filters];
  const keys = columnsOf(entity).filter(key => entity.fields[key]!.kind === 'one' || named.includes(key) || isSearched(entity, key));
  return entity.local?.offline ? [...keys, 'modified'] : keys;
}
