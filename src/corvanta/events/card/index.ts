export { attendeesOf, guestsOf, type Attending } from './attendees';
export { CorvantaMainEventsTileDetailsSidePanelView } from './event-card';
