export { attendeesOf, type Attending } from './attendees';
export { CorvantaMainEventsTileDetailsSidePanelView } from './event-card';
