import type { BaseMap, MapSetup } from './base-map';

export type * from './base-map';

/** Google's streets with a key, a plain ground without one. */
export async function openBaseMap(el: HTMLElement, setup: MapSetup): Promise<BaseMap> {
  if (setup.key) return (await import('./google')).openGoogleMap(el, setup);
  return new (await import('./plain')).PlainMap(el, setup);
}
