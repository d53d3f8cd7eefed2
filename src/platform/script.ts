const underWay = new Map<string, Promise<unknown>>();

/** Loads a provider's script unless its global object ("FB", "google.maps") is there, and answers that object. */
export async function libraryOf<Library>(name: string, address: string) {
  const found = () => name.split('.').reduce<unknown>((holder, key) => Object(holder)[key], globalThis) as Library | undefined; // As documented.
  if (found()) return found()!;
  // Two maps on one page would otherwise run the script twice.
  if (!underWay.has(address))
    underWay.set(
      address,
      loadScript(address).finally(() => underWay.delete(address)),
    );
  await underWay.get(address);
  // A content blocker may answer an empty script.
  if (!found()) throw new Error(`The script of "${name}" did not bring it`);
  return found()!;
}

function loadScript(src: string) {
  return new Promise((resolve, reject) => {
    const script = Object.assign(document.createElement('script'), { src });
    script.addEventListener('load', resolve);
    script.addEventListener('error', () => {
      script.remove();
      reject(new Error(`${src.split('?')[0]} could not be loaded`)); // The query may hold a key.
    });
    document.head.append(script);
  });
}
