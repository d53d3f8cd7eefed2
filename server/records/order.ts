import { entityOf, relationOf, type Entity } from '../../src/lib/entity';
import { Problem } from '../problem';
import { allOf, alphabetic, always, anyOf, column, never, raw, sql, tableOf, type Sql } from '../sql';
import type { Caller } from './caller';
import { expressionOf, referenceOf } from './expressions';
import { fieldOf } from './fields';
import { isOneLine } from './limits';

export interface Rows {
  where: Sql;
  /** Whether so many rows match that walking along an index finds a page sooner than sorting them. */
  areMany?: boolean;
}

/** The statement that answers the ids of the rows in the order asked for. What may not be read sorts as if it were empty. */
export function orderedIds(caller: Caller, entity: Entity, rows: Rows, query: URLSearchParams) {
  const name = query.get('sort') || caller.server.rulesOf(entity).all('sort')[0] || entity.display || 'id';
  const direction = raw(/^desc$/i.test(query.get('direction') ?? '') ? 'DESC' : 'ASC');
  const valued = valuedRows(caller, entity, name, rows);
  if (!valued && query.get('sort')) throw new Problem(400, `Unknown order "${name}".`);
  return sql`${valued ?? valuedRows(caller, entity, 'id', rows)} ORDER BY sort_value ${direction}, id ${direction}`;
}

function valuedRows(caller: Caller, entity: Entity, name: string, rows: Rows) {
  const {
    path: [via, ...further],
    entity: last,
    key,
  } = referenceOf(entity, name);
  if (further.length) return;
  if (via) {
    const asPart = relationOf(entity, via)!.field.owned ? caller.alsoReads(entity, 'all') : never;
    const isSeen = allOf([caller.reads(last), caller.alsoReads(last, [key])]);
    const byOwnRights = allOf([caller.alsoReads(entity, [via]), isSeen === always ? always : sql`is_seen`]);
    return byRelated(caller, entity, rows, { via, key, isTold: anyOf([asPart, byOwnRights]), isSeen });
  }
  const [computed, isTold] = [caller.server.rulesOf(entity).computed[key], caller.alsoReads(entity, [key])];
  if (typeof computed === 'object') return byRelated(caller, entity, rows, { via: computed.of, key: computed.field, isTold });
  const value = sortedBy(caller, entity, key, rows);
  const shown = isTold === always ? value : sql`CASE WHEN ${isTold} THEN ${value} END`;
  return value && sql`SELECT id, ${shown} COLLATE NOCASE AS sort_value FROM ${tableOf(entity)} WHERE ${rows.where}`;
}

/** Of a long text only the beginning counts: comparing whole ones that begin alike takes seconds. */
function sortedBy(caller: Caller, entity: Entity, key: string, { areMany }: Rows) {
  const [value, field] = [expressionOf(caller, entity, key), fieldOf(entity, key)];
  // A member's full name is computed, and no field of theirs.
  if (!value || (field && !['text', 'richText', 'json'].includes(field.kind))) return value;
  const text = !field || isOneLine(field) ? value : sql`substr(${value}, 1, 100)`;
  return areMany ? text : alphabetic(text); // An index has the texts as they are.
}

/** `isSeen` speaks of the related row, and `isTold` may ask for it as "is_seen". */
interface Related {
  via: string;
  key: string;
  isTold: Sql;
  isSeen?: Sql;
}

function byRelated(caller: Caller, entity: Entity, rows: Rows, { via, key, isTold, isSeen = always }: Related) {
  const { where, areMany } = rows;
  const target = entityOf(relationOf(entity, via)!.field.to);
  const value = sortedBy(caller, target, key, rows);
  if (!value) return;
  const others = sql`(SELECT id AS other_id, ${value} COLLATE NOCASE AS sort_value, ${isSeen} AS is_seen FROM ${tableOf(target)})`;
  const [table, isOurs] = [tableOf(entity), sql`other_id = ${column(via)}`];
  if (!areMany || isTold !== always) {
    return sql`SELECT id, sort_value FROM ${table} LEFT JOIN ${others} ON ${allOf([isOurs, isTold])} WHERE ${where}`;
  }
  // In two halves a page comes from the other table's index, where an outer join would sort every row. "+" keeps SQLite to that plan.
  return sql`SELECT id, sort_value FROM ${others} CROSS JOIN ${table} ON ${isOurs} WHERE +(${where})
    UNION ALL SELECT id, NULL FROM ${table} WHERE ${column(via)} IS NULL AND +(${where})`;
}
