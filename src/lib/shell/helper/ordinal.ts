/** The ending of an ordinal number: 1st, 12th, 23rd. */
export function fGetSuffix(number: number) {
  const isTeen = Math.floor((number % 100) / 10) === 1;
  return isTeen ? 'th' : (['th', 'st', 'nd', 'rd'][number % 10] ?? 'th');
}
