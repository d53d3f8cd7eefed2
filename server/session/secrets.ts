import { createCipheriv, createDecipheriv, createHash, createHmac, randomBytes } from 'node:crypto';
import { existsSync, readFileSync, statSync, writeFileSync } from 'node:fs';
import type { Database } from '../database';

export const newSecret = () => randomBytes(32).toString('base64url');

/** What is stored of a token: enough to know it again, too little to use it. */
export const digest = (secret: string) => createHash('sha256').update(secret).digest('base64url');

export const signature = (database: Database, text: string) => createHmac('sha256', keyOf(database)).update(text).digest('base64url');

/** Encrypts what the server must read again, such as an authenticator's key. */
export function seal(database: Database, text: string) {
  const nonce = randomBytes(12);
  const cipher = createCipheriv('aes-256-gcm', keyOf(database), nonce);
  const sealed = Buffer.concat([cipher.update(text), cipher.final()]);
  return Buffer.concat([nonce, cipher.getAuthTag(), sealed]).toString('base64');
}

export function unseal(database: Database, sealed: string) {
  const bytes = Buffer.from(sealed, 'base64');
  const cipher = createDecipheriv('aes-256-gcm', keyOf(database), bytes.subarray(0, 12)).setAuthTag(bytes.subarray(12, 28));
  return Buffer.concat([cipher.update(bytes.subarray(28)), cipher.final()]).toString();
}

const keyLength = 32;
const keys = new WeakMap<Database, Buffer>();

/** The key to what is sealed. It lies beside the database, so that a copy of the data alone opens nothing. */
function keyOf(database: Database) {
  if (!keys.has(database)) keys.set(database, database.file ? storedKey(`${database.file}.key`) : randomBytes(keyLength));
  return keys.get(database)!;
}

function storedKey(file: string) {
  // A key that was cut short, as by a full disk, could be guessed.
  const isWhole = existsSync(file) && statSync(file).size === keyLength;
  if (!isWhole) writeFileSync(file, randomBytes(keyLength), { mode: 0o600 });
  return readFileSync(file);
}
