import {
  blank,
  foundIn,
  isRefusal,
  missing,
  nameAnsweredParts,
  noteWrite,
  parseQueryParams,
  rootOf,
  send,
  unlessMissing,
  withoutRecord,
  type Refused,
} from '../data';
import { counterpartOf, findEntity, isUuid, withEdits, type Entity, type Row } from '../entity';
import type { CutOff } from './cut-off';
import type { Tables } from './remote';
import type { Change } from './tables/changes';

/** A change that the server did not accept. It stays on the device until it is accepted, or dropped. */
export interface Refusal {
  change: Change;
  problem: Refused;
}

/** What both halves of a sync work with. */
export interface Run {
  tables: Tables;
  cutOff: CutOff;
  report(processed: number, total: number): void;
}

/** Sends one change after the other. A refused one does not hold up the rest; a server that is not there does. */
export async function pushDirtyData({ tables, cutOff, report }: Run, entities: readonly Entity[]) {
  const names = entities.map(({ name }) => name);
  const counts = await tables.unsent();
  const total = names.reduce((sum, name) => sum + (counts[name] ?? 0), 0);
  const refused: Refusal[] = [];
  for (let processed = 0; total; processed++) {
    cutOff.throwIfAborted();
    const change = await tables.next(
      names,
      refused.map(refusal => refusal.change.cid),
    );
    report(processed, change ? Math.max(total, processed + 1) : processed);
    if (!change) break;
    const answer = await deliver(change, cutOff).catch(async problem => {
      if (!isRefusal(problem)) throw problem;
      if (change.isWithdrawn && problem.status < 500) await tables.drop(change); // What the server refuses it has not stored.
      else refused.push({ change, problem });
    });
    noteWrite(change.name);
    if (answer) await settle(tables, change, answer);
  }
  return refused;
}

/** A full device still notes that a change was taken: it would be sent at every sync, and hold up all that was changed after it. */
const settle = (tables: Tables, change: Change, answer: Row) =>
  tables.settle(change, answer).catch(problem => {
    if (problem.status !== 507) throw problem;
    return tables.settle(change, { id: answer.id });
  });

/** What the server has of a changed record; nothing when it never came there, or is gone. */
export async function presentRecord({ name, id }: Change, signal?: AbortSignal) {
  if (isUuid(id)) return;
  const address = await addressOf(findEntity(name)!, `/${id}`);
  return foundIn(await send<Row>('GET', address, undefined, { signal, suppressSpinner: true }).catch(unlessMissing));
}

/** Sends one change, with its `cid` and the numbers of its edits, so that the server recognises a repetition. */
async function deliver(change: Change, { reading, writing: signal }: CutOff): Promise<Row> {
  const { name, id, cid, changes, record } = change;
  const [entity, options] = [findEntity(name)!, { signal, suppressSpinner: true }];
  if (changes.destroyed) {
    const address = await addressOf(entity, `/${id}`, { cid, change: changes.destroyed });
    return (await send<Row>('DELETE', address, undefined, options).catch(unlessMissing)) ?? {};
  }
  const isNew = isUuid(id);
  const present = await presentRecord(change, reading);
  const values = present ? overPresent(entity, change, present) : record;
  const body = { ...values, id: isNew ? null : id, cid, changes: { ...changes, ...numbersOfParts(entity, change, present) } };
  const answer = await send<Row>(isNew ? 'POST' : 'PUT', await addressOf(entity, isNew ? '' : `/${id}`), body, options);
  if (!answer?.id) throw isNew || present ? withoutRecord(answer) : missing(entity);
  nameAnsweredParts(entity, body, answer);
  return answer;
}

/** The server's present record with the unsent changes over it: sent whole, the device's own would undo what others did since. */
function overPresent(entity: Entity, { record, changes, edits }: Change, present: Row) {
  const unsent = Object.fromEntries(Object.entries(record).filter(([field]) => field in changes));
  const values = { ...record, ...blank.record(entity).set(present, { fromServer: true }).toJSON(), ...unsent };
  for (const { held, field } of entity.relations.filter(relation => relation.field.onePer)) {
    const parts = edits[held]?.map(({ part }) => part) ?? [];
    const list = present[held] ?? record[held];
    if (list || parts.length) values[held] = withEdits(list ?? [], parts, field.onePer);
  }
  return values;
}

/** The change of each edited part, as "_submission_datas.7", or by its `cid` while the server has not numbered it. */
function numbersOfParts(entity: Entity, { edits }: Change, present?: Row) {
  const numbers = entity.relations.flatMap(({ held, field }) =>
    (edits[held] ?? []).map(({ part, number }) => [
      `${held}.${counterpartOf(part, present?.[held] ?? [], field.onePer)?.id ?? part.cid}`,
      number,
    ]),
  );
  return Object.fromEntries(numbers);
}

/** The address to send a change to. It is answered as a pull is, since the last one could not replace what was unsent. */
async function addressOf(entity: Entity, path: string, more = {}) {
  return rootOf(entity) + path + parseQueryParams({ ...(await parametersOf(entity)), ...more });
}

/** What the entity adds to the requests of a sync. */
export async function parametersOf({ local }: Entity) {
  const parameters: Row = {};
  for (const [name, value] of Object.entries(local!.pull ?? {})) parameters[name] = typeof value === 'function' ? await value() : value;
  return parameters;
}
