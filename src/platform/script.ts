/** Loads a provider's script unless its global object is there, and answers that object. */
export async function libraryOf<Library>(name: string, address: string) {
  const found = () => (globalThis as { [name: string]: unknown })[name] as Library | undefined; // What the provider documents.
  if (!found()) await loadScript(address);
  return found()!;
}

function loadScript(src: string) {
  return new Promise((resolve, reject) => {
    const script = Object.assign(document.createElement('script'), { src });
    script.addEventListener('load', resolve);
    script.addEventListener('error', () => {
      script.remove();
      reject(new Error(`${src} could not be loaded`));
    });
    document.head.append(script);
  });
}
