import { serverAddress } from '../lib/data';
import { addressToOpen, alert } from '../lib/views';
import { device } from '../platform/device';

const tellTheTeam = 'This link cannot be opened. Please tell the team at your property.';

/** Opens a link that staff have typed outside the app: a page as `open` says, a mail or a call in the phone's own app. */
export async function openLink(link: unknown, open: (address: string) => Promise<unknown> = device.openWindow, refusal = tellTheTeam) {
  const address = addressToOpen(link);
  if (!address) return alert(refusal);
  await (/^(mailto|tel):/i.test(address) ? device.openApp : open)(serverAddress(address));
}
