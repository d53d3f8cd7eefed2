// Stands in for the object store that takes the uploads of markdown questions.
import { randomBytes } from 'node:crypto';
import type { Context } from 'hono';
import { entityOf } from '../../../src/lib/entity';
import { originOf } from '../../http/address';
import { Problem } from '../../problem';
import { erase, type EntityRules } from '../../records';
import type { Server } from '../../server';
import { days, minutes } from '../../session/durations';
import { sql, tableOf } from '../../sql';

const root = '/custom/core/coremarkdownquestiontile';
const goodFor = minutes(15);
/** An answer may wait on a phone for so long before it names its upload here. */
const keptUnnamed = days(30);

const kinds = [
  { kind: 'Image', entity: 'Core.Image', shelf: 'img' },
  { kind: 'File', entity: 'Core.File', shelf: 'files' },
] as const;

export const uploadsTable = `CREATE TABLE IF NOT EXISTS markdown_uploads (
  filename TEXT PRIMARY KEY, kind TEXT, name TEXT, expires INTEGER, file TEXT);
  CREATE INDEX IF NOT EXISTS markdown_uploads_file ON markdown_uploads (file)`;

/** What may be embedded: the newest files of the site's features, which are public. Each question brings all their addresses. */
export const markdownRules: EntityRules = {
  answer(rows, { database }) {
    const embedding = rows.filter(row => row.allow_embedded_files);
    if (!embedding.length) return;
    const addresses = database.column<string>(sql`
      SELECT '/site/files/' || plugin_id || '/' || file FROM ${tableOf('Core.File')}
      WHERE plugin_id IS NOT NULL AND length(file) < 100 ORDER BY id DESC LIMIT 1000`);
    for (const row of embedding) row._embed_whitelist = addresses;
  },
};

/** A name that nobody can guess is the signature of an upload address, which works once. */
export function serveMarkdownUploads(server: Server) {
  const { app, database } = server;
  for (const { kind, entity, shelf } of kinds) {
    const uploadNamed = (filename: string) =>
      database.get(sql`SELECT * FROM markdown_uploads WHERE filename = ${filename} AND kind = ${kind}`);

    app.get(`${root}/get${kind}UploadS3Url/:name`, c => {
      server.signedIn(c);
      const filename = randomBytes(16).toString('hex');
      database.run(sql`INSERT INTO markdown_uploads VALUES (${filename}, ${kind}, ${c.req.param('name')}, ${Date.now() + goodFor}, NULL)`);
      return c.json({ filename, url: `${root}/put${kind}/${filename}` });
    });

    app.put(`${root}/put${kind}/:filename`, async c => {
      const filename = c.req.param('filename');
      const content = Buffer.from(await c.req.arrayBuffer());
      database.transaction(() => {
        const upload = uploadNamed(filename);
        if (!content.length || !upload || upload.file || upload.expires < Date.now())
          throw new Problem(403, 'This address takes no upload.');
        const { file } = server.records(entity).save({ name: upload.name, data: `data:;base64,${content.toString('base64')}` });
        database.run(sql`UPDATE markdown_uploads SET file = ${file}, expires = ${Date.now() + keptUnnamed} WHERE filename = ${filename}`);
      });
      return c.body(null, 204);
    });

    app.get(`${root}/get${kind}/:filename`, c => {
      const { file } = uploadNamed(c.req.param('filename')) ?? {};
      if (!file) throw new Problem(404, 'This file is not there.');
      return c.redirect(`/site/${shelf}/${file}`);
    });
  }
}

/** Has a file that an answer names guarded and removed like an upload. */
export const keepUpload = ({ database }: Server, file: string, name: string) =>
  database.run(sql`INSERT INTO markdown_uploads VALUES (${file}, 'File', ${name}, ${Date.now() + keptUnnamed}, ${file})`);

/** Refuses an upload to strangers who know its address. The app has no session for the pictures and links on its pages, so for them the page counts. */
export function guardUpload(name: string, c: Context, server: Server) {
  if (!server.database.get(sql`SELECT 1 FROM markdown_uploads WHERE file = ${name}`)) return;
  const own = [originOf(c), ...server.appOrigins];
  const isShown = ['image', 'document'].includes(c.req.header('sec-fetch-dest') ?? '');
  const isOnPage = isShown && own.some(origin => c.req.header('referer')?.startsWith(`${origin}/`));
  if (!isOnPage) server.signedIn(c);
}

/** Drawings name no upload, and searching the long ones would take seconds. Looking up the type of every answer would too, so length is asked first. */
const longDrawings = () => sql`
  SELECT id FROM ${tableOf('Core.SubmissionData')} WHERE octet_length(data) > 10000 AND tile_type_id IN (
    SELECT id FROM ${tableOf('Core.TileType')} WHERE type IN ('CoreDrawingCanvasQuestionTile', 'CoreSignatureQuestionTile'))`;

/** Whether an answer names the upload. It costs a search through all answers. */
function isNamed({ database }: Server, filename: string) {
  const unique = filename.slice(-26); // SQLite takes seconds to look for "aaa…" in long texts of the same.
  return !!database.get(
    sql`SELECT 1 FROM ${tableOf('Core.SubmissionData')} WHERE id NOT IN (${longDrawings()}) AND instr(data, ${unique})`,
  );
}

/** The library lists what people have answered with. Deleted there, it would be gone for good, and the answer would still name it. */
export const answeredRules: EntityRules = {
  beforeDelete({ file, name }, { server }) {
    const uploads = server.database.column<string>(sql`SELECT filename FROM markdown_uploads WHERE file = ${file}`);
    if (uploads.some(filename => isNamed(server, filename)))
      throw new Problem(409, `${name} cannot be deleted while it is part of somebody's answer.`);
  },
};

/** Deletes an upload that is due and that no answer names. One that is named is looked at again later. A minute takes one. */
export function removeUnnamedUpload(server: Server) {
  const { database, system } = server;
  const upload = database.get(sql`SELECT * FROM markdown_uploads WHERE expires < ${Date.now()} LIMIT 1`);
  if (!upload) return;
  const { filename, kind, file } = upload;
  if (file && isNamed(server, filename)) {
    database.run(sql`UPDATE markdown_uploads SET expires = ${Date.now() + keptUnnamed} WHERE filename = ${filename}`);
    return;
  }
  database.run(sql`DELETE FROM markdown_uploads WHERE filename = ${filename}`);
  const entity = entityOf(kinds.find(one => one.kind === kind)!.entity);
  for (const id of database.column(sql`SELECT id FROM ${tableOf(entity)} WHERE file = ${file}`)) erase(system, entity, id);
}
