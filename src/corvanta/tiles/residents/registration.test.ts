/*
 * Checks, for residents described by their lease, member and last sign-in, which status and
 * actions they get and what the sign-in list says of them. Leases are written as day offsets from
 * today, so the cases do not age: [-9, 0] began nine days ago and ends today.
 */
import { beforeEach, expect, test } from 'vitest';
import { day } from '../../../../server/corvanta/seed/clock';
import { dayFirst } from '../../../lib/entity';
import { Model } from '../../model';
import { initialiseGlobals } from '../../state';
import { signInNote } from './columns';
import { activation, deletion, invitation, registrationStatusOf } from './registration';

// The globals are set up anew before each test, with the property that `property_id: 1` refers to
// below.
beforeEach(() => void initialiseGlobals().currentProperties.add({ id: 1, curfew_start: '22:00', curfew_end: '06:00' }));

// The last day still counts as within the lease, so [-9, 0] can be activated while [-9, -1]
// cannot. An active member is offered no new invitation, and the text '0' counts as not synced.
test.each([
  ['active', [-9, 9], 1, null, 'Active', ['Delete', 'Deactivate']],
  ['invited, on the last day of the lease', [-9, 0], 0, '0', 'Inactive', ['Delete', 'Re-invite', 'Activate']],
  ['not moved in yet', [1, 9], 0, null, 'Inactive', ['Delete']],
  ['moved out', [-9, -1], 1, null, 'Contract Ended', ['Delete']],
  ['managed by StarRez', [-9, 9], 0, '1', 'Inactive', []],
] as const)('a resident who is %s', (_, [start, end], active, synced_with_starrez, status, possible) => {
  const resident = new Model.Student({ lease_start: day(start), lease_end: day(end), synced_with_starrez, _member_id: { active } });
  // No obstacle means offered. The order of this array is the order of the labels expected in the
  // table.
  const offered = [deletion, invitation, activation].filter(({ obstacle }) => !obstacle(resident));
  expect(registrationStatusOf(resident)).toBe(status);
  expect(offered.map(({ label }) => label(resident))).toEqual(possible);
});

// The note starts with the last sign-in or "Never", followed by an open alert and the lease where
// they matter. Someone who signed in before the lease starts gets no remark about it.
test.each([
  ['lives there, also on the last day', [-9, 0], {}, 'Never'],
  ['has moved out', [-9, -1], {}, `Never, lease ended ${dayFirst(day(-1))}`],
  ['has moved out, with an alert that nobody has closed', [-9, -1], { status: 'Late' }, `Never, Late, lease ended ${dayFirst(day(-1))}`],
  [
    'has called for help',
    [-9, 9],
    { status: 'Welfare Alert', virtual_shoulder_tap_ack: 1, virtual_shoulder_tap_response: 1 },
    'Never, Welfare Alert, asked for help',
  ],
  ['is still to come', [1, 9], {}, `Never, lease starts ${dayFirst(day(1))}`],
  [
    'has signed in and gone out again',
    [-9, 9],
    { last_checkin: `${day(0)} 18:00:00`, status: 'Curfew Breach' },
    `${dayFirst(day(0))} 18:00:00, Curfew Breach`,
  ],
  ['has come early, and signed in', [1, 9], { last_checkin: `${day(0)} 18:00:00` }, `${dayFirst(day(0))} 18:00:00`],
] as const)('the sign-in list tells of a minor who %s', (_, [start, end], values, told) => {
  const lease = { lease_start: day(start), lease_end: day(end) };
  const resident = new Model.Student({ property_id: 1, ...lease, ...values });
  expect(signInNote(resident)).toBe(told);
});
