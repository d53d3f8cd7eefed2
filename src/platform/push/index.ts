import { device } from '../device';
import type { PushService } from './service';

export type * from './service';

/** The phone's push plugin. A browser has none, unless a server at `standInAddress` plays the push service. */
export async function pushService(standInAddress?: string): Promise<PushService | undefined> {
  if (device.isNative) return (await import('./native')).nativePush;
  if (standInAddress) return (await import('./stand-in')).standInPush(standInAddress);
}
