/*
 * Answers what a device sends or asks for while it syncs, at the same addresses where the entity's
 * usual resource is reached. A POST, PUT or DELETE with change numbers passes through receive,
 * which applies what is new, and then received, which reads the record back for the answer. A GET
 * with last_sync gets the caller's records, with those that are gone since then at the end. Saving
 * or deleting an answer also updates its submission, so that the submission counts as changed.
 */
import { createHash } from 'node:crypto';
import type { Context } from 'hono';
import type { Entity } from '../../src/lib/entity';
import type { Row } from '../database';
import type { ServerFeature } from '../feature';
import { sendJson } from '../http/answers';
import { sendList } from '../http/lists';
import { bodyOf } from '../http/requests';
import { receiptRules, receiptsTable, storedEntities, updateRow, type Batch, type Caller, type EntityRules } from '../records';
import type { Server } from '../server';
import { inTurn } from '../turns';
import { deletionRules, deletionsTable, goneSince } from './deletions';
import { receive, received } from './receive';
import { serveSupport } from './support';

/** The other end of the copy that the app keeps on a device. */
export const devices: ServerFeature = {
  tables: `${receiptsTable}; ${deletionsTable}`,
  everyEntity: entity => (isSynced(entity) ? [receiptRules(entity), deletionRules(entity)] : undefined),
  entities: { 'Core.SubmissionData': answerRules() },
  config: (_c, _server, side) => (side === 'app' ? { isSync: true, syncInBackground: true, syncAfterLogin: true } : undefined),
  routes(server) {
    for (const entity of storedEntities().filter(isSynced)) serveSync(server, entity);
    serveSupport(server);
  },
};

/**
 * A sequence of 0 would count as well, as only undefined rules an entity out.
 */
const isSynced = ({ local }: Entity) => local?.sequence !== undefined;

/** Only what a sync sends is answered here; all else goes on to the entity's usual resource. */
function serveSync(server: Server, entity: Entity) {
  const [{ app }, address] = [server, entity.urls.front];
  const answer = async (c: Context, sent: Row) => {
    server.signedIn(c);
    const caller = server.callerOf(c);
    // A POST has no :id, so receive falls back on '0' and finds the record by its cid. The answer
    // needs the id that comes back, since the record may only just have been made.
    const id = await inTurn(() => receive(caller, entity, sent, c.req.param('id')));
    return sendJson(c, await inTurn(() => received(caller, entity, id)));
  };

  app.get(address, async (c, next) => {
    const since = c.req.query('last_sync');
    const caller = server.callerOf(c);
    // Set before the choice below, so that a request that goes on to next() has it too.
    c.header('VESKA-Rights', rightsOf(caller, entity));
    if (!since || c.req.query('page')) return next();
    const [records, gone] = [caller.records(entity.name), goneSince(caller, entity, since)];
    // Counts the same rows that the list would send: 40 records and 3 that are gone make 43.
    if (c.req.query('action') === 'count') return c.json(records.count(caller.parameters) + gone.length);
    return sendList(c, withLast(records.batches(caller.parameters), gone));
  });

  for (const [method, path] of [
    ['POST', address],
    ['PUT', `${address}/:id`],
  ] as const) {
    app.on(method, path, async (c, next) => {
      const sent = await bodyOf(c);
      return sent.changes ? answer(c, sent) : next();
    });
  }

  app.delete(`${address}/:id`, async (c, next) => {
    const { cid, change } = c.req.query();
    // With change=7 this becomes { destroyed: 7 }, the same form as in a body. Without a change
    // the number is NaN, which receive turns down with a 400.
    return cid ? answer(c, { cid, changes: { destroyed: Number(change) } }) : next();
  });
}

/**
 * Of three batches the first two pass unchanged and the third gets the extra rows. The wrapping is
 * renewed with each call of next, so batches are still fetched one by one.
 */
const withLast = ({ rows, next }: Batch, last: Row[]): Batch =>
  next ? { rows, next: () => withLast(next(), last) } : { rows: [...rows, ...last] };

/** A new role changes no record, so a device can tell only by this that it has to fetch them all again. */
const rightsOf = (caller: Caller, entity: Entity) =>
  createHash('sha256')
    .update(JSON.stringify(caller.reads(entity)))
    .digest('base64url');

/** Devices fetch the submissions that have changed, and a submission changes with its answers. */
function answerRules(): EntityRules {
  const touch = (id: number | undefined, { database }: Caller) => id && updateRow(database, 'Core.Submission', id);
  return {
    // A save may leave submission_id out; then the row as it was before tells which submission is
    // meant.
    afterSave: ({ values, before }, caller) => touch(values.submission_id ?? before?.submission_id, caller),
    afterDelete: ({ submission_id }, caller) => touch(submission_id, caller),
  };
}
