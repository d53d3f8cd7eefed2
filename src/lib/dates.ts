import dayjs from 'dayjs';
import advancedFormat from 'dayjs/plugin/advancedFormat';
import relativeTime from 'dayjs/plugin/relativeTime';
import { momentOf } from './entity';

dayjs.extend(advancedFormat);
dayjs.extend(relativeTime);

/** A date as people read it, from a `Date` or either stored form, in a pattern of Day.js. What is no date gives an empty text. */
export function formatDate(value: unknown, pattern = 'DD-MM-YYYY') {
  const moment = value instanceof Date ? value : momentOf(value);
  return moment ? dayjs(moment).format(pattern) : '';
}

/** How long ago something happened, as in "3 hours ago". By a clock that is slow it may lie ahead: then it has just happened. */
export const formatAge = (moment: Date, now = new Date()) => dayjs(moment > now ? now : moment).from(now);
