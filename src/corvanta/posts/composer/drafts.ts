import { madeOnce, recordOf } from '../../../lib/data';
import { formatDate } from '../../../lib/dates';
import { isOn, momentOf, type Errors, type Row } from '../../../lib/entity';
import type { Post } from '../../records';
import { creatorKeys } from '../../shared-fields';

const minute = 60_000;
const targets = ['portfolio_id', 'property_id', 'portfolios', 'propertys', 'students'];

export const newPost = (values: Row = {}) =>
  madeOnce(recordOf('Corvanta.Post', { feature_image: 0, _feature_image: recordOf('Core.Image'), ...usualSchedule(), ...values }));

/** The schedule that a post is offered: from five minutes on, until this time tomorrow. */
export function usualSchedule(now = new Date()) {
  const tomorrow = new Date(now);
  tomorrow.setDate(now.getDate() + 1);
  return { schedule_date: toTheMinute(new Date(+now + 5 * minute)), end_date: toTheMinute(tomorrow) };
}

/**
 * Published by hand, a post does not wait for its schedule, but ends when that does. A schedule that is over would keep it from residents.
 * It counts from the day it was written, by the server's clock: that of its publisher may be hours ahead, and residents would wait as long.
 */
export function publishedNow(post: Post, now = new Date()): Row {
  const schedule = post.scheduleAt(now);
  const isRunning = schedule === 'ahead' || schedule === 'running';
  return { is_published: 1, is_scheduled: Number(isRunning), ...(isRunning && { schedule_date: post.get('created') }) };
}

export const libraryCopyOf = (post: Post) => copyWithout(post, targets).set({ is_library: 1 });

/**
 * Whoever applies a template is the author of the draft: under the template's author they could not change it. Nor is it about the event
 * of the template, with which a scheduled post is deleted.
 */
export const draftFrom = (template: Post) =>
  copyWithout(template, [...targets, 'created', 'event_id', ...creatorKeys]).set({ is_library: 0, is_published: 0 });

/** What is wrong with the schedule of an edited post. What is still as it was `stored` passes. */
export function problemsOf(post: Post, stored: Post, now = new Date()): Errors {
  const isTouched = (...keys: ('is_scheduled' | 'schedule_date' | 'end_date')[]) =>
    stored.isNew() || keys.some(key => post.get(key) !== stored.get(key));
  const [start, end] = [momentOf(post.get('schedule_date')), momentOf(post.get('end_date'))];
  const errors: Errors = {};
  if (!isOn(post.get('is_scheduled')) || isOn(post.get('is_library'))) return errors;

  if (isTouched('is_scheduled', 'schedule_date')) {
    if (!start) errors.schedule_date = 'Schedule Date is required';
    else if (+start + minute <= +now) errors.schedule_date = 'Schedule Date must not be in the past';
  }
  if (isTouched('is_scheduled', 'schedule_date', 'end_date')) {
    // Without an end the market place would never list an ad or a notice.
    if (!end) errors.end_date = 'Schedule End Date is required';
    else if (start && end <= start) errors.end_date = 'Schedule End Date must be after Schedule Date';
  }
  return errors;
}

const toTheMinute = (moment: Date) => formatDate(moment, 'DD-MM-YYYY HH:mm');

function copyWithout(post: Post, keys: readonly string[]) {
  const dropped = new Set(['id', ...keys.flatMap(key => [key, `_${key}`])]);
  const kept = Object.entries(post.copy().attributes).filter(([key]) => !dropped.has(key));
  return madeOnce(post.another(Object.fromEntries(kept)));
}
