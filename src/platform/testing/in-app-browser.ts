/*
 * Stands in for `cordova.InAppBrowser`. Opened addresses and executed code are recorded in order
 * for the test to read, and `load` tells the listeners that a page has come.
 */
import { vi } from 'vitest';
import type { InAppBrowser } from '../in-app-browser';

/** Plays the shell's plugin until `vi.unstubAllGlobals()`. */
export function inAppBrowserStandIn() {
  const opened: string[] = [];
  const scripts: string[] = [];
  // Shared by all windows and event names, so `load` reaches each listener not yet removed.
  const listeners = new Set<(page: { url: string }) => void>();
  const plugin: InAppBrowser = {
    open(address) {
      opened.push(address);
      return {
        addEventListener: (_event, listener) => listeners.add(listener),
        removeEventListener: (_event, listener) => listeners.delete(listener),
        executeScript: ({ code }) => scripts.push(code),
      };
    },
  };
  vi.stubGlobal('cordova', { InAppBrowser: plugin });
  return { opened, scripts, load: (url: string) => listeners.forEach(listener => listener({ url })) };
}
