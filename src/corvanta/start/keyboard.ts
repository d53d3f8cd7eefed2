import { device } from '../../platform/device';

/** Android makes room for its keyboard. Elsewhere it covers the page, and the product's sheet follows this class. */
export function followKeyboard() {
  if (!device.isNative || device.info.platform === 'android') return;
  void device.showKeyboardAccessoryBar?.();
  device.on('keyboardShown', () => document.body.classList.add('keyboard-shown'));
  device.on('keyboardHidden', () => document.body.classList.remove('keyboard-shown'));
}
