import { compareIds, timestampOf, type Row } from '../entity';
import { isList, partsOf } from './parts';
import { searchOf, type AnyQuery } from './query';
import type { AnyRecord } from './record';
import { rowOf, unreadable } from './refused';
import { ask, isKeptOnDevice, localStore, noteWrite, pathOf, rootOf } from './resource';
import type { RequestOptions } from './transport';

export interface SaveOptions extends RequestOptions, Pick<AnyQuery, 'expand' | 'params'> {
  /** Instead of the entity's own address. */
  url?: string;
  /** Lays what was changed here over the server's present record, so that what others changed meanwhile is kept. */
  overLatest?: boolean;
}

/** Stores a record where it lives, and answers what stands there now. */
export async function write(record: AnyRecord, options: SaveOptions): Promise<Row> {
  const device = isKeptOnDevice(record) && (await localStore());
  const answer = await (device ? device.save(record.entity, record.changes()) : writeToServer(record, options));
  noteWrite(record.entity);
  return answer;
}

async function writeToServer(record: AnyRecord, { url, expand, params, overLatest, ...given }: SaveOptions) {
  const { entity, id } = record;
  const options = { status: `Saving ${entity.label}`, ...given };
  const address = (url ?? rootOf(entity) + (id ? pathOf(id) : '')) + searchOf(entity, { expand, params });
  const body = overLatest && id ? await laidOverLatest(record, options) : record.toJSON();
  if ('modified' in body) body.modified = timestampOf();
  const answer = rowOf(await ask(entity, id ? 'PUT' : 'POST', address, body, options));
  if (!answer.id && entity.stored !== false && !url) throw unreadable(200);
  return answer;
}

async function laidOverLatest(record: AnyRecord, options: RequestOptions): Promise<Row> {
  const changes = record.changes();
  // A part that travelled whole would undo what others did to it, such as a resident's member being switched off.
  const changedParts = partsOf(record).flatMap(({ key, held, part }) =>
    changes[held] && !isList(part) && part.id ? [{ key, held, own: part.changes() }] : [],
  );

  const latest = record.another({ id: record.id });
  const whole = (await latest.fetch({ expand: changedParts.map(({ key }) => key) }, { ...options, from: 'server' })).toJSON();
  for (const { held, own } of changedParts) if (compareIds(whole[held]?.id, own.id)) changes[held] = { ...whole[held], ...own };
  return { ...whole, ...changes };
}
