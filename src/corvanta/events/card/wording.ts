import { formatDate } from '../../../lib/dates';
import type { Event } from '../../records';

export const formatted = (pattern: string) => (time: string | null) => formatDate(time, pattern);

/** "Friday 1st Mar 6:00 PM". What is no time gives no text. */
export const fullTime = formatted('dddd Do MMM h:mm A');
export const weekdayAndTime = formatted('dddd h:mm A');
export const shortMonth = (time: string | null) => formatted('MMM')(time).toUpperCase();
export const dayOfMonth = formatted('DD');

/** Tells an event from others of its name: there may be one every week, or two on one evening. */
export const whenAndWhere = (event: Event) => [fullTime(event.get('start')), event.get('venue')].filter(Boolean).join(', ');

/** For those who see the events of all properties: "Courtyard" alone does not say where to go. */
export const placesOf = (event: Event) => [event.get('venue'), event.related('property_id')?.get('name')].filter(Boolean);

export const dollars = (amount: number) => `$${Number.isInteger(amount) ? amount : amount.toFixed(2)}`;
export const priceText = (price: number | null) => (price && price > 0 ? dollars(price) : 'free');
