import type { Context } from 'hono';
import { getMimeType } from 'hono/utils/mime';
import { entityOf, inUseText, type Entity } from '../../../src/lib/entity';
import { largestUpload, type Shelf } from '../../files/store';
import { bodyOf } from '../../http/requests';
import { faultAt, Problem } from '../../problem';
import { keepReserved, whereToLook, type Caller, type EntityRules } from '../../records';
import type { Server } from '../../server';
import { sql, tableOf } from '../../sql';
import { firstNaming } from '../pages/page-links';
import { noteAttachment, type Upload } from './leftovers';
import { sizeOfPicture } from './picture-size';

/** A picture is what its first bytes say, whatever its name or its sender claim. */
const pictures = {
  png: /^\x89PNG/,
  jpg: /^\xff\xd8\xff/,
  gif: /^GIF8/,
  webp: /^RIFF.{4}WEBP/s,
  avif: /^.{4}ftypavi/s,
  bmp: /^BM/,
  ico: new RegExp(`^${String.fromCharCode(0, 0, 1, 0)}`),
  svg: /^(\xef\xbb\xbf)?\s*(<\?xml[^>]*>\s*)?(<![^>]*>\s*)*<svg[\s>]/,
};

/** Everything else is downloaded: shown here, a page or a script would run in the name of whoever opens it. */
const isShown = (type: string) => /^(image|audio|video)\/|^application\/pdf|^text\/plain/.test(type);

/** A plugin's pictures are public, and an address elsewhere would be called by everybody who sees the picture. */
const whereItIsShown = ['file', 'url', 'image_host', 'plugin_id'];

/** A record arrives with its content as a data URL. The content goes to the store, and the record keeps its name there. */
export const uploadRules = (name: Upload, shelf: Shelf): EntityRules => ({
  outlivesOwner: true,

  beforeSave(change, caller) {
    const { values, before } = change;
    const { data } = values;
    delete values.data;
    // A stored picture gets its link from the one list that shows it.
    keepReserved(before ? whereItIsShown : [...whereItIsShown, 'link'], change, caller);
    if (!data) return;
    const content = contentOf(data);
    const title = String(values.name || values.file || before?.name || '');
    const extension = shelf === 'img' ? pictureKindOf(content) : (/\.([a-z0-9]{1,8})$/i.exec(title)?.[1]?.toLowerCase() ?? 'bin');
    const file = caller.server.files.put(shelf, content, title, extension);
    caller.database.after('rollback', () => caller.server.files.remove(shelf, file));
    Object.assign(values, { file, name: title || file, size: content.length, type: typeOf(file).split(';')[0] });
    if (shelf === 'img') Object.assign(values, { width: null, height: null }, sizeOfPicture(extension, content));
  },

  afterSave({ id, values, before }, caller) {
    if (!before) noteAttachment(caller, name, id);
    if (before?.file && values.file) forget(caller, name, shelf, before.file);
  },
  /** A tile that names the upload keeps it by itself; a text or a link has only its address. */
  beforeDelete({ name: title, file }, caller) {
    const user = caller.person && file && firstNaming(caller, file);
    if (!user) return;
    const example = whereToLook(caller.database, user.entity, user.id);
    throw new Problem(409, inUseText(entityOf(name), title, 'pages or links show it', example));
  },
  afterDelete({ file }, caller) {
    if (file) forget(caller, name, shelf, file);
  },
});

/** A record with the flag `delete_image` has one picture, and lets go of it when it is saved with the flag on. */
export function pictureRemovalRules({ fields, relations }: Entity): EntityRules | undefined {
  const picture = fields.delete_image && relations.find(({ field }) => field.to === 'Core.Image');
  return (
    picture && {
      beforeSave({ values }) {
        if (values.delete_image) values[picture.key] = null;
      },
    }
  );
}

export function serveUploads(server: Server) {
  for (const shelf of ['img', 'files'] as const) {
    // A plugin's id may stand before the name. A thumbnail is the picture itself: the client shrinks what it sends.
    server.app.on('GET', [`/site/${shelf}/:name`, `/site/${shelf}/:plugin/:name`], (c, next) => {
      const name = c.req.param('name')!.replace(/^thumb_/, '');
      const [content, type] = [contentFor(c, server, shelf, name), typeOf(name)];
      if (!content && c.req.param('plugin')) return next(); // Its feature may make it when it is asked for.
      if (!content) throw new Problem(404, 'This file is not there.');
      if (!isShown(type)) c.header('content-disposition', `attachment; filename="${name.replace(/-[0-9a-f]+\./, '.')}"`);
      // A drawing may hold script. The browser's PDF viewer does not open under this rule, and needs none.
      if (type !== 'application/pdf') c.header('content-security-policy', `sandbox; default-src 'none'; style-src 'unsafe-inline'`);
      return c.body(new Uint8Array(content), 200, {
        'content-type': isShown(type) ? type : 'application/octet-stream',
        'cache-control': 'private, max-age=31536000, immutable',
      });
    });
  }
}

/** The content of a stored file, if it is there. Whoever may not have it is refused. */
export function contentFor(c: Context, server: Server, shelf: Shelf, name: string) {
  const content = server.files.get(shelf, name);
  if (content) for (const feature of server.features) feature.guardFile?.(name, c, server);
  return content;
}

/** A collection of images sends each one at once, as a form, and is answered its record. */
export function takeImages(server: Server) {
  server.app.post('/admin/core/coreimage/upload', async c => {
    const [file] = [(await bodyOf(c))['files[]']].flat();
    if (!(file instanceof File)) refuse('The file could not be read.');
    refuseLarge(file.size);
    const data = `data:;base64,${Buffer.from(await file.arrayBuffer()).toString('base64')}`;
    return c.json(server.callerOf(c).records('Core.Image').save({ name: file.name, data }));
  });
}

const typeOf = (name: string) => getMimeType(name) ?? 'application/octet-stream';

function contentOf(data: string) {
  const start = /^data:[^,]*;base64,/.exec(data)?.[0];
  const content = start && Buffer.from(data.slice(start.length), 'base64');
  if (!content || !content.length) refuse('The file could not be read.');
  refuseLarge(content.length);
  return content;
}

function refuseLarge(size: number) {
  if (size > largestUpload) refuse(`The file is larger than ${largestUpload / 1_000_000} MB.`);
}

function pictureKindOf(content: Buffer) {
  const start = content.toString('latin1', 0, 1000);
  return Object.entries(pictures).find(([, mark]) => mark.test(start))?.[0] ?? refuse('The file is not an image.');
}

/** The content stays while a text or a link names it, also when its record has got another, or is gone with what it belonged to. */
function forget(caller: Caller, name: Upload, shelf: Shelf, file: string) {
  const { database, server } = caller;
  if (database.get(sql`SELECT 1 FROM ${tableOf(name)} WHERE file = ${file}`) || firstNaming(caller, file)) return;
  database.after('commit', () => server.files.remove(shelf, file));
}

function refuse(message: string): never {
  throw faultAt('file', message);
}
