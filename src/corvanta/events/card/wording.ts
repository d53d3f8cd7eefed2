import dayjs from 'dayjs';
import advancedFormat from 'dayjs/plugin/advancedFormat';
import { momentOf } from '../../../lib/entity';

dayjs.extend(advancedFormat);

const formatted = (format: string) => (time: string | null) => {
  const moment = momentOf(time);
  return moment ? dayjs(moment).format(format) : '';
};

/** "Friday 1st Mar 6:00 PM". What is no time gives no text. */
export const fullTime = formatted('dddd Do MMM h:mm A');
export const weekdayAndTime = formatted('dddd h:mm A');
export const shortMonth = (time: string | null) => formatted('MMM')(time).toUpperCase();
export const dayOfMonth = formatted('DD');

export function priceText(price: number | null) {
  if (!price || price < 0) return 'free';
  return `$${Number.isInteger(price) ? price : price.toFixed(2)}`;
}
