/** Outlives the page. */
export const deviceStorage = /* @__PURE__ */ storageOf('localStorage');
/** Lasts as long as its tab. */
export const tabStorage = /* @__PURE__ */ storageOf('sessionStorage');

/**
 * A browser that blocks all cookies throws at every touch of its storages, and a full storage at whatever needs more room: no page would
 * start, and nobody could sign in. What cannot be stored is remembered until the page is left.
 */
function storageOf(name: 'localStorage' | 'sessionStorage') {
  const unstored = new Map<string, string>();
  const touch = <Answer>(work: (storage: Storage) => Answer) => {
    try {
      return work(globalThis[name]);
    } catch {
      return undefined;
    }
  };
  return {
    getItem: (key: string) => unstored.get(key) ?? touch(storage => storage.getItem(key)) ?? null,
    setItem(key: string, value: string) {
      unstored.set(key, value);
      touch(storage => {
        storage.setItem(key, value);
        unstored.delete(key);
      });
    },
    removeItem(key: string) {
      unstored.delete(key);
      touch(storage => storage.removeItem(key));
    },
    /** All entries, for `JSON.stringify`. */
    toJSON: () => ({ ...touch(storage => ({ ...storage })), ...Object.fromEntries(unstored) }),
  };
}
