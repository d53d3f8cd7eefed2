import { parseQueryParams, Refused, respond, rootOf, send, unreadable, vent, type Emitter } from '../data';
import type { Entity } from '../entity';
import { parametersOf, type Run } from './push';
import type { Tables } from './remote';

/** How far a pull reaches back behind the last one, in ms: what was being written just then would never come otherwise. */
const overlap = 60_000;

/** Fetches all stores side by side. It ends when the last one has, so that nothing is written behind the back of the next sync. */
export async function pullCleanData(run: Run, entities: readonly Entity[]) {
  let processed = 0;
  run.report(processed, entities.length);
  const outcomes = await Promise.allSettled(
    entities.map(async entity => {
      await pull(run, entity);
      run.report(++processed, entities.length);
    }),
  );
  for (const outcome of outcomes) if (outcome.status === 'rejected') throw outcome.reason;
}

/** How many records a pull would bring. Nothing is stored. */
export async function countCleanData(tables: Tables, entities: readonly Entity[]) {
  const counts = await Promise.all(
    entities.map(async entity =>
      send<number>('GET', await addressOf(entity, await tables.lastSync(entity.name), 'count'), undefined, { suppressSpinner: true }),
    ),
  );
  return counts.reduce((sum, count) => sum + (Number(count) || 0), 0);
}

/** When the person's rights have changed, what has changed since is not enough, and everything is fetched. */
async function pull(run: Run, entity: Entity) {
  const since = await run.tables.lastSync(entity.name);
  let count = await fetchSince(run, entity, since);
  if (since && !(await run.tables.lastSync(entity.name))) count += await fetchSince(run, entity);
  if (count) (vent as Emitter).trigger(`trigger:app:sync:complete:${entity.modelName}`, entity.modelName); // Each entity has its own event.
}

async function fetchSince({ tables, cutOff }: Run, entity: Entity, since?: number) {
  const askedAt = Date.now();
  const response = await respond('GET', await addressOf(entity, since), undefined, {
    signal: cutOff.reading,
    suppressSpinner: true,
    asBlob: true,
  });
  // The server's time: a phone whose clock is ahead would miss what changes in between. Another origin may keep it to itself.
  const time = Date.parse(response.headers.get('date') ?? '') || askedAt;
  // It is read in the worker, where ten thousand records do not hold up the screen.
  return tables.pulled(entity.name, await response.blob(), time, response.headers.get('VESKA-Rights') ?? '').catch(problem => {
    throw problem instanceof Refused || !problem.message.startsWith('SyntaxError') ? problem : unreadable(response.status);
  });
}

async function addressOf(entity: Entity, since?: number, action?: 'count') {
  const parameters = { ...(await parametersOf(entity)), last_sync: since && since - overlap, action };
  return rootOf(entity, { isList: true }) + parseQueryParams(parameters);
}
