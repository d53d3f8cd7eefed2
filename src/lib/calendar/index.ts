export { CalendarApplication, CalendarExtension } from './application';
export { calendarBus } from './bus';
export { Calendar, type CalendarViewOptions } from './calendar-view';
export { coreEventOf, RecurringTypeEnum } from './core-event';
export { EventEdit } from './event-edit';
export { EventEditDetails } from './event-edit-details';
export { EventFilterView } from './event-filter-view';
export { ExtensionCalendarRouter, type CalendarOptions, type EventRecord } from './options';
export type * from './widget/settings';
