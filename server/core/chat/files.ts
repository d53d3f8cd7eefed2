import type { Context } from 'hono';
import type { Row } from '../../database';
import { Problem } from '../../problem';
import type { Caller } from '../../records';
import type { Server } from '../../server';
import { digest, signature } from '../../session/secrets';
import { hasSession } from '../../session/sessions';
import { sql, tableOf } from '../../sql';
import { messages, openTo } from './standing';

/** The pictures and links of the app carry no session, so a file is named to each reader with a pass of their own in front. */
export function addFilePasses(rows: Row[], { person, server }: Caller) {
  for (const row of rows) if (row._file && person) row._file = withPass(row._file, person.member, server);
}

export const withPass = (file: Row, member: number, server: Server) => ({
  ...file,
  file: `${passOf(server, member, file.file)}/${file.file}`,
});

/** A message's file goes only to those who may read that message now. A pass ends with its holder's last session. */
export function guardFile(name: string, c: Context, server: Server) {
  const { database } = server;
  const carrying = sql`FROM ${messages()} WHERE file IN (SELECT id FROM ${tableOf('Core.File')} WHERE file = ${name} AND plugin_id IS NULL)`;
  if (!database.get(sql`SELECT 1 ${carrying}`)) return;
  const pass = c.req.param('plugin') ?? '';
  const holder = parseInt(pass);
  const person = server.personOf(c);
  const isGenuine = digest(pass) === digest(passOf(server, holder, name)) && hasSession(database, holder);
  const member = person?.member ?? (isGenuine ? holder : 0);
  if (person?.isAdministrator || database.get(sql`SELECT 1 ${carrying} AND is_active AND chat_channel_id IN ${openTo(member)}`)) return;
  throw new Problem(403, 'This file belongs to a channel that you are not in.');
}

const passOf = ({ database }: Server, member: number, name: string) => `${member}-${signature(database, `chat file ${member} ${name}`)}`;
