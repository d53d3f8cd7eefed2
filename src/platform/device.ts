export type DeviceEvent = 'back' | 'offline' | 'online' | 'pause' | 'resume' | 'keyboardShown' | 'keyboardHidden';

interface DeviceInfo {
  /** "android", "ios" or "web". */
  platform: string;
  model: string;
  osVersion: string;
  manufacturer: string;
  uuid: string;
}

/** The questions that a phone asks in its own look. */
interface NativeDialogs {
  alert(message: string, title: string, button?: string): Promise<void>;
  confirm(message: string, title: string, buttons?: readonly [yes: string, no: string]): Promise<boolean>;
}

/** The phone, or the browser that stands in for it. What a browser cannot do is absent there. */
export interface Device {
  /** Inside the native shell, with its bridge ready. */
  isNative: boolean;
  info: DeviceInfo;
  isOnline(): boolean;
  /** Listens until the signal ends it. */
  on(event: DeviceEvent, listener: () => void, signal?: AbortSignal): void;
  /** Shows an address outside the app: in the in-app browser, or in a new window. */
  openWindow(address: string): Promise<void>;
  /** Hands an address to the app that owns its scheme, and answers whether one took it. */
  openApp(address: string): Promise<boolean>;
  /** Keeps the screen on until the function that it answers is called. */
  keepAwake(): Promise<() => void>;
  /** Shows content, given as a data URL, in the app that the phone has for its type. */
  openFile?(name: string, dataUrl: string): Promise<void>;
  dialogs?: NativeDialogs;
  exitApp?(): Promise<void>;
  hideSplashScreen?(): Promise<void>;
  showKeyboardAccessoryBar?(): Promise<void>;
}

export const device: Device = {
  isNative: false,
  info: { platform: 'web', model: 'browser', osVersion: '', manufacturer: '', uuid: '' },
  isOnline: () => globalThis.navigator?.onLine ?? true,
  on: listenInBrowser,
  openWindow: async address => openInBrowser(address),
  async openApp(address) {
    openInBrowser(address);
    return true;
  },
  async keepAwake() {
    // A phone that saves its battery refuses; the work then goes on without.
    const lock = await globalThis.navigator?.wakeLock?.request('screen').catch(() => undefined);
    return () => void lock?.release();
  },
};

/** Inside the native shell this connects `device` to the phone. A browser never loads the plugins. */
export async function deviceReady() {
  const bridge = (globalThis as { Capacitor?: { isNativePlatform(): boolean } }).Capacitor;
  if (!bridge?.isNativePlatform()) return;
  const { nativeDevice } = await import('./native-device');
  Object.assign(device, await nativeDevice());
}

/** Safari opens no window for a press that has waited for an answer. The page itself goes there then, and Back brings it as it was. */
function openInBrowser(address: string) {
  // A call or a mail would leave an empty window behind there.
  const isPage = new URL(address, location.href).protocol.startsWith('http');
  const opened = isPage && window.open(address, '_blank'); // With "noopener" nobody would learn whether one came.
  if (opened) opened.opener = null;
  else location.assign(address);
}

function listenInBrowser(event: DeviceEvent, listener: () => void, signal?: AbortSignal) {
  if (event === 'online' || event === 'offline') window.addEventListener(event, listener, { signal });
  if (event === 'pause' || event === 'resume') {
    document.addEventListener('visibilitychange', () => document.hidden === (event === 'pause') && listener(), { signal });
  }
}
