/*
 * Answers as the operator's server on a local port, with its tables in memory. Once start has
 * opened the port and added the routes, a request finds its rows and gets them with related
 * records where "expand" asks for them, or saves a row that takes the old one's place. The session
 * travels as a token in a header or a cookie, and what depends on the user is looked up from it:
 * user, then member, then resident. Each instance has tables of its own, and changes compares them
 * with the starting records.
 */
import { once } from 'node:events';
import { readFileSync } from 'node:fs';
import type { AddressInfo } from 'node:net';
import { fileURLToPath } from 'node:url';
import { isDeepStrictEqual } from 'node:util';
import { serve } from '@hono/node-server';
import { serveStatic } from '@hono/node-server/serve-static';
import { Hono, type Context } from 'hono';
import { deleteCookie, getCookie, setCookie } from 'hono/cookie';
import type { Row } from '../src/lib/entity';
import { stored } from './operator-rows';

const client = fileURLToPath(new URL('../dist/client', import.meta.url));

/** The relations that this server knows, each with the resource of its records. "expand" names them with or without "_id". */
const relations: { [key: string]: string } = {
  member_id: 'coremember',
  property_id: 'corvantaproperty',
  propertys: 'corvantaproperty',
  portfolios: 'corvantaportfolio',
  feature_image: 'coreimage',
};

/** The sections of its portal, each with the tile that stands on the page. */
const tiles: { [section: string]: string } = {
  login: 'corvanta_login_tile',
  user: 'corvanta_home_tile',
  residents: 'corvanta_residents_tile',
  events: 'corvanta_main_events_tile',
};

/**
 * The operator's server, as somebody might write it who was told its addresses and answers and nothing else. The body of a PUT
 * takes the place of the stored row, the records that lie in it are saved too, and an unknown name means nothing.
 */
export class Operator {
  /**
   * Copied, because changes compares with the untouched original and a second server in the same
   * process must start afresh.
   */
  private readonly tables: { [resource: string]: Row[] } = structuredClone(stored);

  private constructor(
    readonly address: string,
    readonly stop: () => void,
  ) {}

  static async start() {
    const app = new Hono();
    // Port 0 lets the system choose a free one, which is known once the server listens. The last
    // option leaves the process's own Request and Response as they are.
    const server = serve({ fetch: app.fetch, hostname: '127.0.0.1', port: 0, overrideGlobalObjects: false });
    await once(server, 'listening');
    const operator = new Operator(`http://127.0.0.1:${(server.address() as AddressInfo).port}`, () => server.close());
    operator.answer(app);
    return operator;
  }

  /** The fields that have another value than at the start, by resource and id. */
  changes() {
    const changes: { [resource: string]: { [id: number]: Row } } = {};
    for (const [resource, rows] of Object.entries(this.tables)) {
      for (const row of rows) {
        // A row that was added has no earlier one, so its fields count as changed. If resident 1
        // moves from B7 to B9, the result has room_number 'B9' under corvantastudent and 1, and
        // nothing else.
        const before = stored[resource]!.find(({ id }) => id === row.id);
        const changed = Object.entries(row).filter(([key, value]) => !isDeepStrictEqual(value, before?.[key]));
        if (changed.length) (changes[resource] ??= {})[row.id] = Object.fromEntries(changed);
      }
    }
    return changes;
  }

  private answer(app: Hono) {
    app.use('/assets/*', serveStatic({ root: client }));
    app.get('/app/', c => c.html(documentOf('app', { isApp: true })));
    app.get('/:section{login|user|residents|events}/*', c => c.html(this.portalPage(c, tiles[c.req.param('section')]!)));

    app.post('/feature/core/core/login/local', async c => this.logIn(c, await c.req.json()));
    app.get('/feature/core/core/logout', c => {
      deleteCookie(c, 'session');
      return c.body(null);
    });
    app.get('/custom/corvanta/corvanta/session_check', c => c.text(String(!!this.userOf(c))));
    app.post('/custom/corvanta/corvantanotificationlog/get_recent_alert', c => c.json({}));
    app.post('/custom/corvanta/corvantaevent/submitPayment', async c => {
      // The form sends text, but bookingOf compares ids strictly, so "1" has to become 1 before it
      // is stored.
      const event_id = Number((await c.req.parseBody()).event_id);
      this.save('corvantastudentevent', { event_id, student_id: this.residentOf(c)?.id, status: 'GOING' });
      return c.json({ success: true });
    });

    const root = '/feature/:feature/:resource/api';
    app.get(root, c => c.json(this.found(c).map(row => this.expanded(c, row))));
    // An id of 0 counts as none, so the first row that matches the query is answered. An unknown
    // id gives a record without values, not a 404.
    app.get(`${root}/:id`, c => c.json(dayFirst(c, this.expanded(c, this.found(c)[0] ?? {}))));
    app.on(['POST', 'PUT'], [root, `${root}/:id`], async c => {
      // The id of the address wins over one in the body. Without one it is NaN, which equals no
      // id, so save adds a row.
      const sent = { ...(await c.req.json()), id: Number(c.req.param('id')) };
      return c.json(this.expanded(c, this.save(c.req.param('resource')!, sent)));
    });
  }

