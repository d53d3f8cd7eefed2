import { device } from './device';

type LoadListener = (page: { url: string }) => void;

/** The shell's plugin for a browser that the app can steer. The system's own, behind `device.openWindow`, tells nothing of its pages. */
export interface InAppBrowser {
  open(
    address: string,
    target: '_blank',
  ): {
    addEventListener(event: 'loadstop', listener: LoadListener): void;
    removeEventListener(event: 'loadstop', listener: LoadListener): void;
    executeScript(script: { code: string }): void;
  };
}

/**
 * Opens a page and, when the first one has loaded, asks `onwardFrom` where to go from there.
 * Where no browser can be steered, the page only opens.
 */
export async function openAndFollow(address: string, onwardFrom: (loaded: string) => string | undefined) {
  const plugin = (globalThis as { cordova?: { InAppBrowser?: InAppBrowser } }).cordova?.InAppBrowser;
  if (!plugin) return device.openWindow(address);
  const browser = plugin.open(address, '_blank');
  browser.addEventListener('loadstop', function follow({ url }) {
    browser.removeEventListener('loadstop', follow);
    const onward = onwardFrom(url);
    if (onward) browser.executeScript({ code: `location.assign(${JSON.stringify(onward)})` });
  });
}
