import { config } from '../config';
import type { Entity, Id, Row } from '../entity';
import { send, type RequestOptions } from './transport';

/** The tables on the device. It answers what the server would answer. */
export interface LocalStore {
  /** Whether records of this entity are read and changed here. */
  serves(entity: Entity): boolean;
  read<Answer>(entity: Entity, path: string, search: string): Promise<Answer>;
  /** `changes` is what was changed in the record, with its id; of all else the device may hold newer values. */
  save(entity: Entity, changes: Row): Promise<Row>;
  remove(entity: Entity, ids: readonly Id[]): Promise<void>;
  /** Takes over what the server has said about an entity with a table, leaving unsent changes alone. */
  mirror(entity: Entity, rows: readonly Row[]): Promise<void>;
}

export interface ReadOptions extends RequestOptions {
  /** Asks the server, although such records live on the device. */
  from?: 'server';
}

/** A record or a list. `remote`: its requests go to the server, whatever its entity says. */
interface Asker { entity: Entity; remote?: boolean }

let store: LocalStore | undefined;

/** Without a store everything goes to the server. */
export const keepRecordsOn = (device: LocalStore | undefined) => { store = device; };

export const localStoreOf = ({ entity, remote }: Asker) => !remote && store?.serves(entity) ? store : undefined;

export function rootOf({ urls }: Entity, { isList = false } = {}) {
  return (isList && urls.list) || (config.isBackend ? urls.admin : urls.front);
}

/** Records and lists read here, wherever they live. `path` is "/5" for one record and "" for a list. */
export async function load<Answer>(asker: Asker, path: string, search: string, options: ReadOptions): Promise<Answer> {
  const { entity } = asker;
  const device = localStoreOf(asker);
  if (device && !options.from) return device.read(entity, path, search);
  const answer = await ask<Answer>(entity, 'GET', rootOf(entity, { isList: !path }) + path + search, undefined, options);
  return device ? device.read(entity, path, search) : answer; // Only there the unsent changes are.
}

/** A request whose answer is records of this entity. */
export async function ask<Answer>(entity: Entity, method: string, address: string, body: unknown, options: RequestOptions) {
  const answer = await send<Answer>(method, address, body, options);
  if (entity.local) await store?.mirror(entity, rowsIn(answer as Row).filter(row => row?.id));
  return answer;
}

const rowsIn = (answer: Row): Row[] => Array.isArray(answer) ? answer : answer?.items ?? [answer];
