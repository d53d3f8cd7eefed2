import { formatDate } from '../../../lib/dates';
import { dayOf, momentOf } from '../../../lib/entity';
import { dialog, showMessage } from '../../../lib/views';
import { nameAndPlace } from '../../state';
import { isAlert, statusAfter } from '../../values';
import type { Resident } from './given';
import { auditLogOf } from './one-resident';

/** Tells an alert from a later one of the same kind: staff close the one that they have seen. */
const statusAndTime = (resident: Resident) => `${resident.get('status')} ${momentOf(resident.get('recent_status_time'))}`;

/** Follows a status, as in "Welfare Alert, since 21:14". Nothing where its time is not known. */
function since(time: unknown) {
  const moment = momentOf(time);
  return moment ? `, since ${formatDate(moment, dayOf(moment) === dayOf() ? 'HH:mm' : 'DD-MM-YYYY HH:mm')}` : '';
}

/** Asks, sets the resident back to "Ok" and closes the alert against them. Answers whether it has. */
export async function closeStatus(resident: Resident) {
  const seen = statusAndTime(resident);
  // Named, because the rows move when the list is read again: the press may have met a neighbour.
  if (!(await isWanted([nameAndPlace(resident), ...(await openAlertsOf(resident))]))) return false;

  // The row may be hours old: whoever closes the alert that they know of must not close one that has come since.
  await resident.fetch({ expand: ['member_id'] });
  if (statusAndTime(resident) !== seen) return sayChanged(resident);

  await resident.update(statusAfter.reset(resident), { overLatest: false }); // Read a moment ago.
  if (isAlert(resident.get('status'))) return sayChanged(resident); // The server has kept a call that came in that moment.
  showMessage('success', `The status of ${resident.displayText} has been reset.`);
  return true;
}

function sayChanged(resident: Resident) {
  const status = resident.get('status') ?? '';
  showMessage('message', `The status of ${resident.displayText} has changed to "${status}" in the meantime. Nothing was reset.`, 0);
  return false;
}

/** What a reset closes, a line each: the status, and the alerts beneath it, such as a breach under a welfare alert. Of each kind the latest. */
async function openAlertsOf(resident: Resident) {
  const log = await auditLogOf(resident.id!).catch(() => undefined); // Whoever may not read it may reset all the same.
  const entries = (log?.models ?? []).filter(entry => isAlert(entry.get('status')) && !momentOf(entry.get('resolved')));
  const alerts = new Map(entries.toReversed().map(entry => [entry.get('status'), entry.get('created')]));
  const status = resident.get('status');
  const begun = latestOf(resident.get('recent_status_time'), alerts.get(status));
  alerts.delete(status);
  return [[status, begun], ...alerts].map(([alert, time]) => `${alert}${since(time)}`);
}

/** A server that raises an alert by itself may leave the time of the last reset with the resident: the log knows better then. */
const latestOf = (...times: unknown[]) => times.toSorted((one, other) => Number(momentOf(other) ?? 0) - Number(momentOf(one) ?? 0))[0];

async function isWanted(details: readonly string[]) {
  const question = dialog({
    title: 'Close this status?',
    message:
      'If you reset this status it will be set back to OK and the existing alert against the resident will be closed. ' +
      `Would you like to proceed?\n\n${details.join('\n')}`,
    buttons: ['Cancel', 'Reset status'],
    escKey: true,
  });
  return (await question.answer) === 2;
}
