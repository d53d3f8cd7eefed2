/*
 * Answers the HTTP requests for stored entities: lists, counts, single records, saving and
 * deleting. Handlers only turn parameters and bodies into calls on the caller's `Records`, where
 * rights are checked, and send back what these return. A refusal is thrown, so no handler gets as
 * far as its success answer after one.
 */
import type { Context } from 'hono';
import { isUuid, type Entity } from '../../src/lib/entity';
import type { Row } from '../database';
import { sendJson } from '../http/answers';
import { sendList } from '../http/lists';
import { bodyOf, isRecord, jsonOf } from '../http/requests';
import { Problem } from '../problem';
import type { Server } from '../server';
import { inTurn } from '../turns';
import { storedEntities } from './fields';
import { refuseLongAnswer } from './limits';

/** Every entity under its two addresses. */
export function serveResources(server: Server) {
  for (const entity of storedEntities()) {
    // An entity with addresses of its own answers at the usual ones too.
    const usual = `${entity.featureName}/${entity.prefix}/api`.toLowerCase();
    // The set drops an address that is both the entity's own and a usual one.
    for (const address of new Set([...Object.values(entity.urls), `/feature/${usual}`, `/admin/${usual}`])) serve(server, entity, address);
  }
}

function serve(server: Server, entity: Entity, address: string) {
  const { app } = server;
  // Looked up per request, as the routes are set up once but each request has its own caller.
  const records = (c: Context) => server.callerOf(c).records(entity.name);
  const query = (c: Context) => server.callerOf(c).parameters;
  const expand = (c: Context) => c.req.query('expand');
  const save = async (c: Context, id?: string) => {
    const sent = await bodyOf(c);
    // Only a new record with a UUID as `cid`, sent by a known person, is stored under a receipt.
    // With an id, a repeated request changes the same record anyway.
    const isNamed = !id && isUuid(sent.cid) && server.personOf(c);
    return records(c).saveInTurns(() => (isNamed ? records(c).storeOnce(sent) : records(c).store(sent, id)), sent, expand(c));
  };

  app.get(address, c => {
    if (c.req.query('action') === 'count') return c.json(records(c).count(query(c)));
    if (!c.req.query('page')) return sendList(c, records(c).batches(query(c)));
    const { state, batch } = records(c).page(query(c));
    return sendList(c, batch, state);
  });

  app.post(address, async c => {
    const made = await save(c);
    // The hooks add to `made` itself, as their results are not used. Changing a record does not
    // run them.
    for (const add of server.rulesOf(entity).all('answerMade')) add(made, server.callerOf(c));
    return sendJson(c, made);
  });

  app.put(address, async c => {
    const list = await jsonOf(c);
    if (!Array.isArray(list) || !list.every(isRecord)) throw new Problem(400, 'A list of records was expected.');
    // All or none: one refused record, or an answer that grows too long, undoes those saved before
    // it. Each row gets its `cid` back, by which new records can be told apart.
    const saved = server.database.transaction(() => {
      const rows = list.map((sent: Row) => ({ ...records(c).save(sent, sent.id, expand(c)), cid: sent.cid }));
      refuseLongAnswer(rows);
      return rows;
    });
    return sendJson(c, saved);
  });

  app.delete(address, c => {
    // Empty pieces are dropped, so `4||7` gives 4 and 7, and a missing `ids` gives an empty list,
    // which is refused.
    const ids = c.req.query('ids')?.split('|').filter(Boolean) ?? [];
    if (!ids.length) throw new Problem(400, 'Please say which records to delete.');
    records(c).remove(ids);
    return c.json({ success: true, message: `${entity.label}/s deleted` });
  });

  app.get(`${address}/:id`, async c => {
    const id = c.req.param('id');
    // Id 0 is a lookup by the query's filters and answers `{}` when nothing matches, while any
    // other id that is not found is an error.
    return sendJson(c, await inTurn(() => (id === '0' ? (records(c).first(query(c)) ?? {}) : records(c).get(id, expand(c)))));
  });

  // A record with id 0 has not been stored yet: a file that was just picked, or a lookup that found nothing.
  app.put(`${address}/:id`, async c => sendJson(c, await save(c, c.req.param('id').replace(/^0$/, ''))));

  app.delete(`${address}/:id`, c => {
    records(c).remove([c.req.param('id')]);
    return c.json({ success: true, message: `The ${entity.label.toLowerCase()} has been deleted.` });
  });
}
