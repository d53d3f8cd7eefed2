import { deviceStorage } from '../../platform/storages';

/** All that a session keeps on the device. Only `site_id` outlives it. */
const sessionKeys = [
  'user',
  'validPlugins',
  'demo',
  'subdomain',
  'site',
  'jwtToken',
  'refreshToken',
  'pushOff',
  'unsent',
  'colour',
] as const;
type Key = (typeof sessionKeys)[number] | 'site_id';

export const stored = (key: Key) => deviceStorage.getItem(`VESKA.${key}`);

export const store = (key: Key, value: string | number) => deviceStorage.setItem(`VESKA.${key}`, String(value));

export function forget(keys: readonly Key[] = sessionKeys) {
  for (const key of keys) deviceStorage.removeItem(`VESKA.${key}`);
}
