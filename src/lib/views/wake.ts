import { device } from '../../platform/device';
import type { AnyView } from './view';

/** For a screen that stands open while others change what it shows: hours later, somebody wakes their device and goes by it. */
export function onWake(screen: AnyView, readAgain: () => unknown) {
  // The app is often back in front before its network is.
  const read = () => void (device.isOnline() && readAgain());
  for (const event of ['resume', 'online'] as const) device.on(event, read, screen.signal);
}
