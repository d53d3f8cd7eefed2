// Stands in for the object store that takes the uploads of markdown questions.
import { randomBytes } from 'node:crypto';
import { Problem } from '../../problem';
import type { EntityRules } from '../../records';
import type { Server } from '../../server';
import { sql } from '../../sql';

const root = '/custom/core/coremarkdownquestiontile';
const goodFor = 15 * 60_000;

const kinds = [
  { kind: 'Image', entity: 'Core.Image', shelf: 'img' },
  { kind: 'File', entity: 'Core.File', shelf: 'files' },
] as const;

export const uploadsTable = `CREATE TABLE IF NOT EXISTS markdown_uploads (
  filename TEXT PRIMARY KEY, kind TEXT, name TEXT, expires INTEGER, file TEXT)`;

/** What may be embedded: the files of the site's features, which are public. */
export const markdownRules: EntityRules = {
  answer(rows, { server }) {
    const embedding = rows.filter(row => row.allow_embedded_files);
    const files = embedding.length
      ? server
          .records('Core.File')
          .list()
          .filter(({ plugin_id }) => plugin_id)
      : [];
    for (const row of embedding) row._embed_whitelist = files.map(({ plugin_id, file }) => `/site/files/${plugin_id}/${file}`);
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
      const data = `data:;base64,${Buffer.from(await c.req.arrayBuffer()).toString('base64')}`;
      const upload = uploadNamed(c.req.param('filename'));
      if (!upload || upload.file || upload.expires < Date.now()) throw new Problem(403, 'This address takes no upload.');
      const { file } = server.records(entity).save({ name: upload.name, data });
      database.run(sql`UPDATE markdown_uploads SET file = ${file} WHERE filename = ${upload.filename}`);
      return c.body(null, 204);
    });

    app.get(`${root}/get${kind}/:filename`, c => {
      const { file } = uploadNamed(c.req.param('filename')) ?? {};
      if (!file) throw new Problem(404, 'This file is not there.');
      return c.redirect(`/site/${shelf}/${file}`);
    });
  }
}
