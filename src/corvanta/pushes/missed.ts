import { defaultTile } from '../../lib/config';
import { vent } from '../../lib/data';
import { dayOf, isOn, yearFirst } from '../../lib/entity';
import { addressHistory } from '../../lib/shell';
import { openWithPage, showNews } from '../../lib/views';
import { shared } from '../state';
import { notificationTypes } from '../values';
import { getRecentAlert, setAlertAsReceived, type AlertType } from './log';

const { post, cyclicalWelfare } = notificationTypes;

export const receiveMissedAlerts = () => Promise.all([receiveAlert(post), receiveAlert(cyclicalWelfare)]);

/** Replays the newest notification of a type, unless it has reached the resident. */
export async function receiveAlert(alert_type: AlertType) {
  const { resident } = shared;
  if (!resident) return;
  const { CorvantaNotificationLog: entry } = await getRecentAlert({ student_id: resident.id, alert_type });
  if (!entry || isOn(entry.received) || resident !== shared.resident) return;
  if (alert_type === post) return postNotification();
  if (isToday(entry.created)) await (await import('./welfare-question')).cyclicalWelfareNotification();
}

/** Leads to the posts: the list of notifications holds only what came in this run. Marked as received, it does so only once. */
async function postNotification() {
  const { currentPosts } = shared;
  // Behind a slow line the app begins without them.
  if (currentPosts.isLoading) await new Promise(resolve => currentPosts.once('sync error', resolve));
  if (currentPosts !== shared.currentPosts) return;
  // After some weeks away, all that was posted may be over. Nobody has received it then.
  if (!currentPosts.models.some(post => post.scheduleAt() !== 'over')) return;
  const open = () => vent.trigger('trigger:menu:gotoRoute', 'corvanta_student_stream_tile/posts/newest');
  if (isUntouched()) open();
  else if (!showNews('There is a new post for you.', { label: 'View', run: open })) return; // They are told at their next return.
  await setAlertAsReceived(post);
}

/**
 * Whether the app still stands where it started, and nobody has tapped or typed, nor reads the post whose notification started it.
 * Later it takes nobody away from what they are doing.
 */
const isUntouched = () => addressHistory.address === defaultTile() && !navigator.userActivation.hasBeenActive && !openWithPage().length;

/** The server's clock may run on local time or on UTC. In Sydney the two name different days all morning. */
const isToday = (created: string) => [dayOf(), new Date().toISOString()].some(now => now.slice(0, 10) === yearFirst(created).slice(0, 10));
