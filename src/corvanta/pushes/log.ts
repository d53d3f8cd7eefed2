/*
 * Asks the server for a resident's latest alert of one type, and tells it when such an alert has
 * been received. `receiveAlert` reads the first answer to decide whether to replay anything.
 */
import { action } from '../../lib/data';
import type { Id } from '../../lib/entity';
import { getLogger } from '../../lib/log';
import { shared } from '../state';
import type { notificationTypes } from '../values';

export type AlertType = (typeof notificationTypes)['post' | 'cyclicalWelfare'];
interface About {
  student_id?: Id;
  alert_type: AlertType;
}

/**
 * The entry may be absent from the answer, so callers check for it before reading `received`.
 */
export const getRecentAlert = action<About, { CorvantaNotificationLog?: { type: string; received: unknown; created: string } }>({
  path: '/custom/corvanta/corvantanotificationlog/get_recent_alert',
  suppressSpinner: true,
});

const setNotificationReceived = action<About>({
  path: '/custom/corvanta/corvantanotificationlog/set_notification_received',
  suppressSpinner: true,
});

/** Nobody is told of a failure: the alert then only comes once more at the next start. */
export async function setAlertAsReceived(alert_type: AlertType) {
  // Without a resident, nothing is sent.
  if (!shared.resident) return;
  await setNotificationReceived({ student_id: shared.resident.id, alert_type }).catch(problem =>
    getLogger('VESKA.Corvanta').debug('The alert was not marked as received', problem),
  );
}
