/*
 * Serves the form for checking on a resident and the POST that it sends. One query, for residents
 * whose member has a device, fills the list and also vets the address that comes back, so somebody
 * who dropped out in between gets a 422. Either check writes to the log, updates a row and pushes
 * a text in which the property's own wording comes before the default.
 */
import type { Context } from 'hono';
import { html } from 'hono/html';
import { AlertMessagesEnum, notificationTypes, statusAfter } from '../../../src/corvanta/values';
import { timestampOf } from '../../../src/lib/entity';
import type { Row } from '../../database';
import { bodyOf } from '../../http/requests';
import { Problem } from '../../problem';
import { updateRow } from '../../records';
import type { Server } from '../../server';
import { isCrossSite, membersWithDevices, sendPush } from '../../session';
import { sql, tableOf } from '../../sql';
import { writeLog } from './log';

/** The welfare checks, by the trigger that each pushes. */
const checks = new Map([
  ['shoulderTap', { label: 'Shoulder tap', send: sendShoulderTap }],
  ['cyclicalWelfare', { label: 'Welfare question', send: sendWelfareQuestion }],
]);

export function serveWelfareChecks(server: Server) {
  server.app.post('/outbox/welfare', async c => {
    if (isCrossSite(c)) throw new Problem(403, 'Welfare checks are sent from the outbox page.');
    const { to, trigger } = await bodyOf(c);
    // Both lookups give undefined for an unknown value, and the two refusals below turn that into
    // a 422 before the transaction starts.
    const [resident, check] = [reachableResidents(server).find(({ email }) => email === to), checks.get(trigger)];
    if (!resident) throw new Problem(422, 'This is no resident who is logged in to the app.');
    if (!check) throw new Problem(422, 'There is no such welfare check.');
    server.database.transaction(() => check.send(server, resident));
    return c.redirect(`/outbox?${new URLSearchParams({ resident: to })}`, 303);
  });
}

/** The next check is for the same resident, unless another one is chosen. */
export function welfareForm(c: Context, server: Server) {
  const residents = reachableResidents(server);
  // An option without a value attribute submits its text, so the address itself arrives as `to`.
  const options = residents.map(({ email }) => html`<option ${email === c.req.query('resident') ? 'selected' : ''}>${email}</option>`);
  const form = html`
    <form class="veska-form" method="post" action="/outbox/welfare">
      <div class="veska-control">
        <label for="welfare-to">Resident</label>
        <span class="veska-select"><select id="welfare-to" name="to">${options}</select></span>
      </div>
      <div class="form-actions">
        ${[...checks].map(([trigger, { label }]) => html`<button class="button secondary" name="trigger" value="${trigger}">${label}</button>`)}
      </div>
    </form>`;
  const nobody = html`<p class="quiet">Log in to the <a href="/app/" target="_blank">phone app</a> as a resident first, and keep it open.</p>`;
  return html`
    <details class="card outbox-push" ${residents.length ? 'open' : ''}>
      <summary>Check on a resident</summary>
      ${residents.length ? form : nobody}
    </details>`;
}

/** Opens a check, which takes back the answer to the last one, and pushes it. */
function sendShoulderTap(server: Server, resident: Row) {
  updateRow(server.database, 'Corvanta.Student', resident.id, statusAfter.question());
  writeLog(server.database, resident.id, notificationTypes.shoulderTap);
  const said = textsOf(server, resident);
  sendPush(server, resident.member_id, {
    title: said('welfare_check_header'),
    message: said('welfare_check_body_content'),
    trigger: 'shoulderTap',
  });
}

/**
 * The refusal stands first, so that a resident who has these questions switched off gets neither a
 * log entry nor a push, and the property's last run stays as it was.
 */
function sendWelfareQuestion(server: Server, resident: Row) {
  if (resident.cyclical_welfare_notifications_disabled) throw new Problem(409, 'Welfare questions are switched off for this resident.');
  writeLog(server.database, resident.id, notificationTypes.cyclicalWelfare);
  // Without a last run the settings offer no answers to export.
  if (resident.property_id)
    updateRow(server.database, 'Corvanta.Property', resident.property_id, { cyclical_welfare_check_last_run: timestampOf() });
  const said = textsOf(server, resident);
  const [title, message] = [said('cyclical_welfare_check_header'), said('cyclical_welfare_check_content')];
  sendPush(server, resident.member_id, { title, message, trigger: 'cyclicalWelfare' });
}

/**
 * Reads the settings once and returns a lookup by key. Because of `||`, an empty text falls back
 * to the default just as a missing settings row does.
 */
function textsOf(server: Server, { property_id }: Row) {
  const own = server.records('Corvanta.AlertSettings').first({ property_id: property_id ?? 0 });
  return (key: keyof typeof AlertMessagesEnum): string => own?.[key] || AlertMessagesEnum[key];
}

/**
 * The inner join leaves out residents without a login. Its `email` is the one that the form shows
 * and the POST compares.
 */
const reachableResidents = ({ database }: Server) =>
  database.all(sql`
  SELECT residents.*, users.email FROM ${tableOf('Corvanta.Student')} residents JOIN ${tableOf('Core.User')} users USING (member_id)
  WHERE member_id IN ${membersWithDevices} ORDER BY users.email`);
