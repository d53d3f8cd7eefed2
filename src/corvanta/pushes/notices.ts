import { isMissing, quietly, recordOf, vent, type AnyRecord } from '../../lib/data';
import { isOn } from '../../lib/entity';
import { getLogger } from '../../lib/log';
import type { PushPayload } from '../../lib/session/push';
import { dialog, reportFailure, showMessage, showNews } from '../../lib/views';
import type { Post } from '../records';
import { shared, type NotificationEntry } from '../state';
import { notificationTypes, superPostTypeEnum } from '../values';
import { postContent } from '../posts/card';
import { setAlertAsReceived } from './log';

declare module '../../lib/data/bus' {
  interface BusEvents {
    /** A post has come that belongs on the notice board. */
    'trigger:notification:notice': [record: AnyRecord];
  }
}

/** The fields that an entry is made of. */
interface Fields {
  subType?: string;
  title: string;
  content: string;
}

export async function inAppPostNotification(id: string, push?: PushPayload) {
  const { currentPosts, resident } = shared;
  // The record that screens show, if there is one: they would go on showing what has been changed.
  const post = currentPosts.get(id) ?? recordOf('Corvanta.Post', { id });
  if (!(await inAppAnyNotification(post, { subType: 'type', title: 'title', content: 'details' }, push))) return;
  // The latest comes first there, and it follows what staff correct.
  if (resident && !currentPosts.get(id)) currentPosts.add(post, { at: 0 });
  offer(post, () => openPost(post), push);
  await setAlertAsReceived(notificationTypes.post);
}

/** A tapped one opens its page at once, which says itself what goes wrong: after a late answer it would take away whoever has gone on. */
export async function inAppEventNotification(id: string, push?: PushPayload) {
  const { currentEvents, resident } = shared;
  const open = () => vent.trigger('trigger:menu:gotoRoute', `corvanta_student_stream_tile/${id}`);
  if (wasTapped(push)) open();
  const event = currentEvents.get(id) ?? recordOf('Corvanta.Event', { id });
  if (!(await inAppAnyNotification(event, { title: 'name', content: 'summary' }))) return;
  if (resident && !currentEvents.get(id)) currentEvents.add(event); // The board may stand open, or be opened next.
  if (!wasTapped(push)) offer(event, open, push);
}

/** Fetches the record and enters it among the notifications. Answers whether it could. */
export async function inAppAnyNotification(record: AnyRecord, fields: Fields, push?: PushPayload) {
  const recipient = shared;
  const id = String(record.id ?? '');
  if (!Number(id)) return false; // Without an id the server would answer with any record.
  try {
    await fetchQuietly(record);
  } catch (problem) {
    if (wasTapped(push)) reportFailure(problem);
    else getLogger('VESKA.Corvanta').debug('What a notification names could not be fetched', problem);
    return false;
  }
  if (recipient !== shared) return false;
  enter(entryOf(record, id, fields), record);
  return true;
}

const fetchQuietly = (record: AnyRecord) => record.fetch({ params: { expand: 'feature_image|has_images|event' } }, quietly);

function entryOf(record: AnyRecord, id: string, { subType, title, content }: Fields): NotificationEntry {
  const type = record.entity.label;
  const textOf = (key: string) => String(record.get(key) ?? '');
  const words = () => ({ title: textOf(title), content: textOf(content) });
  const isPublished = () => isOn(record.get('is_published') ?? 1);
  const cameUnpublished = !isPublished(); // A server may send a reminder by its schedule alone.
  const entry: NotificationEntry = {
    type,
    id,
    subType: subType ? textOf(subType) : type,
    ...words(),
    timestamp: new Date(),
    async readAgain() {
      await fetchQuietly(record);
      Object.assign(entry, words());
      return cameUnpublished || isPublished();
    },
  };
  return entry;
}

/** Staff correct and withdraw what they have sent, and no notification says so. What cannot be asked for now stays as it is. */
export async function readNoticesAgain() {
  const { notifications, noticeNotifications } = shared;
  const { entries } = notifications;
  const stands = await Promise.all(entries.map(entry => entry.readAgain?.().catch(problem => !isMissing(problem))));
  const withdrawn = entries.filter((_, at) => stands[at] === false);
  for (const list of [notifications, noticeNotifications]) list.reset(list.entries.filter(entry => !withdrawn.includes(entry)));
}

function enter(entry: NotificationEntry, record: AnyRecord) {
  const { notifications, noticeNotifications } = shared;
  const known = notifications.entries.find(({ type, id }) => type === entry.type && id === entry.id);
  if (known) {
    Object.assign(known, { title: entry.title, content: entry.content, timestamp: entry.timestamp });
    return notifications.reset(notifications.entries);
  }
  if (Object.values<string>(superPostTypeEnum).includes(entry.subType)) {
    // One that was dismissed and is delivered again still counts once.
    if (!noticeNotifications.entries.some(({ id }) => id === entry.id)) noticeNotifications.add(entry);
    vent.trigger('trigger:notification:notice', record);
  }
  notifications.add(entry);
}

const wasTapped = (push?: PushPayload) => push?.additionalData.foreground === false;

/** A notification that was tapped in the tray opens what it names. One that comes while the app is in use takes nobody away. */
function offer(record: AnyRecord, open: () => void, push?: PushPayload) {
  const view = { label: 'View', run: open };
  if (wasTapped(push)) open();
  else if (!push?.title) return;
  else if (isAlarm(record)) showMessage('alert', record.displayText, 0, view);
  else showNews(record.displayText, view);
}

/** An alert of the staff. An event's reminder is one by its type alone. */
const isAlarm = (record: AnyRecord) => record.get('type') === superPostTypeEnum.alert && !record.get('event_id');

function openPost(post: Post) {
  dialog({ title: post.displayText, message: postContent(post), buttons: false, showClose: true });

  const { noticeNotifications: unseen } = shared;
  unseen.reset(unseen.entries.filter(({ id }) => id !== String(post.id)));
}
