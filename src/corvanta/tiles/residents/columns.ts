/*
 * Builds the column sets of three lists of residents: the full list with statuses and sign-ins,
 * the registration list with its row actions, and the sign-in list. The cells keep nothing between
 * drawings: what they show follows from the record, its property and the shared lists. The test
 * for a sign-in and the wording of an absence serve both the mark in the full list and the note in
 * the sign-in list, so the two agree about a resident. Presses run through `busy`, and the steps
 * that close a status are loaded only when its button is pressed.
 */
import check from '@tabler/icons/outline/check.svg?raw';
import pencil from '@tabler/icons/outline/pencil.svg?raw';
import refresh from '@tabler/icons/outline/refresh.svg?raw';
import { html, nothing } from 'lit-html';
import { dayFirst } from '../../../lib/entity';
import type { TileApplication } from '../../../lib/shell';
import { busy, icon, showMessage, type Column } from '../../../lib/views';
import { shared } from '../../state';
import { afterLease, beforeLease, isAlert, isSignedInToday } from '../../values';
import { propertyOf, type Resident } from './given';
import { activation, deletion, invitation, registrationStatusOf, type RowAction } from './registration';
import { callOf, statusBadge } from './status';

type Columns = readonly Column<Resident>[];

/** Names alone do not tell the residents of many houses apart. */
const whoAndWhere: Columns = [
  ...names('First name', 'Last name'),
  { heading: 'Property', className: 'place', order: 'Property.name', cell: resident => clipped(propertyOf(resident)?.displayText) },
  { key: 'room_number', heading: 'Room', className: 'room' },
];

/**
 * Takes the tile because the edit link is made with its `href`. The other two sets need nothing
 * from the tile and are therefore constants.
 */
export const residentColumns = (tile: TileApplication): Columns => [
  ...whoAndWhere,
  { key: 'lease_start', heading: 'Lease start', className: 'minor lease' },
  { key: 'lease_end', heading: 'Lease end', className: 'minor lease' },
  { heading: 'University', className: 'minor university', order: 'University.name', cell: resident => clipped(universityOf(resident)) },
  { key: 'status', heading: 'Status', className: 'state', cell: statusBadge },
  { key: 'last_checkin', heading: 'Sign In', className: 'minor sign-in', cell: signInMark },
  { className: 'reset', cell: resetButton },
  {
    heading: 'Actions',
    className: 'edit',
    cell: resident => html`
      <a class="round" href=${tile.href(`edit/${resident.id}`)} aria-label="Edit">${icon(pencil)}</a>`,
  },
];

/**
 * The three action columns differ only in the `RowAction` handed to `actionButton`, which brings
 * the label, the obstacle and the deed.
 */
export const registrationColumns: Columns = [
  ...whoAndWhere,
  { heading: 'Last login', className: 'minor', cell: lastLoginOf },
  {
    heading: 'Status',
    className: 'state',
    tip:
      'Active - Resident can log in\nInactive - Resident cannot log in\n' +
      'Closed - Resident access has been set as inactive as their lease has expired',
    cell: registrationBadge,
  },
  { heading: 'Delete', className: 'action', tip: 'Delete the resident', cell: actionButton(deletion, 'danger') },
  { heading: 'Invite', className: 'action', tip: 'Resend the initial registration email.', cell: actionButton(invitation) },
  { heading: 'Change Status', className: 'action', tip: 'Set the resident as active/inactive', cell: actionButton(activation) },
];

/**
 * Does without property and room, so it starts from `names` and not from `whoAndWhere`.
 */
export const signInColumns: Columns = [
  ...names('First Name', 'Last Name'),
  { key: 'dob', heading: 'Date Of Birth', className: 'minor' },
  {
    key: 'last_checkin',
    heading: 'Signed In On',
    className: 'detail',
    // For who is in tonight there is only a tick, and after midnight the date does not tell.
    cell: resident => html`${signInNote(resident)}${hasSignedIn(resident) ? html`<span class="only-heard">, signed in</span>` : nothing}`,
  },
];

/**
 * Sorting and showing have to use the same key: with "firstname" the order is "Member.firstname"
 * and the cell reads `firstname` from the related member. Only the headings are free, since the
 * lists write them differently.
 */
