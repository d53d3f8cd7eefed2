import dayjs from 'dayjs';
import relativeTime from 'dayjs/plugin/relativeTime';

dayjs.extend(relativeTime);

/** How long ago something happened, as in "3 hours ago". By a clock that is slow it may lie ahead: then it has just happened. */
export const formatAge = (moment: Date, now = new Date()) => dayjs(moment > now ? now : moment).from(now);
