import { createHmac, randomBytes } from 'node:crypto';

/** Time-based codes as authenticator apps make them (RFC 6238): SHA-1, six digits, half a minute. */
const stepLength = 30_000;
const base32 = 'ABCDEFGHIJKLMNOPQRSTUVWXYZ234567';

export const newKey = () => [...randomBytes(32)].map(byte => base32[byte % 32]).join('');

export const stepAt = (time: number) => Math.floor(time / stepLength);

export function codeOf(key: string, step = stepAt(Date.now())) {
  const counter = Buffer.alloc(8);
  counter.writeBigUInt64BE(BigInt(step));
  const hash = createHmac('sha1', bytesOf(key)).update(counter).digest();
  const number = hash.readUInt32BE(hash.at(-1)! & 0xf) & 0x7fff_ffff;
  return String(number % 1_000_000).padStart(6, '0');
}

/** The half minute that a code belongs to. The neighbours count too: clocks differ, and typing takes time. */
export function stepOfCode(key: string, code: string) {
  const now = stepAt(Date.now());
  return [now + 1, now, now - 1].find(step => codeOf(key, step) === code);
}

/** What an authenticator app reads from a QR code or a link. */
export function setupAddress(key: string, issuer: string, account: string) {
  const label = [issuer, account].map(encodeURIComponent).join(':');
  return `otpauth://totp/${label}?secret=${key}&issuer=${encodeURIComponent(issuer)}`;
}

function bytesOf(key: string) {
  const bits = key.replace(/./g, letter => base32.indexOf(letter).toString(2).padStart(5, '0'));
  return Buffer.from(bits.match(/.{8}/g)!.map(byte => parseInt(byte, 2)));
}
