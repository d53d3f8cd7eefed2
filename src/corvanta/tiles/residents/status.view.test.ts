import { render } from 'lit-html';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { show } from '../../../gallery/testing';
import { Emitter, recordOf } from '../../../lib/data';
import { openLine } from '../../../lib/data/testing/line';
import { timestampOf } from '../../../lib/entity';
import '../../model';
import { Roll } from './roll';
import { statusBadge } from './status';
import { StatusTabs } from './status-tabs';

const hoursAgo = (hours: number) => timestampOf(new Date(Date.now() - hours * 60 * 60 * 1000));
const [lastNight, weeksAgo] = [hoursAgo(10), hoursAgo(500)];
const since = `since ${weeksAgo.slice(8, 10)}-${weeksAgo.slice(5, 7)}`;

const call = { virtual_shoulder_tap_ack: 1, virtual_shoulder_tap_response: 1 } as const;

test.each([
  ['Welfare Alert', { recent_status_time: lastNight }, 'Welfare Alert'],
  ['Welfare Alert', { recent_status_time: weeksAgo }, `Welfare Alert ${since}`],
  ['Welfare Alert', { recent_status_time: weeksAgo, curfew_configuration: 0 }, `Welfare Alert ${since} Curfew Off`],
  // The server has left the time of an alert that has ended: by a reset, a sign-in, or "I am fine".
  ['Late', { recent_status_time: weeksAgo, status_resolved: weeksAgo }, 'Late'],
  ['Late', { recent_status_time: weeksAgo, last_checkin: lastNight }, 'Late'],
  ['Late', { recent_status_time: weeksAgo, virtual_shoulder_tap_ack_time: lastNight }, 'Late'],
  // A phone whose clock is weeks behind has called for help.
  ['Welfare Alert', { recent_status_time: weeksAgo, virtual_shoulder_tap_time: lastNight }, 'Welfare Alert'],
  ['Welfare Alert', { ...call, recent_status_time: lastNight }, 'Welfare Alert asked for help'],
  ['Late', { recent_status_time: weeksAgo, curfew_configuration: 0 }, 'Curfew Off'],
  ['Isolation Breach', { recent_status_time: lastNight, curfew_configuration: 0 }, 'Isolation Breach Curfew Off'],
  ['Ok', { recent_status_time: weeksAgo }, 'Ok'],
] as const)("a call for help, and tonight's alert, differ from those that nobody has closed for weeks: %s, %j", (status, values, shown) => {
  const cell = document.createElement('td');
  render(statusBadge(recordOf('Corvanta.Student', { status, curfew_configuration: 1, ...values })), cell);
  expect(cell.querySelector('.status')).toHaveTextContent(new RegExp(`^${shown}$`));
});

test('calls for help that could not be counted do not look like none', async () => {
  const line = openLine();
  const roll = new Roll(() => [1]);
  show(() => new StatusTabs({ roll, tile: new Emitter(), collection: roll.residents }));
  (await line.call(0)).answer({}, { status: 500 });
  await expect.element(page.getByRole('button', { name: 'Welfare Alert ?' })).toBeVisible();
  void roll.residents.fetch();
  (await line.call(2)).answer({ state: { total: 0 }, items: [] });
  await expect.element(page.getByRole('button', { name: 'Welfare Alert', exact: true })).toBeVisible();
});

test('a call for help that comes while the list stands open is heard, before the list itself has come again', async () => {
  const line = openLine();
  const roll = new Roll(() => [1]);
  show(() => new StatusTabs({ roll, tile: new Emitter(), collection: roll.residents }));
  const heard = page.getByRole('status');
  (await line.call(0)).answer({ state: { total: 0 }, items: [] });
  await expect.element(heard).toHaveTextContent(/^$/);
  void roll.residents.fetch();
  (await line.call(2)).answer({ state: { total: 1 }, items: [] });
  await expect.element(heard).toHaveTextContent('Welfare Alert: 1');
});
