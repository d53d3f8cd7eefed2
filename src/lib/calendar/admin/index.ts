export { CalendarAdmin, ExtensionCalendarRouter } from './application';
export { CreateCalendar } from './create-calendar';
export { CreateEvent } from './create-event';
export { PatternEventEdit } from './pattern-event-edit';
