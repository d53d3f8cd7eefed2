import { config } from '../config';
import { isUuid, timestampOf, type Entity, type Id, type Row } from '../entity';
import { getLogger } from '../log';
import type { Asker } from './asker';
import { Aborted, foundIn, isMissing, missing } from './refused';
import { send, type RequestOptions } from './transport';
import { moment } from './turns';

/** The tables on the device, which respond as the server would. */
export interface LocalStore {
  read<Answer>(entity: Entity, path: string, search: string): Promise<Answer>;
  /** `changes` is what was changed in the record, with its id; of all else the device may hold newer values. */
  save(entity: Entity, changes: Row): Promise<Row>;
  remove(entity: Entity, ids: readonly Id[]): Promise<void>;
  /** Whether any of these records has changes that the server has not seen. */
  hasUnsent(entity: Entity, ids: readonly Id[]): Promise<boolean>;
  /** The server's response to a query, with the device's unsent changes laid over it. */
  withUnsent<Answer>(entity: Entity, path: string, search: string, answer: Answer): Promise<Answer>;
  /** The address with the server's ids in place of those that were made on the device, as far as they are known. */
  renewed(address: string): Promise<string>;
  /** Takes over what the server has answered, as JSON, leaving unsent changes alone. `askedAt` is by `performance.now()`. */
  mirror(entity: Entity, answer: string | Blob, askedAt: number): Promise<void>;
  /** Keeps a text beside the records, until the person signs out. */
  remember(name: string, text: string): Promise<unknown>;
  recall(name: string): Promise<unknown>;
}

export interface ReadOptions extends RequestOptions {
  /**
   * "server": asks there, although such records live on the device; what is unsent is laid over the answer.
   * "device": reads the device's copy of what the server has answered before.
   */
  from?: 'server' | 'device';
  /** The address of a resource to ask in place of the entity's own. */
  root?: string;
}

interface Keeping {
  /** Called when a request has to wait for the store. */
  hurry?(): void;
  /** Which records are read and changed there, where the definitions do not say it. */
  serves?(entity: Entity): boolean;
}

let tables: (Keeping & { opening: Promise<LocalStore | undefined>; isOpen: boolean }) | undefined;

/** Sets the device's store. Without one, every request goes to the server, also those that were waiting for it. */
export function keepRecordsOn(store: LocalStore | Promise<LocalStore | undefined> | undefined, keeping?: Keeping) {
  const own = (tables = store && { ...keeping, opening: Promise.resolve(store), isOpen: !(store instanceof Promise) });
  void own?.opening.then(opened => {
    if (opened) own.isOpen = true;
    else if (tables === own) tables = undefined;
  });
}

/** Whether these records are read and changed on the device. Only tables that a sync sends on qualify: in others changes would be lost. */
export function isKeptOnDevice({ entity, remote }: Asker) {
  if (!tables || remote) return false;
  const { offline, sequence } = entity.local ?? {};
  return tables.serves?.(entity) ?? (sequence !== undefined && (!!offline || (remote ?? entity.local!.remote) === false));
}

/** Whether the device's tables are ready. Until then, requests for their records wait. */
export const areTablesOpen = () => !!tables?.isOpen;

/** The device's tables, once they are open. Nothing where records are not kept on the device. */
export function localStore() {
  tables?.hurry?.();
  return tables?.opening;
}

/** The address of an entity's resource. `config.isAdmin` counts only for requests about one record. */
export function rootOf({ urls }: Entity, { isList = false, isSeveral = false } = {}) {
  const isAdministration = config.isBackend || (config.isAdmin && !isList && !isSeveral);
  return (isList && urls.list) || (isAdministration ? urls.admin : urls.front);
}

/** The path of one record. Id 0 asks for the one that matches. */
export const pathOf = (id: Id = 0) => `/${encodeURIComponent(id)}`;

/** How often one read asks while changes overtake each answer. A sync may send hundreds of them: a list does not wait for the last. */
const mostRequests = 5;

/** Reads a record or a list from wherever it lives. `path` is "/5" for one record and "" for a list. */
export async function load<Answer>(asker: Asker, path: string, search: string, options: ReadOptions): Promise<Answer> {
  const manner = { signal: asker.signal, ...options };
  for (let requests = 1; ; requests++) {
    const askedAt = moment();
    const answer = await loadOnce<Answer>(asker, path, search, manner);
    // An answer that a save, a delete or a sync has overtaken would undo it on screen. A record guards against its own saves.
    const isGuarded = !path || (options.from === 'server' && isKeptOnDevice(asker));
    const isOvertaken = isGuarded && hasChangedSince(askedAt, asker.entity, search);
    if (!isOvertaken || requests === mostRequests) return answer;
  }
}

