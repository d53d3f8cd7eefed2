/*
 * Connects the system's push notifications to the listeners of a `PushService`. Earlier listeners
 * are removed first, and the new ones stand before permission is asked and `register` is called,
 * so that the token or its failure finds somebody listening. A notification that arrives and one
 * that is tapped both pass through `payloadOf`.
 */
import { LocalNotifications } from '@capacitor/local-notifications';
import { PushNotifications, type PushNotificationSchema } from '@capacitor/push-notifications';
import type { PushPayload, PushService } from './service';

/** The system holds back the notification that started the app, and hands it over as soon as somebody listens. */
const coldStartTime = 1000;

export const nativePush: PushService = async ({ registration, notification, error }) => {
  // Taken before any listener is added: a tap handed over 300 ms later counts as a cold start, one
  // after 1000 ms does not.
  const started = Date.now();
  await PushNotifications.removeAllListeners();
  await Promise.all([
    PushNotifications.addListener('registration', ({ value }) => registration({ registrationId: value })),
    PushNotifications.addListener('registrationError', error),
    PushNotifications.addListener('pushNotificationReceived', sent => notification(payloadOf(sent, true, false))),
    PushNotifications.addListener('pushNotificationActionPerformed', action =>
      notification(payloadOf(action.notification, false, Date.now() - started < coldStartTime)),
    ),
  ]);
  const { receive } = await PushNotifications.requestPermissions();
  if (receive === 'granted') await PushNotifications.register();
  else error(new DOMException('Notifications are not allowed', 'NotAllowedError'));

  return {
    unregister: () => PushNotifications.unregister(),
    async showLocally({ title, text, data }) {
      // Android takes ids of 32 bits with a sign, so the remainder keeps the milliseconds below
      // 2147483648.
      const id = Date.now() % 2 ** 31;
      await LocalNotifications.schedule({ notifications: [{ id, title, body: text, extra: data }] });
    },
  };
};

/**
 * The notification's own title and body win over those in its data. `foreground` and `coldstart`
 * come last, so data of the same name cannot replace them.
 */
function payloadOf({ title, body, data = {} }: PushNotificationSchema, foreground: boolean, coldstart: boolean): PushPayload {
  return { ...data, title: title ?? data.title, message: body ?? data.message, additionalData: { ...data, foreground, coldstart } };
}
