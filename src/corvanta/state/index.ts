import '../model';

export { addClassToBody, getAndSetCurrentColourForCurrentProperty } from './colour';
export type { NotificationEntry } from './notification-list';
export { allPromise, cleanLogout, followPerson, refreshSharedState } from './ready';
export { fetchStudentEvents, NoRole } from './roles';
export { initialiseGlobals, shared, type RoleName, type RoleRecord, type SharedState } from './shared';
export { fetchPropertyEvents, fetchPropertyPosts, narrowToPortfolio, universitiesByProperty } from './staff';
