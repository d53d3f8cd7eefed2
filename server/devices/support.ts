/*
 * Takes a database that the app uploads, stores it and puts a mail with a link to it in the
 * outbox. The name that files.put returns ties the two routes together: it ends the link, and the
 * download looks the file up by it.
 */
import type { Row } from '../database';
import { linkTo } from '../http/address';
import { bodyOf, jsonIn, recordIn } from '../http/requests';
import { Problem } from '../problem';
import type { Server } from '../server';

const downloads = '/admin/core/core/mobileAppDatabase';

/** A database from a device is kept where only administrators get at it, and the support team is told. */
export function serveSupport(server: Server) {
  server.app.post('/feature/core/core/uploadMobileAppDatabase', async c => {
    const sender = server.signedIn(c); // Never the user that the request names.
    const { file, info } = await bodyOf(c);
    const content = file instanceof File ? Buffer.from(await file.arrayBuffer()) : undefined;
    // Each byte becomes one character in latin1, so the 16 bytes compare exactly with the header
    // of an SQLite file. Content that is undefined, because no file was sent, fails here too.
    if (content?.toString('latin1', 0, 16) !== 'SQLite format 3\0') throw new Problem(422, 'This is no database.');
    const { support_email, site_email } = server.settings();
    const to = support_email || site_email;
    if (!to) throw new Problem(409, 'This site has no address for support.');

    const lines = linesOf(recordIn(jsonIn(String(info))));
    server.database.transaction(() => {
      const name = server.files.put('support', content, file.name, 'sqlite');
      // A rollback of the database does not undo a stored file, so it is removed by hand if a
      // later step fails.
      server.database.after('rollback', () => server.files.remove('support', name));
      const body = [`From: ${sender.name} (${sender.email})`, ...lines, linkTo(c, server, `${downloads}/${name}`)].join('\n');
      server.outbox.put({ kind: 'mail', to, subject: 'A database from the app', body });
    });
    return c.json({ to });
  });

  server.app.get(`${downloads}/:name`, c => {
    const content = server.files.get('support', c.req.param('name'));
    if (!content) return c.notFound();
    return c.body(new Uint8Array(content), 200, { 'content-type': 'application/octet-stream', 'content-disposition': 'attachment' });
  });
}

/** One line each, so that nothing that was sent can pass for a line of ours. */
function linesOf({ reasonForUpload, basic, device }: Row) {
  const told = {
    Reason: reasonForUpload,
    Database: basic?.database,
    App: basic?.version,
    Platform: device?.platform,
    Model: device?.model,
  };
  // Values that are missing or not text get no line. A model sent as "A", a line break and "B"
  // becomes "Model: A B".
  return Object.entries(told)
    .filter(([, value]) => value && typeof value === 'string')
    .map(([label, value]) => `${label}: ${value.replace(/\s+/g, ' ').slice(0, 2000)}`);
}
