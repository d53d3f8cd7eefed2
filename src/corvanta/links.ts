import { serverAddress } from '../lib/data';
import { addressToOpen, alert } from '../lib/views';
import { device } from '../platform/device';

interface Options {
  /** Opens a page: by itself in a browser window of the app. */
  open?(address: string): Promise<unknown>;
  /** What is said where there is nothing to open. */
  refusal?: string;
}

const tellTheTeam = 'This link cannot be opened. Please tell the team at your property.';
const toSomebody = /^(mailto|tel):/i;

/** Opens a link that staff have typed outside the app: a mail or a call in the phone's own app. */
export async function openLink(link: unknown, { open = device.openWindow, refusal = tellTheTeam }: Options = {}) {
  const address = addressToOpen(link);
  if (!address) return alert(refusal);
  const isOpen = await (toSomebody.test(address) ? device.openApp : open)(serverAddress(address));
  // A tablet has no app for calls. Whoever reads the number can take another phone.
  if (isOpen === false) await alert(`No app was opened for ${address.replace(toSomebody, '')}`);
}
