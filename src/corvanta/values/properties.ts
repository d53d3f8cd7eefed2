/** A property's `colour` is one of these ids. */
export const colourCollection = [
  { id: '#e31837', class: 'branding-red', name: 'Red' },
  { id: '#e64626', class: 'branding-orange', name: 'Orange' },
  { id: '#fdcc00', class: 'branding-yellow', name: 'Yellow' },
  { id: '#029ddd', class: 'branding-sky-blue', name: 'Sky blue' },
  { id: '#0f4beb', class: 'branding-royal-blue', name: 'Royal blue' },
  { id: '#094183', class: 'branding-navy-blue', name: 'Navy blue' },
  { id: '#213368', class: 'branding-quillon', name: 'Quillon' },
  { id: '#55077d', class: 'branding-purple', name: 'Purple' },
  { id: '#6c6c6c', class: 'branding-grey', name: 'Grey' },
] as const;

/**
 * The week starts on Monday here, whereas `Date.getDay()` counts from Sunday as 0. An index from
 * one can't be used in the other: Sunday is 6 in this list.
 */
export const weekDaysEnum = [
  { value: 'monday', option: 'Monday' },
  { value: 'tuesday', option: 'Tuesday' },
  { value: 'wednesday', option: 'Wednesday' },
  { value: 'thursday', option: 'Thursday' },
  { value: 'friday', option: 'Friday' },
  { value: 'saturday', option: 'Saturday' },
  { value: 'sunday', option: 'Sunday' },
] as const;

export type StatsRange = 'week' | 'month' | 'year' | 'all';
/**
 * Mapped over StatsRange, so a range added there becomes a required number in each figure below
 * that uses this type.
 */
export type ByRange = { [range in StatsRange]: number };

export interface PropertyStats {
  resident_counts: {
    total: number;
    active: number;
    under_18: number;
    contract_active_but_inactive: number;
    contract_active: number;
    contract_ended: number;
  };
  free: { event_count: ByRange; attendance_count: ByRange };
  paid: { event_count: ByRange; attendance_count: ByRange };
  revenue: ByRange;
  /**
   * These keys match the post types in events.ts, but nothing ties the two together: a type added
   * there has to be added here by hand.
   */
  posts: { ad: ByRange; notice: ByRange; alert: ByRange };
}
