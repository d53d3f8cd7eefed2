import { listOf, madeOnce, recordOf, Refused } from '../../lib/data';
import { formatDate } from '../../lib/dates';
import { isOn, isSame } from '../../lib/entity';
import { failureText, reportFailure } from '../../lib/views';
import type { Event, Post } from '../records';
import { superPostTypeEnum } from '../values';
import { reminderDate } from './dates';

const reminderTitle = 'Upcoming Event: ';
/** What a reminder tells, and what says when and to whom it goes. */
const told = ['name', 'end', 'feature_image'] as const;
const aimed = ['start', 'propertys', 'portfolios'] as const;

const scheduleReminder = (event: Event) =>
  afterwards('The event has been published, but its reminder could not be scheduled.', async () => {
    await deleteScheduledPosts(event);
    if (event.get('start')) await reminderOf(event).save();
  });

const cancelReminder = (event: Event) =>
  afterwards('The event has been unpublished, but its scheduled posts could not be deleted.', () => deleteScheduledPosts(event));

/** Follows a save that was made to publish an event or to withdraw it. */
export const followPublishing = (event: Event) => (event.isOffered ? scheduleReminder : cancelReminder)(event).catch(reportFailure);

/** Keeps the reminder true to its event after any other save. `before` is the event as it was. */
export async function updateReminder(event: Event, before: Event) {
  if (!event.isOffered || !event.get('start')) return; // Some events come without a time from the server.
  const hasChanged = (key: (typeof told | typeof aimed)[number]) => !isSame(event.get(key), before.get(key));
  const isMoved = aimed.some(hasChanged) || reminderDate(event) !== reminderDate(before);
  if (!isMoved && !told.some(hasChanged)) return;
  await afterwards('The event has been saved, but its reminder could not be changed.', async () => {
    const reminders = (await scheduledPosts(event)).filter(post => hasUsualTitle(post) || (isMoved && isReworded(post, before)));
    const hasNewPicture = hasChanged('feature_image'); // Staff may have given the reminder one of its own.
    if (!isMoved) return Promise.all(reminders.map(post => post.update({ title: titleOf(event), ...(hasNewPicture && pictureOf(event)) })));
    // One that has gone out already would not go out again on the new day, or to the new houses.
    const [former] = reminders;
    if (!former) return;
    const ownPicture = hasNewPicture ? {} : { feature_image: former.get('feature_image') };
    await reminderOf(event).save({ details: former.get('details'), ...ownPicture });
    await deletePosts(reminders);
  }).catch(reportFailure);
}

const hasUsualTitle = (post: Post) => !!post.get('title')?.startsWith(reminderTitle);

/** Under a title of the staff's own, a reminder is still the alert to everybody that ends when its event begins. Their words may name the former day or house. */
const isReworded = (post: Post, before: Event) =>
  !!before.get('start') && // Or any alert without an end would do.
  post.get('type') === superPostTypeEnum.alert &&
  post.get('end_date') === before.get('start') &&
  !post.get('students')?.length;

/** Nobody is reminded of an event that will not take place. */
export const dropReminders = (posts: readonly Post[]) =>
  afterwards('The event has been deleted, but its scheduled posts could not be.', () => deletePosts(posts)).catch(reportFailure);

/** The posts that wait for their time. A template that was made from one is the library's. */
export async function scheduledPosts({ id }: Event) {
  const { models } = await listOf('Corvanta.Post').fetch({ where: { event_id: id, is_scheduled: 1 }, expand: ['students'] });
  return models.filter(post => !isOn(post.get('is_library')));
}

async function afterwards(whatStands: string, step: () => Promise<unknown>) {
  await step().catch(problem => {
    throw new Refused(0, { message: `${whatStands}\n${failureText(problem)}` });
  });
}

const deleteScheduledPosts = async (event: Event) => deletePosts(await scheduledPosts(event));
const deletePosts = (posts: readonly Post[]) => Promise.all(posts.map(post => post.destroy()));

const reminderOf = (event: Event) =>
  postAbout(event).set({
    title: titleOf(event),
    type: superPostTypeEnum.alert,
    event_id: event.id,
    is_scheduled: 1,
    schedule_date: reminderDate(event).slice(0, 'YYYY-MM-DD HH:mm'.length),
    end_date: event.get('start'),
    push_to_mobile_os: 1,
    push_to_mobile_app: 1,
  });

function titleOf(event: Event) {
  const [start, end] = [event.get('start'), event.get('end')].map(time => formatDate(time, 'DD-MM HH:mm'));
  return `${reminderTitle}${event.get('name')} (${start} to ${end})`;
}

/** A new post with the event's picture. */
export const postAbout = (event: Event) => madeOnce(recordOf('Corvanta.Post', pictureOf(event)));

function pictureOf(event: Event) {
  const feature_image = event.get('feature_image');
  return feature_image ? { feature_image, _feature_image: event.related('feature_image') } : {};
}
