/** Australian dollars without their sign: 1234.5 is "1,234.50". What is not set, or no number, is "$0.00". */
export function toCurrency(value: number | string | null | undefined) {
  const amount = Number.parseFloat(String(value));
  if (!Number.isFinite(amount)) return '$0.00';
  return amount.toLocaleString('en-AU', { minimumFractionDigits: 2, maximumFractionDigits: 2 });
}

type Averaged = number | string | { get(key: string): unknown };

/** The mean of plain values, or of one attribute of records. False when there is nothing to take it of. */
export function average(items: Iterable<Averaged> | null | undefined, attribute = '') {
  const values = Array.from(items ?? [], item => Number.parseFloat(String(typeof item === 'object' ? item.get(attribute) : item)));
  return values.length > 0 && sum(values) / values.length;
}

/** The internal rate of return of irregular cash flows, as spreadsheets find it: by Newton's method. */
export function XIRR(flows: readonly number[], dates: readonly (Date | string)[], guess = 0.1): number | '#NUM!' {
  if (!flows.some(flow => flow > 0) || !flows.some(flow => flow < 0)) return '#NUM!';
  const years = dates.map(date => daysBetween(dates[0]!, date) / 365);
  let rate = guess;
  for (let steps = 0; steps < 50; steps++) {
    const value = sum(flows.map((flow, index) => flow / (1 + rate) ** years[index]!));
    const slope = sum(flows.map((flow, index) => (-years[index]! * flow) / (1 + rate) ** (years[index]! + 1)));
    const step = value / slope;
    rate -= step;
    if (Math.abs(step) <= 1e-10 || Math.abs(value) <= 1e-10) return rate;
  }
  return '#NUM!';
}

const sum = (values: readonly number[]) => values.reduce((total, value) => total + value, 0);

/** By the clock on the wall, so that the day on which summer time begins counts as a whole one. */
function daysBetween(first: Date | string, last: Date | string) {
  const onTheWall = (date: Date) => date.getTime() - date.getTimezoneOffset() * 60_000;
  const read = (date: Date | string) => new Date(typeof date === 'string' && date.length === 10 ? `${date}T00:00` : date);
  return Math.trunc((onTheWall(read(last)) - onTheWall(read(first))) / 86_400_000);
}
