/**
 * Turn counts into milliseconds, each built on the one before: hours(1) is 3,600,000.
 */
export const minutes = (count: number) => count * 60_000;
export const hours = (count: number) => minutes(count * 60);
export const days = (count: number) => hours(count * 24);
