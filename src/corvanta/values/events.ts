/** A booking's `status`, and an event's `attendance_status` for the resident who asks. */
export const superTicketStatusEnum = {
  GOING: 'GOING',
  PAID: 'PAID',
  WAITLISTED: 'WAITLISTED',
  REMOVED: 'REMOVED',
  NOT_GOING: 'NOT_GOING',
} as const;
export type TicketStatus = keyof typeof superTicketStatusEnum;

/** Older bookings have their status in lower case. */
export const isGoing = (status: string | null | undefined) => /^(GOING|PAID)$/i.test(status ?? '');
export const isPaid = (status: string | null | undefined) => /^PAID$/i.test(status ?? '');

export const mostTicketsInOneBooking = 10;

export const superPostTypeEnum = { ad: 'ad', notice: 'notice', alert: 'alert' } as const;
export type PostType = keyof typeof superPostTypeEnum;
export const postTypes = [
  { value: 'ad', option: 'Ad' },
  { value: 'notice', option: 'Notice' },
  { value: 'alert', option: 'Alert' },
] as const;

/** The colours of an event's title and date, each with its angle on the colour wheel. */
export const eventPostColourEnum = [
  { value: 'red', option: 'Red', hue: 20 },
  { value: 'orange', option: 'Orange', hue: 45 },
  { value: 'green', option: 'Green', hue: 150 },
  { value: 'teal', option: 'Teal', hue: 210 },
  { value: 'blue', option: 'Blue', hue: 265 },
  { value: 'purple', option: 'Purple', hue: 290 },
  { value: 'pink', option: 'Pink', hue: 350 },
] as const;

export const eventCategories = ['Social', 'Food', 'Sport', 'Wellbeing', 'Study', 'Culture'] as const;
