// What hosting pages and the operator's other features call on `VESKA.Corvanta`, beside what stands in feature.ts.
import { listOf, pagedListOf, recordOf, type AnyList } from '../lib/data';
import type { Id } from '../lib/entity';
import { getLogger } from '../lib/log';
import * as attendance from './bookings/attendance';
import * as payment from './bookings/payment';
import * as purchase from './bookings/purchase';
import { fullDomain, fullImagePath, imagePath, toUpperFirst, truncateTimeAndBeautify } from './formats';
import { sortByCreated, sortByModified, type Event } from './records';
import { convertDates } from './records/convert-dates';
import * as members from './records/members';
import * as state from './state';
import { ProjectIcons } from './views/icons';

export { getAttendeesFromEvent } from './bookings/attendance';
export { goToCorpPortal, goToPortfolioEvents, goToPropertyEvents, goToSubRoute, navigateTo } from './navigation';
export { createPost } from './posts/create-post';
export { imageResize } from './posts/image-resize';
export { shoulderTap } from './pushes/shoulder-tap';
export { cyclicalWelfareNotification } from './pushes/welfare-question';
export { safeLookup } from './records/safe-lookup';
export { expandCoreMemberName, getMember } from './records/members';
export { addClassToBody, cleanLogout, cleanLogout as cleanLogOut, getAndSetCurrentColourForCurrentProperty } from './state';
export { fetchPropertyEvents, fetchPropertyPosts, universitiesByProperty } from './staff-lists';
export * from './values';

export const { trace, debug, error } = getLogger('VESKA.Corvanta');
export const resendRegistrationEmail = (member_id: Id) => members.resendRegistrationEmail({ member_id });

/** The colour of each status's text. */
export const statusColorCollection = [
  { value: 'Ok', color: 'var(--good)' },
  { value: 'Late', color: 'var(--warn)' },
  { value: 'Unknown', color: 'var(--ink-quiet)' },
  { value: 'Curfew Breach', color: 'var(--bad)' },
  { value: 'Welfare Alert', color: 'var(--bad)' },
  { value: 'Isolation Breach', color: 'var(--bad)' },
] as const;

/** Asks afresh for what a resident's screens show, and gives it. Nobody else has any. */
const ofResident = (key: 'currentEvents' | 'currentProperty', fetch: () => Promise<unknown>) => async () => {
  const { resident } = await state.allPromise();
  if (!resident) return null;
  await fetch();
  return state.shared[key];
};
export const fetchStudentEvents = ofResident('currentEvents', state.fetchStudentEvents);
export const fetchStudentProperty = ofResident('currentProperty', state.fetchStudentProperty);

/** The server answers for whoever is signed in, not for the resident that is named. */
export const isStudentAttendingEvent = (_resident: unknown, event: Event) => attendance.isStudentAttendingEvent(event);

export const joinWaitlist = onItself(attendance.joinWaitlist);
export const leaveWaitlist = onItself(attendance.leaveWaitlist);
export const leaveEvent = onItself(attendance.leaveEvent);
export const startEventTransaction = onItself(purchase.startEventTransaction);
export const submitNonce = onItself(payment.submitNonce);

/** Each has its key among its classes, by which it is told from the others on the page. */
const icons = Object.entries(ProjectIcons).map(([key, snippet]) => [key, snippet.replace('class="', `class="${key} `)] as const);

// These stand on `VESKA` itself.
Object.assign(window.VESKA, {
  fullDomain,
  fullImagePath: fullImagePath(),
  imagePath: imagePath(),
  ProjectIcons: Object.fromEntries(icons),
  ProjectIconsSelectors: Object.fromEntries(icons.map(([key, snippet]) => [key, `${/<(\w+)/.exec(snippet)![1]}.${key}`])),
  toUpperFirst,
  truncateTimeAndBeautify,
});

/** An operation on what it is called on: a record, a list, or the running tile whose bus hears how it went, as in `joinWaitlist.call(tile, event)`. */
function onItself<One, Given extends unknown[], Result>(operation: (one: One, ...given: Given) => Result) {
  return function (this: One, ...given: Given) {
    return operation(this, ...given);
  };
}

const published = [
  [recordOf('Corvanta.Event'), { convertDates: onItself(convertDates) }],
  [recordOf('Corvanta.Post'), { convertDates: onItself(convertDates) }],
  // Its state follows each answer by itself.
  [pagedListOf('Corvanta.Student'), { applyResponsePaginationState: onItself((list: AnyList) => list) }],
  [listOf('Corvanta.Post'), { sortByModified: onItself(sortByModified) }],
  [listOf('Corvanta.EventSharePostImage'), { sortByCreated: onItself(sortByCreated) }],
] as const;
for (const [one, operations] of published) Object.assign(Object.getPrototypeOf(one), operations);
