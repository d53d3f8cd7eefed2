import type { PushService } from './service';

/** Receives what the development server sends, for as long as the page is open. */
export const standInPush =
  (address: string): PushService =>
  async ({ registration, notification }) => {
    const registrationId = crypto.getRandomValues(new BigUint64Array(2)).join('');
    const stream = new EventSource(`${address}?token=${registrationId}`);
    stream.addEventListener('open', () => registration({ registrationId }), { once: true });
    stream.addEventListener('message', ({ data }) => {
      const sent = JSON.parse(data);
      notification({ ...sent, additionalData: { ...sent.additionalData, foreground: true, coldstart: false } });
    });
    return { unregister: async () => stream.close() };
  };
