import { randomBytes, scrypt, scryptSync, timingSafeEqual } from 'node:crypto';
import { promisify } from 'node:util';

const scryptOf = promisify<string, string, number, Buffer>(scrypt);
const keyLength = 32;
const shortest = 8;

/** The least that is asked on every road. Some forms ask for more. */
export const faultOfPassword = (password: string) => password.length < shortest && `Password must be at least ${shortest} characters`;

/** Takes some 50 ms on purpose: whoever needs one password for many accounts hashes it once. */
export function hashPassword(password: string) {
  const salt = randomBytes(16).toString('hex');
  return `scrypt:${salt}:${scryptSync(password, salt, keyLength).toString('hex')}`;
}

/** Passwords are checked one by one: Node has four threads for such work, and packs the responses to everybody else on them too. */
let last: Promise<unknown> = Promise.resolve();

/** Takes as long without an account as with one, so that the time tells nobody who has one. */
export async function isPassword(password: string, stored: string | null | undefined) {
  const [, salt = '', hash = ''] = (stored ?? '').split(':');
  const hashed = () => scryptOf(password, salt, keyLength);
  const key = await (last = last.then(hashed, hashed));
  const wanted = Buffer.from(hash, 'hex');
  return wanted.length === keyLength && timingSafeEqual(key, wanted);
}
