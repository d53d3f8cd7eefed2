import { check, claimsOf, entityOf, isSame, labelOf, type Entity, type Errors } from '../../src/lib/entity';
import type { Row } from '../database';
import { isRecord } from '../http/requests';
import { faultAt, Problem } from '../problem';
import { allOf, column, sql, tableOf } from '../sql';
import { covers, type Caller } from './caller';
import { overlongLines } from './limits';
import type { Change, Fields } from './rules';
import { insertRow, missing, nameOf, rightsTo, storedRow, updateRow } from './stored';
import { Ties } from './ties';
import { refuseLoop } from './trees';
import { storedForm } from './values';

export interface Saving {
  /** Whether the record is a part of one that the caller may change whole. No rights of its own are asked then. */
  isPart?: boolean;
  /** Values that the server sets, such as the id of the owner. */
  fixed?: Row;
}

/** Makes or changes a record, inside a transaction, and returns its id. The caller needs the right to it both before and after. */
export function save(caller: Caller, entity: Entity, sent: Row, known?: number, { isPart = false, fixed }: Saving = {}): number {
  const { database, server } = caller;
  const rules = server.rulesOf(entity);
  const mayTry = isPart || caller.grants(entity, 'write').some(({ fields }) => known || fields === 'all');
  if (!mayTry) caller.refuse(known ? 'change' : 'make', entity);

  const before = known ? storedRow(database, entity, known) : undefined;
  if (known && !before) throw missing(entity);
  const rights = known && !isPart ? (rightsTo(caller, entity, known) ?? caller.refuse('change', entity)) : 'all';

  const change: Change = { values: permitted(entity, sent, rights, fixed), before, sent };
  const ties = new Ties(caller, entity, change, rights, { isPart, fixed });
  if (caller.isRequest) refuse(overlongLines(entity, change.values));
  ties.prepare();
  // What a list has let go of may stand without an owner, until another one takes it.
  const ownerless = rules.outlivesOwner ? Object.keys(fixed ?? {}).filter(key => fixed![key] === null) : [];
  refuseFaults(entity, change, ownerless);
  for (const hook of rules.all('beforeSave')) hook(change, caller);
  refuseLoop(database, entity, change);
  if (!isPart) settleClaims(caller, entity, change); // A part takes the place of the one before.

  const id = known ?? insertRow(database, entity, change.values);
  if (known) updateRow(database, entity, id, change.values);
  ties.complete(id);

  const after = isPart ? 'all' : rightsTo(caller, entity, id);
  if (!after || (rights === 'all' && after !== 'all')) caller.refuse(known ? 'give away' : 'make', entity);
  for (const hook of rules.all('afterSave')) hook({ ...change, id }, caller);
  return id;
}

/** The records that came along are answered too, so that the sender learns their ids. */
export function expandsOfParts(entity: Entity, sent: Row, depth = 0): string[] {
  if (depth > 2) return [];
  return entity.relations
    .filter(({ held }) => sent[held])
    .flatMap(({ key, held, field }) => {
      const inner = [sent[held]]
        .flat()
        .filter(isRecord)
        .flatMap(part => expandsOfParts(entityOf(field.to), part, depth + 1));
      return [key, ...[...new Set(inner)].map(name => `${key}.${name}`)];
    });
}

/** Whole records are sent: fields that are not this person's to change stay as they were. */
function permitted(entity: Entity, sent: Row, rights: Fields, fixed: Row = {}) {
  const [values, errors]: [Row, Errors] = [{}, {}];
  for (const [key, field] of Object.entries(entity.fields)) {
    const isUntyped = field.secret && !sent[key]; // A password that was left empty is not a new one.
    if (sent[key] === undefined || key in fixed || field.computed || isUntyped || !covers(rights, [key])) continue;
    values[key] = storedForm(field, sent[key]);
  }
  // Ids are followed before the rules are asked.
  for (const { key, field } of entity.relations) {
    const ids = field.kind === 'one' ? [values[key] ?? 0] : (values[key] ?? []);
    if (!Array.isArray(ids) || !ids.every(id => Number.isSafeInteger(id) && id >= 0)) errors[key] = `${labelOf(entity, key)} is invalid`;
  }
  refuse(errors);
  return { ...values, ...fixed };
}

/** A fault that the stored record has had all along does not stand in the way of changing something else. */
function refuseFaults(entity: Entity, { values, before }: Change, except: readonly string[]) {
  const old = before ? check(entity, { ...values, ...before }) : {}; // Lists do not come with the stored record, but rules ask for them.
  const errors = Object.entries(check(entity, { ...(before ?? entity.initial), ...values }));
  refuse(
    Object.fromEntries(errors.filter(([key]) => !except.includes(key) && (!old[key] || (key in values && values[key] !== before![key])))),
  );
}

/** Refuses what another record has and only one may have, and names that record. A mark is taken from it instead. */
function settleClaims({ database, server }: Caller, entity: Entity, { values, before }: Change) {
  const changed = Object.keys(values).filter(key => !isSame(values[key], before?.[key]));
  if (before) refuseLostMark(entity, before, values, changed);
  for (const { key, where, isMark, refusal } of claimsOf(entity, { ...before, ...values }, changed)) {
    const isTheirs = Object.entries(where).map(([name, value]) => sql`${column(name)} = ${value} COLLATE NOCASE`);
    const owners = database.column<number>(
      sql`SELECT id FROM ${tableOf(entity)} WHERE ${allOf([sql`id != ${before?.id ?? 0}`, ...isTheirs])}`,
    );
    if (isMark) for (const owner of owners) updateRow(database, entity, owner, { [key]: 0 });
    else if (owners.length) throw faultAt(key, refusal(nameOf(entity, server.records(entity.name).get(owners[0]!))));
  }
}

/** Simply taken away, a mark would be nobody's: a site without a home page, an item without a way on. */
function refuseLostMark(entity: Entity, before: Row, values: Row, changed: readonly string[]) {
  for (const [key, rule] of Object.entries(entity.unique ?? {})) {
    const { says, within } = rule!;
    const isLost = entity.fields[key]!.kind === 'flag' && before[key] && changed.includes(key) && !values[key];
    const isMissed = !within || (before[within] && !changed.includes(within));
    if (isLost && isMissed) throw faultAt(key, `${nameOf(entity, before)} ${says}. Please mark another one instead.`);
  }
}

function refuse(errors: Errors) {
  if (Object.keys(errors).length) throw new Problem(422, 'Please check your form.', { errors });
}
