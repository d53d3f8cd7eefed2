import { deviceStorage } from '../../platform/storages';
import { config } from '../config';
import { listOf, type EntityList, type Query, type ReadOptions } from '../data';
import { offerFeatures } from '../entity';

const storageKey = 'VESKA.validPlugins';

/** The features that the site offers; undefined until it has said so. */
export let validPlugins: EntityList<'Core.Plugin'> | undefined;

/** A failed request leaves the list that was known. */
export async function loadValidPlugins(query?: Query<'Core.Plugin'>, options?: ReadOptions) {
  const plugins = await listOf('Core.Plugin').fetch(query, { ...options, from: 'server' });
  if (!config.isApp) return plugins; // No login would follow there that brings all of them after a search for some.
  validPlugins = plugins;
  deviceStorage.setItem(storageKey, JSON.stringify(plugins));
  return plugins;
}

export function restoreValidPlugins() {
  offerFeatures(name => validPlugins?.models.some(plugin => plugin.get('name') === name) ?? true);
  const stored = deviceStorage.getItem(storageKey);
  try {
    validPlugins = stored ? listOf('Core.Plugin', JSON.parse(stored), { fromServer: true }) : undefined;
  } catch {
    deviceStorage.removeItem(storageKey); // The next login brings them again.
  }
}
