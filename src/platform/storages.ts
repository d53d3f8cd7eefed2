/**
 * A browser that blocks all cookies throws at every touch of its storages, and no page would start. There each page remembers by itself
 * what it would store, until it is left.
 */
export function ensureStorages() {
  for (const name of ['localStorage', 'sessionStorage'] as const) {
    try {
      void window[name];
    } catch {
      Object.defineProperty(window, name, { value: ownMemory() });
    }
  }
}

function ownMemory(): Pick<Storage, 'getItem' | 'setItem' | 'removeItem'> {
  const held = new Map<string, string>();
  return {
    getItem: key => held.get(key) ?? null,
    setItem: (key, value) => void held.set(key, value),
    removeItem: key => void held.delete(key),
  };
}
