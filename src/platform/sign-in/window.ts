/** The person closed the provider's window, or said no in it. */
export class SignInAbandoned extends Error {}

/**
 * A sign-in by redirect. The window goes from our server to the provider and back,
 * and its last page posts the proof to this one. Call it straight from a click, or the browser blocks the window.
 */
export function proofFromWindow(address: string) {
  const { origin } = new URL(address, location.href);
  const opened = window.open(address, '_blank', 'popup,width=480,height=640');
  if (!opened) return Promise.reject(new Error('The sign-in window was blocked'));

  return new Promise<{ [field: string]: string }>((resolve, reject) => {
    const ended = new AbortController();
    const watch = setInterval(() => opened.closed && end(), 300);
    window.addEventListener(
      'message',
      event => {
        if (event.source === opened && event.origin === origin) end(event.data.proof);
      },
      { signal: ended.signal },
    );

    function end(proof?: { [field: string]: string }) {
      clearInterval(watch);
      ended.abort();
      opened!.close();
      if (proof) resolve(proof);
      else reject(new SignInAbandoned());
    }
  });
}
