import { randomUUID } from 'node:crypto';
import { setImmediate as letOthersIn } from 'node:timers/promises';
import type { RawData, WebSocket } from 'ws';
import { withPass } from '../../core/chat/files';
import { memberships, participants } from '../../core/chat/standing';
import type { Row } from '../../database';
import type { Server } from '../../server';
import { newSecret } from '../../session';
import { sql, tableOf } from '../../sql';

const patience = 10_000;
const heartbeat = 30_000;
/** The sockets of one login: a browser has one for each tab. */
const mostSockets = 20;
const feeds = new WeakMap<Server, Feed>();

export function feedOf(server: Server) {
  if (!feeds.has(server)) feeds.set(server, new Feed(server));
  return feeds.get(server)!;
}

/** Tells the members of a channel what happens in it. A browser's socket cannot carry a token, so it signs in with a ticket. */
class Feed {
  private readonly tickets = new Map<string, number>();
  /** Each socket that has signed in, with its session. */
  private readonly listeners = new Map<WebSocket, number>();

  /** Settles when all events so far have been sent. One request may bring hundreds, and hundreds may hear each. */
  private sent = Promise.resolve();

  constructor(private readonly server: Server) {}

  /** A ticket with which a socket signs in. It works once, and only for a moment. */
  ticketFor(session: number) {
    const ticket = newSecret();
    this.tickets.set(ticket, session);
    setTimeout(() => this.tickets.delete(ticket), patience).unref();
    return ticket;
  }

  take(socket: WebSocket) {
    let isAlive = true;
    const deadline = setTimeout(() => this.listeners.has(socket) || socket.close(1008, 'Please sign in.'), patience);
    const pulse = setInterval(() => {
      if (isAlive) socket.ping();
      else socket.terminate();
      isAlive = false;
    }, heartbeat);
    socket.on('pong', () => (isAlive = true));
    socket.on('message', frame => this.answer(socket, requestIn(frame)));
    socket.on('close', () => {
      clearTimeout(deadline);
      clearInterval(pulse);
      this.listeners.delete(socket);
    });
    socket.send(JSON.stringify({ is_connection_initiated: true, client_id: randomUUID() }));
  }

  /** Who hears is looked up each time, so a kick or a logout counts at once. `leaver` is the participant who must learn of their own end. */
  tell(channel: number, event_name: string, read: () => Row, leaver = 0) {
    const { database } = this.server;
    if (!this.listeners.size) return;
    const row = read();
    const audience = database.all(sql`
      SELECT sessions.id, member_id FROM sessions JOIN ${tableOf('Core.User')} users ON users.id = user
      WHERE users.active AND refresh_until > ${Date.now()} AND member_id IN (
        SELECT member_id FROM ${participants()} WHERE is_active AND (id = ${leaver} OR id IN (
          SELECT participant_id FROM ${memberships()} WHERE chat_channel_id = ${channel} AND is_active)))`);
    const members = new Map(audience.map(({ id, member_id }) => [id, member_id]));
    const eventWith = (data: Row) => JSON.stringify({ is_event: true, event_name, data });
    const event = eventWith(row);
    const send = () => {
      for (const [socket, session] of this.listeners) {
        if (!members.has(session)) continue;
        socket.send(row._file ? eventWith({ ...row, _file: withPass(row._file, members.get(session), this.server) }) : event);
      }
    };
    database.after('commit', () => {
      this.sent = this.sent.then(send).then(() => letOthersIn());
    });
  }

  private answer(socket: WebSocket, { method, data, message_id }: Row) {
    const success = method === 'ping' || (method === 'signIn' && this.signIn(socket, data?.ticket));
    if (success) socket.send(JSON.stringify({ message_id: typeof message_id === 'string' ? message_id : null, success }));
    else socket.close(1008, 'Please sign in.');
  }

  private signIn(socket: WebSocket, ticket: string) {
    const session = this.tickets.get(ticket);
    this.tickets.delete(ticket);
    if (!session) return false;
    const own = this.server.database.column(sql`SELECT id FROM sessions WHERE user = (SELECT user FROM sessions WHERE id = ${session})`);
    if ([...this.listeners.values()].filter(other => own.includes(other)).length >= mostSockets) return false;
    this.listeners.set(socket, session);
    return true;
  }
}

function requestIn(frame: RawData): Row {
  try {
    return JSON.parse(String(frame)) ?? {};
  } catch {
    return {};
  }
}
