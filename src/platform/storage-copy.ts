import { deviceStorage } from './storages';

/** Their number stands in the storage itself, and so in its copy. Times would not do: the phone's clock may be put back. */
const changes = 'VESKA.changes';
const address = '/VESKA.storage';

/**
 * Android writes localStorage to its disk seconds later, at times a minute. An app that was closed before starts with what stood there
 * earlier: with a token that is used up, so that its person had to sign in again, or as somebody who had signed out. So a phone has a copy,
 * where each change is written at once. What is newer in it is taken over here.
 */
export async function keepCopyOfStorage() {
  const copy = await Promise.race([storedCopy(), new Promise<undefined>(resolve => setTimeout(resolve, 1000))]);
  if (copy && Number(copy[changes]) > Number(deviceStorage.getItem(changes))) {
    localStorage.clear();
    for (const [key, value] of Object.entries(copy)) deviceStorage.setItem(key, value); // Also on a full phone.
  }
  const { setItem, removeItem } = deviceStorage;
  let isDue = false;
  async function renew() {
    if (isDue) return;
    isDue = true;
    await undefined; // A login changes several entries, and a logout all.
    isDue = false;
    setItem(changes, String(Number(deviceStorage.getItem(changes)) + 1));
    const content = new Response(JSON.stringify(deviceStorage));
    await (await caches.open(address)).put(address, content);
  }
  // On a full phone the last copy would stay, also that of somebody who has signed out. Some web views have no such store.
  const copyAnew = () => {
    renew()
      .catch(() => caches.delete(address))
      .catch(() => {});
  };
  Object.assign(deviceStorage, {
    setItem(key: string, value: string) {
      setItem(key, value);
      copyAnew();
    },
    removeItem(key: string) {
      removeItem(key);
      copyAnew();
    },
  });
}

async function storedCopy(): Promise<{ [key: string]: string } | undefined> {
  try {
    return await (await caches.match(address))?.json();
  } catch {
    return undefined;
  }
}
