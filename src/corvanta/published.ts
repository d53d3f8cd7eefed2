// What hosting pages and the operator's other features call on `VESKA.Corvanta`, beside what stands in feature.ts.
import { listOf, recordOf, type AnyList, type AnyRecord } from '../lib/data';
import { fullDomain, toUpperFirst, truncateTimeAndBeautify } from './formats';
import { sortByCreated, sortByModified } from './records';
import { ProjectIcons, ProjectIconsSelectors } from './views/icons';

export { getAttendeesFromEvent, isStudentAttendingEvent, joinWaitlist, leaveEvent, leaveWaitlist } from './bookings/attendance';
export { submitNonce } from './bookings/payment';
export { startEventTransaction } from './bookings/purchase';
export { goToCorpPortal, goToPortfolioEvents, goToPropertyEvents, goToSubRoute, navigateTo } from './navigation';
export { createPost } from './posts/create-post';
export { imageResize } from './posts/image-resize';
export { safeLookup } from './records/safe-lookup';
export { expandCoreMemberName, getMember, resendRegistrationEmail } from './records/members';
export {
  addClassToBody,
  cleanLogout,
  cleanLogout as cleanLogOut,
  fetchPropertyEvents,
  fetchPropertyPosts,
  getAndSetCurrentColourForCurrentProperty,
  universitiesByProperty,
} from './state';
export * from './values';

// These stand on `VESKA` itself.
Object.assign(window.VESKA, { fullDomain, ProjectIcons, ProjectIconsSelectors, toUpperFirst, truncateTimeAndBeautify });

/** Puts the plain values year-first. Code here reads dates by `get`, which answers them so in any case. */
const convertDates = (...keys: string[]) =>
  function (this: AnyRecord) {
    for (const key of keys) this.attributes[key] = this.get(key) ?? this.attributes[key];
  };

const published = [
  [recordOf('Corvanta.Event'), { convertDates: convertDates('start', 'end', 'rsvp_deadline') }],
  [recordOf('Corvanta.Post'), { convertDates: convertDates('schedule_date', 'end_date') }],
  [listOf('Corvanta.Post'), { sortByModified: onItself(sortByModified) }],
  [listOf('Corvanta.EventSharePostImage'), { sortByCreated: onItself(sortByCreated) }],
] as const;
for (const [one, operations] of published) Object.assign(Object.getPrototypeOf(one), operations);

function onItself(sort: (list: AnyList) => AnyList) {
  return function (this: AnyList) {
    return sort(this);
  };
}