/** The store that takes a change of these records; nothing when the server does. A change never overtakes an unsent one. */
export async function deviceFor(asker: Asker, ids: readonly Id[]) {
  if (isKeptOnDevice(asker)) return localStore();
  const device = ids.length && asker.entity.local?.sequence !== undefined ? await localStore() : undefined;
  return device && (ids.some(isUuid) || (await device.hasUnsent(asker.entity, ids))) ? device : undefined;
}

/** A request whose answer is records of this entity. */
export const ask = <Answer>(entity: Entity, method: string, address: string, body: unknown, options: RequestOptions) =>
  send<Answer>(method, address, body, { ...options, onText: mirrorOf(entity) });

/** Deletes records where they live. */
export async function remove(asker: Asker, ids: readonly Id[], deleteOnServer: () => Promise<unknown>) {
  const device = await deviceFor(asker, ids);
  await (device ? device.remove(asker.entity, ids) : deleteOnServer());
  if (!device) forgetOnDevice(asker.entity, ids);
  noteWrite(asker.entity.name);
}

/** For each entity, by its name, the moment of the last change that the server or the device has confirmed. */
const lastWrites = new Map<string, number>();

/** Notes that such records have changed: a list that was asked for before, and whose answer is still to come, is asked for again. */
export const noteWrite = (name: string) => void lastWrites.set(name, moment());

/** Whether, since this moment, a change was confirmed that may show in the answer to such a search. */
export const hasChangedSince = (since: number, entity: Entity, search: string) =>
  namesIn(entity, search).some(name => (lastWrites.get(name) ?? 0) > since);

/** The entities whose records an answer brings: the asked one, and those that the query expands. */
function namesIn({ name, relations }: Entity, search: string) {
  const expanded = new URLSearchParams(search).get('expand')?.split(/[|.]/) ?? [];
  return [name, ...relations.filter(({ key, expand }) => expanded.includes(key) || expanded.includes(expand)).map(({ field }) => field.to)];
}

/** Removes from the device the records that the server no longer has. */
export const forgetOnDevice = (entity: Entity, ids: readonly Id[]) =>
  mirrorOf(entity)?.(JSON.stringify(ids.map(id => ({ id, destroyed: timestampOf() }))));

async function loadOnce<Answer>(asker: Asker, path: string, search: string, options: ReadOptions): Promise<Answer> {
  const { entity, remote } = asker;
  const isMadeHere = isUuid(path.slice(1));
  const device = (isKeptOnDevice(asker) || isMadeHere || (options.from === 'device' && entity.local)) && (await localStore());
  if (!device) return askServer(entity, path, search, options);
  if (options.from !== 'server' && !remote) return device.read(entity, path, search);
  const [known, question] = await Promise.all([device.renewed(path), device.renewed(search)]);
  return askBeside(device, entity, known, question, options);
}

async function askServer<Answer>(entity: Entity, path: string, search: string, options: ReadOptions): Promise<Answer> {
  const { root = rootOf(entity, { isList: !path }) } = options;
  const answer = await ask<Answer>(entity, 'GET', root + path + search, undefined, options);
  const isKnown = path && path !== pathOf() && entity.stored !== false;
  if (isKnown && !foundIn(answer)) throw missing(entity);
  return answer ?? ((path ? {} : []) as Answer); // None may come as null.
}

/** Asks the server about records that live on the device. Of one that the server does not have, the device's unsent form is left. */
async function askBeside<Answer>(device: LocalStore, entity: Entity, path: string, search: string, options: ReadOptions) {
  const id = path.slice(1);
  if (isUuid(id)) return device.read<Answer>(entity, path, search);
  try {
    const answer = await askServer<Answer>(entity, path, search, options);
    return await device.withUnsent(entity, path, search, answer);
  } catch (problem) {
    if (!id || !isMissing(problem)) throw problem;
    forgetOnDevice(entity, [Number(id)]);
    await localStore(); // The line above has waited for it too, and comes first.
    return device.read<Answer>(entity, path, search);
  }
}

/** A function that copies a response to the device, unless the person has changed meanwhile. Nobody waits: the tables work in order. */
function mirrorOf(entity: Entity) {
  const [own, askedAt] = [entity.local && tables, performance.now()];
  if (!own) return;
  return (answer: string) =>
    void own.opening
      .then(store => (own === tables ? store?.mirror(entity, answer, askedAt) : undefined))
      .catch(problem => {
        if (!(problem instanceof Aborted)) getLogger('VESKA.Database').warn(`${entity.name} could not be kept on the device`, problem);
      });
}

/** The rows of a whole list, of one page of it, or of a single record. */
export const rowsIn = (answer: Row): Row[] => (Array.isArray(answer) ? answer : (answer?.items ?? [answer]));
