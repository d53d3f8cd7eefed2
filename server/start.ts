import { randomBytes } from 'node:crypto';
import { mkdirSync } from 'node:fs';
import { join, resolve } from 'node:path';
import { Database } from './database';
import { features } from './features';
import { FileStore } from './files/store';
import { hindranceIn } from './hindrance';
import { isLoopback, originsIn } from './http/address';
import type { Client } from './http/client';
import { seededLogins, seedOnce } from './seed/seed';
import { createServer, type Server } from './server';
import { hashPassword } from './session/passwords';

/** The server as the environment describes it, for `npm start` and `npm run dev` alike. */
export function start(client: Client, host: string) {
  const folder = resolve(process.env.DATA || 'data');
  try {
    return open(client, host, folder);
  } catch (problem) {
    throw hindranceIn(problem, [
      [
        /ENOSPC|EDQUOT|disk is full|disk I\/O/,
        `The disk of ${folder} is full, or fails. Make room on it, or name another folder with DATA.`,
      ],
      [
        /not a database|image is malformed/,
        `${join(folder, 'site.db')} is damaged, or no database. Replace the whole folder with a backup, or name another one with DATA.`,
      ],
      [
        /mkdir|EACCES|EPERM|EROFS|EISDIR|readonly|open the database/,
        `The data folder ${folder} cannot be written. Let this user write there, or name another one with DATA.`,
      ],
    ]);
  }
}

function open(client: Client, host: string, folder: string) {
  mkdirSync(folder, { recursive: true, mode: 0o700 }); // Other accounts of the machine could read what people upload.
  const database = new Database(join(folder, 'site.db'));
  try {
    const appOrigins = originsIn(process.env.APP_ORIGINS);
    const server = createServer({ features, client, database, files: new FileStore(folder), isExposed: !isLoopback(host), appOrigins });
    fill(server, folder);
    server.keepTime();
    return server;
  } catch (problem) {
    database.close();
    throw problem;
  }
}

function fill(server: Server, folder: string) {
  const given = process.env.SEED_PASSWORD;
  const password = given || randomBytes(9).toString('base64url');
  const isNew = seedOnce(server, () => hashPassword(password));

  const logins = seededLogins(server).map(({ email, role }) => `  ${email.padEnd(24)} ${role}`);
  const hint = !isNew
    ? 'the password of the first start, unless it was changed'
    : given
      ? 'the password in SEED_PASSWORD'
      : `the password ${password} (it is shown only this once)`;
  console.log(`Sign in with ${hint}:\n${logins.join('\n')}\n`);
  if (!isNew) console.log(`${waysBackIn(server, folder).join('\n')}\n`);
  server.database.countRows(); // On a full disk it fails, and nobody would have seen the new password.
}

const waysBackIn = ({ isExposed }: Server, folder: string) => [
  `Lost it? ${isExposed ? 'Start without HOST, ask' : 'Ask'} for a new one at /forgotten and follow the link in /outbox.`,
  `Or delete ${folder} to start afresh; only then does SEED_PASSWORD count.`,
];
