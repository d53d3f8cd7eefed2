import { config } from '../config';
import { isUuid, timestampOf, type Entity, type Id, type Row } from '../entity';
import { getLogger } from '../log';
import { Aborted, Refused } from './refused';
import { send, type RequestOptions } from './transport';
import { moment } from './turns';

/** The tables on the device. It answers what the server would answer. */
export interface LocalStore {
  read<Answer>(entity: Entity, path: string, search: string): Promise<Answer>;
  /** `changes` is what was changed in the record, with its id; of all else the device may hold newer values. */
  save(entity: Entity, changes: Row): Promise<Row>;
  remove(entity: Entity, ids: readonly Id[]): Promise<void>;
  /** With the server's ids in place of those that were made on the device, as far as it has given them. */
  renewed(address: string): Promise<string>;
  /** Takes over what the server has said, as JSON, leaving unsent changes alone. `askedAt` is by `performance.now()`. */
  mirror(entity: Entity, rows: string, askedAt: number): Promise<void>;
}

export interface ReadOptions extends RequestOptions {
  /** Asks the server, although such records live on the device; or the device's copy of what the server has answered before. */
  from?: 'server' | 'device';
}

/** A record or a list. `remote` true: it speaks to the server, false: to the device, whatever its entity usually does. */
interface Asker {
  entity: Entity;
  remote?: boolean;
}

interface Keeping {
  /** Somebody is waiting for the store. */
  hurry?(): void;
  /** Which records are read and changed there, where the definitions do not say it. */
  serves?(entity: Entity): boolean;
}

let tables: (Keeping & { opening: Promise<LocalStore | undefined>; isOpen: boolean }) | undefined;

/** Without a store everything goes to the server, also what had waited for one in vain. */
export function keepRecordsOn(store: LocalStore | Promise<LocalStore | undefined> | undefined, keeping?: Keeping) {
  const own = (tables = store && { ...keeping, opening: Promise.resolve(store), isOpen: !(store instanceof Promise) });
  void own?.opening.then(opened => {
    if (opened) own.isOpen = true;
    else if (tables === own) tables = undefined;
  });
}

/** Only where changes are sent on from there: in any other table they would be lost. */
export function isKeptOnDevice({ entity, remote }: Asker) {
  if (!tables || remote) return false;
  const { offline, sequence } = entity.local ?? {};
  return tables.serves?.(entity) ?? (sequence !== undefined && (!!offline || remote === false));
}

/** Until then, whatever is kept on the device has to wait. */
export const areTablesOpen = () => !!tables?.isOpen;

export function localStore() {
  tables?.hurry?.();
  return tables?.opening;
}

export function rootOf({ urls }: Entity, { isList = false } = {}) {
  return (isList && urls.list) || (config.isBackend ? urls.admin : urls.front);
}

/** Id 0 asks for the one record that matches. */
export const pathOf = (id: Id = 0) => `/${encodeURIComponent(id)}`;

/** Records and lists read here, wherever they live. `path` is "/5" for one record and "" for a list. */
export async function load<Answer>(asker: Asker, path: string, search: string, options: ReadOptions): Promise<Answer> {
  const { entity } = asker;
  const root = rootOf(entity, { isList: !path });
  const device = (isKeptOnDevice(asker) || (options.from === 'device' && entity.local)) && (await localStore());
  if (!device) return ask<Answer>(entity, 'GET', root + path + search, undefined, options);
  if (options.from === 'server') await refresh(entity, root, await device.renewed(path + search), options);
  return device.read(entity, path, search); // Only there the unsent changes are.
}

/** A request whose answer is records of this entity. */
export async function ask<Answer>(entity: Entity, method: string, address: string, body: unknown, options: RequestOptions) {
  const mirror = mirrorOf(entity);
  const answer = await send<Answer>(method, address, body, options);
  mirror?.(rowsIn(answer as Row));
  return answer;
}

/** Deletes records where they live. */
export async function remove(asker: Asker, ids: readonly Id[], deleteOnServer: () => Promise<unknown>) {
  const device = isKeptOnDevice(asker) && (await localStore());
  await (device ? device.remove(asker.entity, ids) : deleteOnServer());
  if (!device) forgetOnDevice(asker.entity, ids);
  noteWrite(asker.entity);
}

const lastWrites = new WeakMap<Entity, number>();
export const noteWrite = (entity: Entity) => {
  lastWrites.set(entity, moment());
};
export const wasWrittenSince = (entity: Entity, then: number) => (lastWrites.get(entity) ?? 0) > then;

/** The server no longer has these records. */
const forgetOnDevice = (entity: Entity, ids: readonly Id[]) => mirrorOf(entity)?.(ids.map(id => ({ id, destroyed: timestampOf() })));

async function refresh(entity: Entity, root: string, asked: string, options: RequestOptions) {
  const id = /^\/([^?]+)/.exec(asked)?.[1];
  if (isUuid(id)) return; // The server cannot know it yet.
  await ask(entity, 'GET', root + asked, undefined, options).catch(problem => {
    if (!id || !(problem instanceof Refused && problem.status === 404)) throw problem;
    forgetOnDevice(entity, [Number(id)]);
  });
}

/** Nobody waits for the copy: the tables work in order, so whoever reads them next finds it. A late answer stays out of the next person's. */
function mirrorOf(entity: Entity) {
  const [own, askedAt] = [entity.local && tables, performance.now()];
  return (
    own &&
    ((rows: readonly Row[]) => {
      const text = JSON.stringify(rows); // The rows themselves become records, and change.
      own.opening
        .then(store => (own === tables ? store?.mirror(entity, text, askedAt) : undefined))
        .catch(problem => {
          if (!(problem instanceof Aborted)) getLogger('VESKA.Database').warn(`${entity.name} could not be kept on the device`, problem);
        });
    })
  );
}

const rowsIn = (answer: Row): Row[] => (Array.isArray(answer) ? answer : (answer?.items ?? [answer]));