  /** The rows with the id in the address, or those that match filters such as "CorvantaStudent_property_id=1|2". */
  private found(c: Context) {
    const rows = this.rowsOf(c.req.param('resource')!);
    const id = Number(c.req.param('id'));
    if (id) return rows.filter(row => row.id === id);
    const filters = Object.entries(c.req.query()).map(([name, value]) => ({
      key: name.replace(/^[A-Z]\w+?_/, ''),
      wanted: value.split('|'),
    }));
    // Names that are no column of the first row, such as "expand", are not taken as filters. Those
    // left must all match, each by one of its values; a list such as propertys matches when one of
    // its ids does.
    const known = filters.filter(({ key }) => key in (rows[0] ?? {}));
    return rows.filter(row => known.every(({ key, wanted }) => [row[key]].flat().some(value => wanted.includes(String(value)))));
  }

  private expanded(c: Context, row: Row) {
    const names = c.req.query('expand')?.split('|') ?? [];
    const answer = { ...row };
    // With expand=member the key member_id is found by its shortened name, and the record is put
    // under _member_id. The copy above keeps such additions out of the stored row.
    for (const key of Object.keys(relations).filter(
      key => key in row && (names.includes(key) || names.includes(key.replace(/_id$/, ''))),
    )) {
      const related = this.rowsOf(relations[key]!).filter(({ id }) => [row[key]].flat().includes(id));
      answer[`_${key}`] = Array.isArray(row[key]) ? related : related[0];
    }
    if (names.includes('attendance_status')) answer.attendance_status = this.bookingOf(c, row)?.status ?? 'NOT_GOING';
    return answer;
  }

  private save(resource: string, sent: Row): Row {
    const rows = this.rowsOf(resource);
    const before = rows.find(({ id }) => id === sent.id);
    const row: Row = { id: before?.id ?? rows.length + 1 };
    // Unknown names are dropped here, while an empty table takes its columns from what was sent.
    // Related records under an underscore name are saved first and their ids win over a plain
    // value: a _member_id with id 1 saves that member and stores 1. What was not sent becomes
    // null, since the row is built anew.
    for (const key of Object.keys(rows[0] ?? sent).filter(key => key !== 'id')) {
      const held = relations[key] && sent[`_${key}`];
      const saved = [held ?? []].flat().map((part: Row) => this.save(relations[key]!, part).id);
      if (held) row[key] = Array.isArray(held) ? saved : saved[0];
      // A list of ids has a table of its own: one that was not sent stays.
      else row[key] = sent[key] ?? (Array.isArray(before?.[key]) ? before[key] : null);
    }
    // Put back at the same place, the first row stays first and keeps giving the table its
    // columns.
    if (before) rows.splice(rows.indexOf(before), 1, row);
    else rows.push(row);
    return row;
  }

  private logIn(c: Context, { email, password }: Row) {
    const user = this.rowsOf('users').find(one => one.email === email && one.password === password);
    if (!user) return c.json({ type: 'AuthInvalidCredentialsException', message: 'The password is wrong.' }, 403);
    // The token has three parts, of which the middle alone is filled: userOf splits at the dots
    // and reads that one.
    const jwtToken = `.${btoa(JSON.stringify({ user: user.id }))}.`;
    setCookie(c, 'session', jwtToken);
    return c.json({ id: user.id, email, _member: this.memberOf(user), _groups: [], jwtToken, refreshToken: 'renew' });
  }

  private portalPage(c: Context, tile: string) {
    const user = this.userOf(c);
    // Without a user this is undefined, so documentOf falls back to an empty object.
    const config = user && { user: { id: user.id, email: user.email, groups: [], member: this.memberOf(user) } };
    const elementOf = (type: string, id: number) =>
      `<div class="veska-tile" data-tile-type="${type}" data-page-tile-id="${id}"><div id="veskaTileInner${id}"></div></div>`;
    const content = `<main class="portal-page"><div class="veska-message"></div>${elementOf(tile, 2)}</main>`;
    return documentOf('portal', config, `<div class="portal">${user ? elementOf('corvanta_main_nav_tile', 1) : ''}${content}</div>`);
  }

  private rowsOf(resource: string) {
    return (this.tables[resource] ??= []);
  }

  private userOf(c: Context) {
    const [, claims] = (c.req.header('authorization') ?? getCookie(c, 'session') ?? '').split('.');
    return claims ? this.rowsOf('users').find(({ id }) => id === JSON.parse(atob(claims)).user) : undefined;
  }

  private memberOf(user?: Row) {
    return this.rowsOf('coremember').find(({ id }) => id === user?.member_id);
  }

  private residentOf(c: Context) {
    return this.rowsOf('corvantastudent').find(({ member_id }) => member_id === this.memberOf(this.userOf(c))?.id);
  }

  private bookingOf(c: Context, event: Row) {
    const bookings = this.rowsOf('corvantastudentevent').filter(({ event_id }) => event_id === event.id);
    return bookings.find(({ student_id }) => student_id === this.residentOf(c)?.id);
  }
}

/** The times of one event that is asked for by its id are the only ones that come as "31-12-2031 18:00:00". */
function dayFirst(c: Context, row: Row) {
  if (c.req.param('resource') !== 'corvantaevent') return row;
  // 2031-12-31 18:00:00 becomes 31-12-2031 18:00:00. A field that is missing stays undefined,
  // which JSON leaves out.
  const turned = ['start', 'end', 'rsvp_deadline'].map(key => [key, row[key]?.replace(/^(\d+)-(\d+)-(\d+)/, '$3-$2-$1')]);
  return { ...row, ...Object.fromEntries(turned) };
}

const documentOf = (side: 'app' | 'portal', config: object = {}, content = '') =>
  readFileSync(`${client}/${side}.html`, 'utf8')
    .replace('<!--config-->', `<script type="application/json" id="veskaConfig">${JSON.stringify(config)}</script>`)
    .replace('<!--page-->', content);
