import { parseQueryParams, Refused, respond, rootOf, send, unreadable, vent, type Emitter } from '../data';
import type { Entity } from '../entity';
import type { Run } from './push';
import type { Tables } from './remote';

/** What was still being written when the server last answered would never come otherwise. */
const overlap = 60_000;

/** All stores side by side. It ends when the last one has, so that nothing is written behind the back of the next sync. */
export async function pullCleanData(run: Run, entities: readonly Entity[]) {
  let processed = 0;
  run.report(processed, entities.length);
  const outcomes = await Promise.allSettled(entities.map(async entity => {
    await pull(run, entity);
    run.report(++processed, entities.length);
  }));
  for (const outcome of outcomes) if (outcome.status === 'rejected') throw outcome.reason;
}

/** How many records a pull would bring. Nothing is stored. */
export async function countCleanData(tables: Tables, entities: readonly Entity[]) {
  const counts = await Promise.all(entities.map(async entity =>
    send<number>('GET', await addressOf(tables, entity, 'count'), undefined, { suppressSpinner: true })));
  return counts.reduce((sum, count) => sum + (Number(count) || 0), 0);
}

async function pull({ tables, signal }: Run, entity: Entity) {
  const response = await respond('GET', await addressOf(tables, entity), undefined, { signal, suppressSpinner: true, asBlob: true });
  // The server's time: a phone whose clock is ahead would miss what changes in between.
  const time = Date.parse(response.headers.get('date') ?? '');
  // It is read in the worker, where ten thousand records do not hold up the screen.
  const count = await tables.pulled(entity.name, await response.blob(), time).catch(problem => {
    throw problem instanceof Refused || !problem.message.startsWith('SyntaxError') ? problem : unreadable(response.status);
  });
  if (count) (vent as Emitter).trigger(`trigger:app:sync:complete:${entity.modelName}`, entity.modelName); // Each entity has its own event.
}

async function addressOf(tables: Tables, entity: Entity, action?: 'count') {
  const since = await tables.lastSync(entity.name);
  return rootOf(entity, { isList: true }) + parseQueryParams({ ...entity.local!.pull, last_sync: since && since - overlap, action });
}
