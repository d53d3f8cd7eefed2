/*
 * Gives the server what the dashboards need: entity settings, the addresses behind charts and
 * tiles, and example records. Chart requests look up the settings of the tile whose id is in the
 * address and pass them on to be counted. A drill-down shares its addresses with the document
 * entries and is told apart by its parameters. The timeline is read through the caller's records,
 * the plugins of the documentation page through the server's own.
 */
import type { Context } from 'hono';
import { html } from 'hono/html';
import { entityOf, type EntityName } from '../../../src/lib/entity';
import type { Row } from '../../database';
import type { ServerFeature } from '../../feature';
import { sendJson } from '../../http/answers';
import { sendCsv } from '../../http/csv';
import { portalPage, tilePlacedAt } from '../../pages';
import type { Caller } from '../../records';
import type { Server } from '../../server';
import { removeReminders } from '../events/reminders';
import { adminPage, crudTile } from '../site/administration';
import { campaignsCard, pageTrafficCard, socialCard } from './cards';
import { answerFigures, documentCounts, numberAnswered } from './charts';
import { allEntries, drillDown, isDrillDown } from './entries';
import { serveNetworkIcons } from './network-icons';
import { seed } from './seed';

/**
 * An index on an expression helps only queries that use the same expression, so `numberAnswered`
 * is taken from the charts, not written out again. Reminders go before their timeline entry does,
 * or they would name one that is gone.
 */
export const dashboards: ServerFeature = {
  entities: {
    'Core.Submission': { indexes: ['finished, created, content_area_id'] },
    'Core.SubmissionData': { indexes: [`submission_id, question_name, ${numberAnswered.text}`] },
    'Core.Timeline': { beforeDelete: ({ id }, caller) => removeReminders({ timeline_id: id }, caller) },
    'Core.PageTrafficDashboardTile': { markup: pageTrafficCard },
    'Core.SocialDashboardTile': { markup: (_, { caller }) => socialCard(caller) },
    'Core.SocialCampaignDashboardTile': { markup: (_, { caller }) => campaignsCard(caller) },
  },
  routes(server) {
    serveCharts(server);
    serveSetupTodoPages(server);
    serveNetworkIcons(server);
    server.app.get('/feature/reference/referenceecho/api/1', c => sendJson(c, timelineRecord(server.callerOf(c))));
    server.app.post('/feature/core/coreexportdocumentationdashboardtile/exportDocumentation', c => documentation(server, c));
  },
  seed,
};

/** Like all addresses of the administration, those of the charts are for administrators only. So are the entries behind them. */
function serveCharts(server: Server) {
  const { app, database } = server;
  const settings = (c: Context, name: EntityName) => tilePlacedAt(server.system, name, c.req.param('id'));
  // The id goes back as the text it was in the address: `/data/12` answers with "12", not 12.
  app.get('/admin/core/coredocumentdashboardtile/data/:id', c =>
    c.json({ id: c.req.param('id'), ...documentCounts(database, settings(c, 'Core.DocumentDashboardTile')) }),
  );
  app.get('/admin/core/coredocumententitytile/data/:id', c =>
    c.json({ id: c.req.param('id'), ...answerFigures(database, settings(c, 'Core.DocumentEntityTile')) }),
  );
  // No tile id here, so the settings of a tile do not narrow this export.
  app.get('/admin/core/coredocumentdashboardtile/csvexport', c =>
    sendCsv(c, 'Documents', { Name: row => row.name, Created: row => row.created }, allEntries(server)),
  );
  // Hono runs handlers in the order in which they were added. This one has to come before the
  // entity's own at the same addresses, which `next` then reaches for ordinary requests.
  app.on('GET', Object.values(entityOf('Core.DocumentEntry').urls), (c, next) => {
    const { parameters } = server.callerOf(c);
    if (!isDrillDown(parameters)) return next();
    // `drillDown` is not told who asks, so that has to be settled before it runs.
    server.admitOnlyAdministrators(c);
    return c.json(drillDown(server, parameters));
  });
}

/** The administration of setup to-dos also has addresses of its own, without a "#". */
function serveSetupTodoPages(server: Server) {
  server.app.get('/admin/core/coresetuptodo/index/*', c => adminPage(server, c, 'Setup Todos', crudTile(entityOf('Core.SetupTodo'))));
}

/** The one record that timeline tiles show. Here it holds the site's latest timeline entries, and the reminders of no entry. */
function timelineRecord(caller: Caller) {
  const entries = caller.records('Core.Timeline').list({ sort: 'date', direction: 'DESC', limit: 200 });
  const reminders = (timeline_id: string | number[]): Row[] =>
    caller.records('Core.Reminder').list({ timeline_id, expand: 'reminder_schedules' });
  // One query serves all entries. If there are none, its result goes unused, as the next line has
  // nothing to attach it to.
  const attached = reminders(entries.map(({ id }) => id));
  // With entries 9 and 4 and reminders of 4, 4 and 9, entry 9 gets one and entry 4 gets two. An
  // entry without any gets an empty list.
  const _timeline = entries.map(entry => ({ ...entry, _reminders: attached.filter(({ timeline_id }) => timeline_id === entry.id) }));
  return { id: 1, _timeline, _reminders: reminders('ISNULL') };
}

/** There are no manuals on this server: the page says what was asked for. */
async function documentation(server: Server, c: Context) {
  server.signedIn(c);
  const form = new URLSearchParams(await c.req.text());
  // Paths that belong to no plugin drop out silently, and the order is that of the records, not of
  // the form.
  const chosen = new Set(form.getAll('plugins[]'));
  const plugins = server
    .records('Core.Plugin')
    .list()
    .filter(({ path }) => chosen.has(path));
  // Hono's `html` escapes plain strings, which matters here because the types are printed just as
  // the request sent them.
  const section = (heading: string, lines: readonly string[]) => html`
    <section class="card prose">
      <h2>${heading}</h2>
      ${lines.length ? html`<ul>${lines.map(line => html`<li>${line}</li>`)}</ul>` : html`<p>None was chosen.</p>`}
    </section>`;
  // A plugin without a description is listed by its name alone, without a colon.
  const content = html`
    <h1>Documentation</h1>
    ${section('Types', form.getAll('types[]'))}
    ${section(
      'Plugins',
      plugins.map(({ name, description }) => [name, description].filter(Boolean).join(': ')),
    )}`;
  return portalPage(server, c, { title: 'Documentation', className: 'narrow', content });
}
