import type { Context } from 'hono';
import { entityOf } from '../../../src/lib/entity';
import type { Row } from '../../database';
import { bodyOf } from '../../http/requests';
import { isPageRequest } from '../../pages';
import { Problem } from '../../problem';
import type { Caller, EntityRules } from '../../records';
import type { Server } from '../../server';
import { sql, tableOf } from '../../sql';
import { unhurried } from '../../turns';
import { adminPage, hostedTile } from '../site/administration';
import { refuseWhileAnswered } from './about';
import { copyArea } from './area-copies';
import { pdfAddressOf } from './pdf';

/** A version that a request makes gets a content area of its own; the one that is published last is the document's. */
export const versionRules: EntityRules = {
  beforeSave({ values, before }, caller) {
    if (!before && values.instance_id && caller.isRequest) begin(values, caller);
    if (before?.instance_id && values.published && !before.published) values.url = pdfAddressOf({ ...before, ...values });
  },

  afterSave({ values, before }, { server }) {
    if (before?.instance_id && values.published && !before.published) makeCurrent(before, server);
  },

  // The submissions of a document are those of all its versions.
  beforeDelete({ id, name }, { database }) {
    refuseWhileAnswered(database, name, sql`SELECT content_area_id FROM ${tableOf('Core.Document')} WHERE ${id} IN (id, instance_id)`);
  },

  afterDelete({ instance_id, content_area_id }, { server }) {
    if (!instance_id || !content_area_id) return;
    const areas = server.records('Core.ContentArea');
    const isInUse = server.records('Core.Document').count({ content_area_id });
    if (!isInUse && areas.count({ id: content_area_id })) areas.remove([content_area_id]);
  },
};

function begin(values: Row, { server }: Caller) {
  const versions = server.records('Core.Document').list({ instance_id: values.instance_id, sort: 'version' });
  if (versions.some(({ published }) => !published)) throw new Problem(409, 'This document has a version that is not published yet.');
  const version = (versions.at(-1)?.version ?? 0) + 1;
  const content_area_id = copyArea(server.system, values.content_area_id, `${values.name}, version ${version}`);
  Object.assign(values, { version, content_area_id, published: 0, url: null, file: null });
}

/** Makes a version its document's current one. The document's settings that name a question then name that of this version. */
function makeCurrent({ instance_id, content_area_id }: Row, server: Server) {
  const [documents, tiles] = [server.records('Core.Document'), server.records('Core.PageTile')];
  const document = documents.get(instance_id);
  function successorOf(id: number | null) {
    const former = tiles.first({ id: id ?? undefined });
    return (former && tiles.first({ content_area_id, instance_id: former.instance_id || former.id })?.id) ?? null;
  }
  const questions = Object.fromEntries(['email_question', 'prefix_question'].map(key => [key, successorOf(document[key])]));
  documents.store({ content_area_id, published: 1, ...questions }, document.id);
}

export function serveVersions(server: Server) {
  const addresses = Object.values(entityOf('Core.Document').urls).map(root => `${root}/:id`);
  const follow = (c: Context, sent?: Row) => c.json(makeNext(server.callerOf(c), c.req.param('id'), sent));

  // This request writes, so a link that somebody follows must not make it.
  server.app.on('GET', addresses, (c, next) => (c.req.query('action') === 'version' && !isPageRequest(c) ? follow(c) : next()));
  server.app.on('POST', addresses, async c => follow(c, await bodyOf(c)));

  server.app.get('/admin/core/coredocument/edit_document_content/:id', c => {
    const { id, name, version, instance_id, published, content_area_id: area } = server.records('Core.Document').get(c.req.param('id'));
    const back = `/admin/core_document#versions/${instance_id}`;
    if (!instance_id) throw new Problem(409, 'Only a version of a document can be changed here.');
    if (published) return c.redirect(back); // The browser's Back leads here after a version was published.
    const editor = hostedTile('core_page_editor', { area, owner: { entity: 'Core.Document', id }, version: { name, version, back } });
    return adminPage(server, c, name, editor, {}, 'version-page');
  });
}

/** The next version has the questions of its source, and the settings that the document has now. It may take its time: nobody can copy less. */
function makeNext(caller: Caller, sourceId: unknown, sent?: Row) {
  const documents = caller.records('Core.Document');
  const { id, instance_id, content_area_id } = documents.get(sourceId);
  const document = documents.get(instance_id ?? id);
  return unhurried(() => documents.save({ ...document, ...sent, instance_id: document.id, content_area_id }));
}
