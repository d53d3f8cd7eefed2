/**
 * Sorts a risk rating into a named band, from which its label and CSS class are made; both are
 * empty outside 1 to 25.
 */
const bands = [
  { from: 1, to: 3, name: 'Low' },
  { from: 4, to: 9, name: 'Moderate' },
  { from: 10, to: 15, name: 'High' },
  { from: 16, to: 25, name: 'Catastrophic' },
];

/** The whole number that a value begins with: 12.7 is 12. */
const ratingOf = (value: unknown) => parseInt(String(value), 10);

/**
 * The fraction goes first, so 3.9 is Low rather than falling between 3 and 4.
 */
export const bandOf = (value: unknown) => bands.find(({ from, to }) => ratingOf(value) >= from && ratingOf(value) <= to)?.name;

export function translateValueToLabel(value: unknown) {
  const band = bandOf(value);
  return band ? `${band} (${ratingOf(value)})` : '';
}

export function translateValueToClass(value: unknown) {
  const band = bandOf(value);
  return band ? `risk-rating-color-${band.toLowerCase()}` : '';
}
