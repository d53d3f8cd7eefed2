/** In whole years. Who was born on 29 February is a year older on the 28th of a common year. */
export function ageOn(today: Date, born: Date) {
  const lastOfMonth = new Date(today.getFullYear(), born.getMonth() + 1, 0).getDate();
  const birthday = new Date(today.getFullYear(), born.getMonth(), Math.min(born.getDate(), lastOfMonth));
  return today.getFullYear() - born.getFullYear() - Number(today < birthday);
}
