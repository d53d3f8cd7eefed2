import { variant } from '../definition';
import { DatePicker } from './date-picker';

/** The calendar goes on from the day to the hour and the minute. */
export const DateTimePicker = variant(DatePicker, { dateType: 'datetime' });
