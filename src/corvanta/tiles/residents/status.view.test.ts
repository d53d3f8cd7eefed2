/*
 * Draws the status badge and the status tabs in a browser and checks that a call for help stays
 * visible. The badge is rendered straight from a record. The tabs share the collection of a Roll,
 * and the tests answer their requests by number on a fake line, so the order in which requests go
 * out matters.
 */
import { render } from 'lit-html';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { show } from '../../../gallery/testing';
import { Emitter, recordOf } from '../../../lib/data';
import { openLine } from '../../../lib/data/testing/line';
import '../../model';
import { Roll } from './roll';
import { statusBadge } from './status';
import { StatusTabs } from './status-tabs';

const call = { virtual_shoulder_tap_ack: 1, virtual_shoulder_tap_response: 1 } as const;

test.each([
  ['Welfare Alert', {}, 'Welfare Alert'],
  ['Welfare Alert', call, 'Welfare Alert asked for help'],
  ['Welfare Alert', { curfew_configuration: 0 }, 'Welfare Alert Curfew Off'],
  ['Isolation Breach', { curfew_configuration: 0 }, 'Isolation Breach Curfew Off'],
  ['Late', { curfew_configuration: 0 }, 'Curfew Off'],
] as const)(
  'a call for help differs from a silent phone, and neither hides behind a curfew that is off: %s, %j',
  (status, values, shown) => {
    // A detached cell is enough here, as only the text is checked.
    const cell = document.createElement('td');
    render(statusBadge(recordOf('Corvanta.Student', { status, curfew_configuration: 1, ...values })), cell);
    // The anchors compare the whole text, so an extra line in the badge fails too. The line breaks
    // between its parts count as spaces.
    expect(cell.querySelector('.status')).toHaveTextContent(new RegExp(`^${shown}$`));
  },
);

test('calls for help that could not be counted do not look like none', async () => {
  const line = openLine();
  const roll = new Roll(() => [1]);
  show(() => new StatusTabs({ roll, tile: new Emitter(), collection: roll.residents }));
  // Call 0 is the count that the tabs ask for when they are shown. Its failure puts the "?" on the
  // button.
  (await line.call(0)).answer({}, { status: 500 });
  await expect.element(page.getByRole('button', { name: 'Welfare Alert ?' })).toBeVisible();
  // The list's own request is call 1, and its 'request' event makes the tabs count again as call
  // 2. Call 1 stays unanswered.
  void roll.residents.fetch();
  (await line.call(2)).answer({ state: { total: 0 }, items: [] });
  // Without exact, the name would also match "Welfare Alert ?" and the test would pass too early.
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
  // Only the count is answered. The list, call 1, is still on its way when the number has to be
  // heard.
  (await line.call(2)).answer({ state: { total: 1 }, items: [] });
  await expect.element(heard).toHaveTextContent('Welfare Alert: 1');
});
