import { render } from 'lit-html';
import { expect, test } from 'vitest';
import { recordOf } from '../../../lib/data';
import { timestampOf } from '../../../lib/entity';
import '../../model';
import { statusBadge } from './status';

const hoursAgo = (hours: number) => timestampOf(new Date(Date.now() - hours * 60 * 60 * 1000));
const [lastNight, weeksAgo] = [hoursAgo(10), hoursAgo(500)];
const since = `since ${weeksAgo.slice(8, 10)}-${weeksAgo.slice(5, 7)}`;

test.each([
  ['Welfare Alert', { recent_status_time: lastNight }, 'Welfare Alert'],
  ['Welfare Alert', { recent_status_time: weeksAgo }, `Welfare Alert ${since}`],
  ['Welfare Alert', { recent_status_time: weeksAgo, curfew_configuration: 0 }, `Welfare Alert ${since} Curfew Off`],
  ['Late', { recent_status_time: weeksAgo, status_resolved: weeksAgo }, 'Late'], // The server has left the time of the last reset.
  ['Late', { recent_status_time: weeksAgo, curfew_configuration: 0 }, 'Curfew Off'],
  ['Ok', { recent_status_time: weeksAgo }, 'Ok'],
] as const)("tonight's alert differs from one that nobody has closed for weeks: %s, %j", (status, values, shown) => {
  const cell = document.createElement('td');
  render(statusBadge(recordOf('Corvanta.Student', { status, curfew_configuration: 1, ...values })), cell);
  expect(cell.querySelector('.status')).toHaveTextContent(new RegExp(`^${shown}$`));
});
