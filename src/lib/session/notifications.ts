/*
 * Decides what an arriving push message does. A trigger goes before everything else; otherwise the
 * payload is brought into one shape, and an address goes before a text. Whether the person is
 * asked, or sees anything, depends on the platform and on where the app was when the message came.
 */
import { device } from '../../platform/device';
import type { Push, PushPayload } from '../../platform/push';
import { vent, type Emitter } from '../data';
import { getLogger } from '../log';
import { addressToOpen, alert, confirm, showMessage } from '../views';

interface Notification {
  title?: string;
  message?: string;
  icon?: string;
  url?: string;
}
type Arrival = PushPayload['additionalData'];

const log = () => getLogger('VESKA.Extension.SNS');

/** A notification becomes an event on the bus, an address that is opened, or a text that is shown. */
export function dispatchNotification(payload: PushPayload, push?: Push) {
  const arrival = payload.additionalData;
  // Not the rest: an address may let its holder in, and a message is private.
  log().info('SNS Notification Received', { trigger: arrival.trigger, foreground: arrival.foreground });
  try {
    if (arrival.trigger) return raise(arrival.trigger);
    const notification = notificationOf(payload);
    if (notification?.url) void offerAddress(notification, arrival);
    else if (notification?.message && arrival.foreground) showInFront(notification, push);
  } finally {
    // Runs after the early return and after a listener that throws, too. It does not wait for
    // `offerAddress`, whose question may stay open for long.
    push?.finish?.();
  }
}

function raise(trigger: string) {
  if (trigger === 'test') {
    log().info('*** TRIGGER TEST ***');
    void alert('*** TRIGGER TEST ***');
  }
  (vent as Emitter).trigger(trigger); // The server chooses the name.
}

function notificationOf({ title, message, icon, additionalData, ...android }: PushPayload): Notification | undefined {
  if (message) return { title, message, icon, url: additionalData.url };
  if (android.default === undefined || device.info.platform !== 'android') return;
  try {
    // Text that cannot be parsed is logged and gives undefined. JSON without `data` gives
    // undefined as well, but without a log entry.
    return JSON.parse(android['default.GCM'] ?? '').data;
  } catch {
    log().error('A notification could not be read');
  }
}

async function offerAddress({ title, message = '', url }: Notification, { foreground, coldstart }: Arrival) {
  const address = addressToOpen(url);
  if (!address) return log().warn('A notification named an address that is not opened');
  const wasInBackground = device.info.platform === 'ios' && foreground === false && coldstart === false;
  // With foreground and coldstart both false, iOS asks first while Android opens the address at
  // once. A missing flag does not count as false.
  const mustAsk = foreground || wasInBackground;
  if (!mustAsk || (await confirm(`${message}\n\nWould you like to view it now?`, { title }))) await device.openApp(address);
}

function showInFront(notification: Notification, push?: Push) {
  const { title = '', message: text = '' } = notification;
  if (!device.isNative) showMessage('message', `${title}\n${text}`.trim());
  // A native Android device gets past neither check, so a text that arrives in front shows nothing
  // there.
  if (device.info.platform !== 'ios') return;
  push?.showLocally?.({ title, text, data: notification }).catch(problem => log().error('The notification could not be shown', problem));
}
