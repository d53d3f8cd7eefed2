import '../records';

export { addClassToBody, getAndSetCurrentColourForCurrentProperty } from './colour';
export type { NotificationEntry } from './notification-list';
export { nameAndPlace } from './name-and-place';
export { narrowToPortfolio } from './narrow';
export { allPromise, askAgain, cleanLogout, followPerson, followReady, memberPicture, ownDetails, ownMember } from './ready';
export { catchUp, refreshOnReturn } from './revisit';
export { refreshSharedState, roleOrLogout } from './role-required';
export {
  fetchLoggedOutStudentEvents,
  fetchMemberPicture,
  fetchStudentEvents,
  fetchStudentPosts,
  fetchStudentProperty,
  NoRole,
} from './roles';
export { initialiseGlobals, shared, type SharedState } from './shared';
