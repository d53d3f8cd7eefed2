/** A number from the server, or a UUID made on the device. */
export type Id = number | string;

const uuid = /^[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}$/i;

/** "5" is 5; a UUID stays a text. */
export const castId = (id: unknown) => (typeof id === 'string' && /^\d+$/.test(id) ? Number(id) : id) as Id;

/** "5" and 5 are the same id. Two missing ones are not. */
export const compareIds = (a: unknown, b: unknown) => isGiven(a) && isGiven(b) && String(a) === String(b);
const isGiven = (id: unknown) => id != null && typeof id !== 'object';

/** Wherever they stand in a text. */
export const uuids = /[0-9a-f]{8}(?:-[0-9a-f]{4}){3}-[0-9a-f]{12}/g;

export const isUuid = (id: unknown): id is string => typeof id === 'string' && uuid.test(id);
export const isValidId = (id: unknown) => Number.isInteger(castId(id)) || isUuid(id);

/** Made by hand because `crypto.randomUUID` is missing on pages that are not served over HTTPS. */
export function generateUuid() {
  const bytes = crypto.getRandomValues(new Uint8Array(16));
  bytes[6] = (bytes[6]! & 0x0f) | 0x40;
  bytes[8] = (bytes[8]! & 0x3f) | 0x80;
  return [...bytes]
    .map(byte => byte.toString(16).padStart(2, '0'))
    .join('')
    .replace(/(.{8})(.{4})(.{4})(.{4})/, '$1-$2-$3-$4-');
}
