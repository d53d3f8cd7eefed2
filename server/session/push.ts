import type { Context } from 'hono';
import { html } from 'hono/html';
import { streamSSE, type SSEStreamingApi } from 'hono/streaming';
import { bodyOf } from '../http/requests';
import type { SentLetter } from '../outbox/outbox';
import { Problem } from '../problem';
import type { Server } from '../server';
import { sql } from '../sql';
import { foreignMember, isCrossSite } from './caller';
import { textOf } from './fields';
import { digest } from './secrets';

export interface Notification {
  title?: string;
  message?: string;
  trigger?: string;
  url?: string;
}

export const pushStandIn = '/push/messages';

/** The members who are logged in on a device that takes notifications, to stand behind IN. */
export const membersWithDevices = sql`(
  SELECT member_id FROM sessions JOIN plugin_core_users users ON users.id = user WHERE push_token IS NOT NULL AND users.active)`;

/** The most characters of each text in a notification. A phone shows no more, and one may go to thousands. */
const mostCharacters = 500;

/** Goes to the outbox, and from there to every open app in which this member is logged in. Where there is none, nothing is sent. */
export function sendPush(server: Server, member: number, notification: Notification) {
  const [to] = server.database.column<string>('SELECT email FROM plugin_core_users WHERE member_id = ?', [member]);
  if (!to || !devicesOf(server, to).length) return;
  const texts = Object.entries(notification).map(([name, text]) => [name, text?.slice(0, mostCharacters)]);
  const { title, message = '', ...data }: Notification = Object.fromEntries(texts);
  server.outbox.put({ kind: 'push', to, subject: title, body: message, data });
}

export function servePush(server: Server) {
  const { app, database } = server;

  // A device belongs to a session, so that nothing reaches it after the logout.
  app.get('/custom/core/core/registerPushEndpoint/:member', c => {
    const { member, session } = server.signedIn(c);
    const token = c.req.query('token');
    const isByLink = c.req.header('sec-fetch-dest') === 'document'; // Another site's link would carry the portal's cookie.
    if (c.req.param('member') !== String(member) || isByLink) throw foreignMember();
    if (!token) throw new Problem(422, 'The device is not named.');
    database.run('UPDATE sessions SET push_token = NULL WHERE push_token = ?', [digest(token)]);
    database.run('UPDATE sessions SET push_token = ? WHERE id = ?', [digest(token), session]);
    return c.json({ success: true });
  });

  /** The open connections, each with the device that it stands for. */
  const streams = new Map<SSEStreamingApi, string>();
  server.outbox.listen(letter => {
    if (letter.kind !== 'push' || !streams.size) return;
    const [devices, data] = [devicesOf(server, letter.to), payloadOf(letter)];
    for (const [stream, device] of streams) if (devices.includes(device)) void stream.writeSSE({ data });
  });

  app.get(pushStandIn, c => {
    c.header('x-accel-buffering', 'no'); // Else a proxy keeps a notification until there is enough to pass on.
    return streamSSE(c, async stream => {
      streams.set(stream, digest(c.req.query('token') ?? ''));
      while (!stream.aborted) {
        await stream.write(': listening\n\n'); // A proxy hangs up after a minute of silence.
        await stream.sleep(30_000);
      }
      streams.delete(stream);
    });
  });

  app.post('/outbox/push', async c => {
    if (isCrossSite(c)) throw new Problem(403, 'Notifications are sent from the outbox page.');
    const sent = await bodyOf(c);
    const [title, message, trigger, url] = [sent.title, sent.message, sent.trigger, sent.url].map(value => textOf(value) || undefined);
    sendPush(server, Number(sent.member) || 0, { title, message, trigger, url });
    return c.redirect('/outbox?kind=push', 303);
  });
}

export function pushForm(c: Context, { database }: Server) {
  const people = database.all(`SELECT DISTINCT member_id, email FROM sessions JOIN plugin_core_users users ON users.id = user
    WHERE push_token IS NOT NULL ORDER BY sessions.id DESC LIMIT 200`);
  const field = (name: string, label: string, placeholder = '') => html`
    <div class="columns medium-6"><div class="veska-control">
      <label for="push-${name}">${label}</label>
      <span class="veska-input"><input id="push-${name}" name="${name}" placeholder="${placeholder}"></span>
    </div></div>`;
  const form = html`
    <form class="veska-form" method="post" action="/outbox/push">
      <div class="veska-control">
        <label for="push-member">To</label>
        <span class="veska-select"><select id="push-member" name="member">
          ${people.map(({ member_id, email }) => html`<option value="${member_id}">${email}</option>`)}
        </select></span>
      </div>
      <div class="row form-fields">
        ${field('title', 'Title')}${field('message', 'Message')}
        ${field('url', 'Address to open', 'https://…')}${field('trigger', 'Trigger', 'shoulderTap')}
      </div>
      <div class="form-actions"><button class="button">Send</button></div>
    </form>`;
  return html`
    <details class="card outbox-push" ${c.req.query('kind') === 'push' && 'open'}>
      <summary>Send a notification</summary>
      ${people.length ? form : html`<p class="quiet">Log in to the <a href="/app/" target="_blank">phone app</a> first, and keep it open.</p>`}
    </details>`;
}

const devicesOf = ({ database }: Server, email: string) =>
  database.column<string>(
    `SELECT push_token FROM sessions JOIN plugin_core_users users ON users.id = user
    WHERE email = ? AND users.active AND push_token IS NOT NULL`,
    [email],
  );

const payloadOf = ({ subject, body, data }: SentLetter) => JSON.stringify({ title: subject, message: body, additionalData: data ?? {} });
