import { mkdirSync } from 'node:fs';
import { join, resolve } from 'node:path';
import { Database } from './database';
import { features } from './features';
import type { Client } from './http/client';
import { createServer } from './server';

/** The server as the environment describes it, for `npm start` and `npm run dev` alike. */
export async function start(client: Client) {
  const folder = resolve(process.env.DATA || 'data');
  mkdirSync(folder, { recursive: true });
  return createServer({ features, client, database: new Database(join(folder, 'site.db')) });
}
