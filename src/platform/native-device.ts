import { App } from '@capacitor/app';
import { AppLauncher } from '@capacitor/app-launcher';
import { Browser } from '@capacitor/browser';
import type { PluginListenerHandle } from '@capacitor/core';
import { Device as Phone } from '@capacitor/device';
import { Dialog } from '@capacitor/dialog';
import { Keyboard } from '@capacitor/keyboard';
import { Network } from '@capacitor/network';
import { SplashScreen } from '@capacitor/splash-screen';
import type { Device, DeviceEvent } from './device';
import { keepCopyOfStorage } from './storage-copy';

/** What the native shell does differently from a browser. */
export async function nativeDevice(): Promise<Partial<Device>> {
  // Otherwise a phone that runs out of room may throw away the app's tables, with all that was never sent.
  void navigator.storage?.persist?.();
  // An iPhone has no id while nobody has unlocked it since it was started.
  const id = Phone.getId().catch(() => ({ identifier: '' }));
  const [phone, { identifier }, network] = await Promise.all([Phone.getInfo(), id, Network.getStatus(), keepCopyOfStorage()]);
  const { platform, model, osVersion, manufacturer } = phone;
  let isOnline = network.connected;
  await Network.addListener('networkStatusChange', ({ connected }) => {
    isOnline = connected;
  });
  return {
    isNative: true,
    info: { platform, model, osVersion, manufacturer, uuid: identifier },
    isOnline: () => isOnline,
    on(event, listener, signal) {
      const listening = listeners[event](listener, isOnline);
      signal?.addEventListener('abort', () => void listening.then(handle => handle.remove()));
    },
    openWindow: url => Browser.open({ url }),
    openApp: async url => (await AppLauncher.openUrl({ url })).completed,
    openFile: async (name, dataUrl) => (await import('./file-opener')).openFile(name, dataUrl),
    // An iPhone drops its own dialog while another, or a web page, stands in front, and never answers it. Those of the app wait.
    dialogs: platform === 'android' ? dialogs : undefined,
    hideSplashScreen: () => SplashScreen.hide(),
    // Only Android lets an app leave by itself, and only iOS has a bar above the keyboard. Ended, it would take along a call for help that is being sent.
    exitApp: platform === 'android' ? () => App.minimizeApp() : undefined,
    showKeyboardAccessoryBar: platform === 'ios' ? () => Keyboard.setAccessoryBarVisible({ isVisible: true }) : undefined,
  };
}

const dialogs: Device['dialogs'] = {
  alert: (message, title, buttonTitle) => Dialog.alert({ message, title, buttonTitle }),
  confirm: async (message, title, [okButtonTitle, cancelButtonTitle] = ['Yes', 'No']) =>
    (await Dialog.confirm({ message, title, okButtonTitle, cancelButtonTitle })).value,
};

const listeners: { [Event in DeviceEvent]: (listener: () => void, isOnline: boolean) => Promise<PluginListenerHandle> } = {
  back: listener => App.addListener('backButton', () => listener()),
  pause: listener => App.addListener('pause', listener),
  resume: listener => App.addListener('resume', () => setTimeout(listener)), // iOS hangs when the work runs inside the handler itself.
  online: (listener, isOnline) => whenNetworkTurns(true, isOnline, listener),
  offline: (listener, isOnline) => whenNetworkTurns(false, isOnline, listener),
  keyboardShown: listener => Keyboard.addListener('keyboardDidShow', () => listener()),
  keyboardHidden: listener => Keyboard.addListener('keyboardDidHide', listener),
};

/** The plugin also reports a change from one network to another, which is no news here. */
function whenNetworkTurns(wanted: boolean, wasConnected: boolean, listener: () => void) {
  return Network.addListener('networkStatusChange', ({ connected }) => {
    if (connected === wanted && connected !== wasConnected) listener();
    wasConnected = connected;
  });
}