function names(first: string, last: string): Columns {
  // Without `as const` the pairs would widen to `string[]`, and `key` would be any string instead
  // of one of these two names.
  return (
    [
      ['firstname', first],
      ['lastname', last],
    ] as const
  ).map(([key, heading]) => ({
    heading,
    className: 'name',
    order: `Member.${key}`,
    // Where there is no related member this gives undefined, and `clipped` leaves the cell empty.
    cell: resident => clipped(resident.related('member_id')?.get(key)),
  }));
}

/**
 * Looked up by id in the shared list. A university that is not in it gives undefined, hence an
 * empty cell.
 */
const universityOf = (resident: Resident) => shared.currentUniversities.get(resident.get('university_id'))?.get('name');

/** One long name must not push the statuses out of sight. */
const clipped = (text?: string | null) => (text ? html`<span class="clipped" title=${text}>${text}</span>` : nothing);

/**
 * The one test for the mark, the note and the phrase beside the note. Change it here, or they will
 * contradict each other.
 */
export const hasSignedIn = (resident: Resident) => isSignedInToday(resident, propertyOf(resident));

/**
 * A sign-in of today wins, even over a lease that has ended. Otherwise the absence comes first, if
 * there is one, and then "Sign In" where some earlier sign-in is stored or "N/A" where there is
 * none.
 */
function signInMark(resident: Resident) {
  if (hasSignedIn(resident)) return html`<span class="signed checked-in">${icon(check)}Signed In</span>`;
  const absence = absenceOf(resident);
  return html`
    ${absence ? html`<span class="away">${absence}</span>` : nothing}
    ${resident.get('last_checkin') ? html`<span class="signed">Sign In</span>` : html`<span class="never">N/A</span>`}`;
}

/** Whoever counts people in the street must not look for them. Paper, tablets and phones have no room for the dates of all. */
function absenceOf(resident: Resident) {
  if (beforeLease(resident)) return `lease starts ${resident.text('lease_start')}`;
  // During the lease neither line returns, and the callers drop the undefined.
  if (afterLease(resident)) return `lease ended ${resident.text('lease_end')}`;
}

/** When the resident has signed in, and any alert: they may have left again. The list goes by age alone, so it also holds who has moved out. */
export function signInNote(resident: Resident) {
  const status = resident.get('status');
  // Parts that do not apply are false or empty and fall out in the filter below. With an alert of
  // "Welfare Alert", no call and no absence, two parts remain: the sign-in, then ", Welfare
  // Alert". An absence is left out for whoever has signed in today, as in `signInMark`.
  const notes = [
    dayFirst(resident.get('last_checkin') || 'Never'),
    isAlert(status) && status,
    callOf(resident),
    !hasSignedIn(resident) && absenceOf(resident),
  ];
  return notes.filter(Boolean).join(', ');
}

function resetButton(resident: Resident) {
  // Any other status leaves the cell empty, as there is nothing to close.
  if (!isAlert(resident.get('status'))) return nothing;
  const reset = async () => (await import('./close-status')).closeStatus(resident);
  return html`
    <button type="button" class="round" aria-label="Reset status of" title="Reset status"
      @click=${(event: Event) => busy(event, reset)}>${icon(refresh)}</button>`;
}

/**
 * A missing member and a member without a login time are not told apart: both read "(never)".
 */
function lastLoginOf(resident: Resident) {
  const moment = resident.related('member_id')?.attributes._user_last_login;
  return moment ? dayFirst(moment) : html`<span class="never">(never)</span>`;
}

function registrationBadge(resident: Resident) {
  const status = registrationStatusOf(resident);
  // With `nothing` lit-html leaves the attribute out altogether, so an ended contract gets no look
  // of its own.
  return html`<span class="status" data-look=${{ Active: 'fine', Inactive: 'warn', 'Contract Ended': nothing }[status]}>${status}</span>`;
}

/** One that cannot be used can still be pressed, and then says why: a finger sees no hint. */
function actionButton({ label, obstacle, run }: RowAction, look = '') {
  // The obstacle is asked again at the press, so a resident who has changed since the drawing is
  // judged as they are now. `aria-disabled` only announces the state: a button that is really
  // disabled would get no click and could not give the reason.
  return (resident: Resident) => html`
    <button type="button" class="button small quiet ${look}" aria-disabled=${!!obstacle(resident)} title=${obstacle(resident) ?? nothing}
      @click=${(event: Event) => busy(event, () => (obstacle(resident) ? showMessage('message', obstacle(resident)!) : run(resident)))}>
      ${label(resident)}
    </button>`;
}
