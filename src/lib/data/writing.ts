import { generateUuid, isOn, pluralOf, timestampOf, type Entity, type EntityName, type Id, type Row } from '../entity';
import { classOf } from './classes';
import { expandsFor, laidOver } from './laid-over';
import type { AnyList } from './list';
import { nameAnsweredParts, withoutPartNames } from './part-names';
import { isList, partsOf } from './parts';
import { searchOf, type AnyQuery } from './query';
import type { AnyRecord, DestroyOptions } from './record';
import { Refused, rowOf, rowsOf, unlessMissing, withoutRecord } from './refused';
import { ask, deviceFor, isKeptOnDevice, localStore, noteWrite, pathOf, rootOf, type ReadOptions } from './resource';
import { askingMember, send, type RequestOptions } from './transport';
import { moment } from './turns';

export interface SaveOptions extends RequestOptions, Pick<AnyQuery, 'expand' | 'params'> {
  /** The address of a resource to use in place of the entity's own. */
  root?: string;
  /**
   * False sends a stored record as it is held here, in one request. Usually its changes are laid over the server's present record, so
   * that what others have changed meanwhile is kept: whoever does without that says why.
   */
  overLatest?: false;
  /** Changes the body just before it is sent. `latest` is the record that it was laid over: what the server has now. */
  amend?(body: Row, latest?: AnyRecord): Row;
}

/** Stores a record where it lives, and returns the stored row. */
export async function write(record: AnyRecord, options: SaveOptions): Promise<Row> {
  const device = await deviceFor(record, record.id ? [record.id] : []);
  const answer = await (device ? device.save(record.entity, record.changes()) : writeToServer(record, options));
  noteWrite(record.entity.name);
  return answer;
}

export interface ListSaveOptions extends RequestOptions {
  /** A field whose values mean something only side by side, such as places in an order: all go as they are here. */
  together?: string;
}

/** Saves every record of a list: each by itself on a device, else all in one request. */
export async function saveList(list: AnyList, options?: ListSaveOptions) {
  const errors = list.validate();
  if (errors) throw new Refused(422, { message: 'Please check your form', errors });
  if (isKeptOnDevice(list) && (await localStore())) await Promise.all(list.models.map(record => record.save()));
  else await saveTogether(list, { status: `Saving ${pluralOf(list.entity)}`, ...options });
  list.trigger('sync', list);
}

async function saveTogether(list: AnyList, options: ListSaveOptions) {
  const [own, sentAt] = [new Map(list.models.map(record => [record.copy(), record])), moment()];
  for (const { record, row } of await writeTogether(list, [...own.keys()], options)) own.get(record)!.takeSaved(row, sentAt);
}

/** Stores records on the server in one request, and returns the stored row of each that the response names by the `cid` it was sent with. */
async function writeTogether(list: AnyList, records: readonly AnyRecord[], { together, ...options }: ListSaveOptions) {
  const { entity } = list;
  const sent = new Map(records.map(record => [generateUuid(), record]));
  const stored = records.filter(({ id }) => id);
  const expand = [...new Set(stored.flatMap(expandsFor))];
  const latest = await presentOnServer(
    entity.name,
    stored.map(({ id }) => id!),
    options,
    expand,
  );
  const body = [...sent].map(([cid, record]) => {
    const present = latest.get(record.id);
    const row = present ? laidOver(record, present) : record.toJSON();
    if (together) row[together] = record.get(together);
    return { ...withoutPartNames(entity, row), cid };
  });
  const answer = rowsOf(await ask(entity, 'PUT', rootOf(entity, { isSeveral: true }) + list.searchFor(), body, options));
  noteWrite(entity.name);
  return answer.flatMap(({ cid, ...row }) => (sent.has(cid) ? { record: sent.get(cid)!, row } : []));
}

/** Deletes one record on the server. What a colleague has deleted meanwhile counts as deleted, or its row could not be removed. */
export async function deleteOnServer(record: AnyRecord, id: Id, options: DestroyOptions) {
  const { deleteUser = isOn(record.attributes.delete_user), ...others } = options;
  const headers: Row = deleteUser ? { 'X-Member-delete': (await askingMember()) ?? '1' } : {};
  const address = rootOf(record.entity) + pathOf(id) + record.searchFor();
  await send('DELETE', address, undefined, { ...others, headers }).catch(unlessMissing);
}

/** Deletes records on the server in one request. */
export async function deleteTogether(entity: Entity, ids: readonly Id[], deleteUser?: boolean) {
  const headers: Row = deleteUser === undefined ? {} : { 'X-Member-delete': deleteUser ? '1' : '0' };
  const address = rootOf(entity, { isSeveral: true }) + searchOf(entity, { params: { ids } });
  const answer = await send<Row>('DELETE', address, undefined, { headers });
  if (!answer?.success) throw new Refused(200, answer ?? {});
}

async function writeToServer(record: AnyRecord, { root, expand, params, overLatest, amend, ...given }: SaveOptions) {
  const { entity, id } = record;
  const options = { status: `Saving ${entity.label}`, ...given };
  const isLaidOver = id && entity.stored !== false && overLatest !== false;
  const latest = isLaidOver ? await latestOf(record, { root, ...options }) : undefined;
  const body = latest ? laidOver(record, latest) : record.toJSON();
  const amended = amend?.(body, latest) ?? body;
  if ('modified' in amended) amended.modified = timestampOf();
  const address = (root ?? rootOf(entity)) + (id ? pathOf(id) : '') + record.searchFor({ expand, params });
  const answer = rowOf(await ask(entity, id ? 'PUT' : 'POST', address, withoutPartNames(entity, amended), options));
  if (!answer.id && entity.stored !== false) throw withoutRecord(answer);
  nameAnsweredParts(entity, body, answer);
  // Parts that did not come back are not gone.
  for (const { key, held, field } of entity.relations)
    if (field.onePer && !answer[held]) for (const silent of [key, held]) delete answer[silent];
  return answer;
}

/** The stored records with these ids, as the server has them now. */
function presentOnServer(name: EntityName, ids: readonly Id[], options: ReadOptions, expand?: readonly string[]): Promise<AnyList> {
  const list: AnyList = Object.assign(new (classOf(name, 'Collection'))(), { remote: true });
  return list.fetch({ where: { id: ids }, expand, matchesNothing: !ids.length }, options);
}

async function latestOf(record: AnyRecord, { root, ...options }: RequestOptions & { root?: string }) {
  const latest = Object.assign(record.another({ id: record.id }), { remote: true });
  await latest.fetch({ expand: expandsFor(record) }, { root, ...options });
  await readJoined(record, latest, options);
  return latest;
}

/** Adds the stored records that were picked for a list of parts: since they were offered, others may have changed them. */
async function readJoined(record: AnyRecord, latest: AnyRecord, options: RequestOptions) {
  for (const { key, field, part } of partsOf(record)) {
    const present = latest.related(key);
    if (!field.owned || !isList(part) || !present || !isList(present)) continue;
    const { hasJoined } = record.movesIn(key);
    const ids = part.models.flatMap(one => (hasJoined(one) && !present.get(one.id) && one.id) || []);
    const joined = await presentOnServer(field.to, ids, options);
    present.add(joined.models, { silent: true });
  }
}
