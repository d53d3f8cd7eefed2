import { compareIds, timestampOf, withEdits, type Row } from '../entity';
import { nameAnsweredParts, withoutPartNames } from './part-names';
import { isList, partsOf } from './parts';
import { searchOf, type AnyQuery } from './query';
import type { AnyRecord } from './record';
import { rowOf, unreadable } from './refused';
import { ask, deviceFor, noteWrite, pathOf, rootOf } from './resource';
import type { RequestOptions } from './transport';

export interface SaveOptions extends RequestOptions, Pick<AnyQuery, 'expand' | 'params'> {
  /** An address to use in place of the entity's own. */
  url?: string;
  /** Lays what was changed here over the server's present record, so that what others changed meanwhile is kept. */
  overLatest?: boolean;
  /** Changes the body just before it is sent, for values that have to go back exactly as they came. */
  amend?(body: Row): Row;
}

/** Stores a record where it lives, and returns the stored row. */
export async function write(record: AnyRecord, options: SaveOptions): Promise<Row> {
  // Taken at once: what is changed while the store is asked counts as changed after the save.
  const whole = record.toJSON();
  const sending = { whole, changes: record.changes(whole) };
  const device = await deviceFor(record, record.id ? [record.id] : []);
  const answer = await (device ? device.save(record.entity, sending.changes) : writeToServer(record, sending, options));
  noteWrite(record.entity.name);
  return answer;
}

interface Sending {
  whole: Row;
  changes: Row;
}

async function writeToServer(
  record: AnyRecord,
  { whole, changes }: Sending,
  { url, expand, params, overLatest, amend, ...given }: SaveOptions,
) {
  const { entity, id } = record;
  const options = { status: `Saving ${entity.label}`, ...given };
  const address = (url ?? rootOf(entity) + (id ? pathOf(id) : '')) + searchOf(entity, { expand, params });
  const body = id && (overLatest || mergedLists(record).length) ? await laidOverLatest(record, changes, options) : whole;
  const amended = amend?.(body) ?? body;
  if ('modified' in amended) amended.modified = timestampOf();
  const answer = rowOf(await ask(entity, id ? 'PUT' : 'POST', address, withoutPartNames(entity, amended), options));
  if (!answer.id && entity.stored !== false && !url) throw unreadable(200);
  nameAnsweredParts(entity, body, answer);
  // Parts that did not come back are not gone.
  for (const { key, held } of mergedLists(record)) if (!answer[held]) for (const silent of [key, held]) delete answer[silent];
  return answer;
}

async function laidOverLatest(record: AnyRecord, changes: Row, options: RequestOptions): Promise<Row> {
  // A part that travelled whole would undo what others did to it, such as a resident's member being switched off.
  const changedParts = partsOf(record).flatMap(({ key, held, part }) =>
    changes[held] && !isList(part) && part.id ? [{ key, held, own: part.changes() }] : [],
  );
  const lists = mergedLists(record);
  // A resident never travels without their member.
  const parts = record.entity.relations.filter(({ field }) => field.alwaysSent || (field.owned && field.kind === 'one'));
  const latest = Object.assign(record.another({ id: record.id }), { remote: true });
  const present = (await latest.fetch({ expand: [...parts, ...lists].map(({ key }) => key) }, options)).toJSON();

  const body = { ...present, ...changes };
  for (const { held, own } of changedParts) if (compareIds(present[held]?.id, own.id)) body[held] = { ...present[held], ...own };
  for (const { key, held, field } of lists.filter(list => changes[list.held])) {
    body[held] = withEdits(present[held] ?? [], changes[held], field.onePer);
    delete body[key];
  }
  return body;
}

const mergedLists = ({ entity }: AnyRecord) => entity.relations.filter(({ field }) => field.onePer);
