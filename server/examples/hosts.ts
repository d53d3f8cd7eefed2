// One line a host. They are seeded and listed in the order of their names, so none may rely on another.
export { calendar } from './calendar';
export { dashboards } from './dashboards';
export { documents } from './documents';
export { chat } from './chat';
export { customFields } from './custom-fields';
export { workflow } from './workflow';
export { board } from './board';
export { checkout } from './checkout';
export { movingOut } from './wizards';
export { scanning } from './device';
