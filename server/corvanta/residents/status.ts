import { isAlert, residentStatusEnum, statusAfter } from '../../../src/corvanta/values';
import { isOn, timestampOf } from '../../../src/lib/entity';
import type { Database, Row } from '../../database';
import { asRecord, insertRow, rightsTo, updateRow, type Caller, type Change } from '../../records';
import { sql, tableOf } from '../../sql';
import { alertAboutStatus } from './alerts';

const { OK, WELFARE_ALERT } = residentStatusEnum;

/** A resident has one status, so a welfare alert covers a breach. The breach waits here, and is back once they are fine. */
export const coveredBreachesTable = 'CREATE TABLE IF NOT EXISTS covered_breaches (resident INTEGER PRIMARY KEY, status TEXT NOT NULL);';

/** Before a resident is saved: decides which status counts, and stamps a new one. */
export function settleStatus(change: Change, caller: Caller) {
  const { values, before } = change;
  if (isOwnAnswer(change, caller)) keepOnlyAnswerToTap(change, caller);
  else if (isOlderThanAlert(change)) for (const key of ofStatus) delete values[key];
  // The screens of staff send the status that follows from the switch; the administration has only the switch.
  if (before && !isNewStatus(change))
    Object.assign(values, statusAfter.monitoring(isOn({ ...before, ...values }.curfew_configuration), asRecord(before)));
  const bringsItsTime = values.recent_status_time && values.recent_status_time !== before?.recent_status_time;
  if (isNews(change) && !bringsItsTime) values.recent_status_time = timestampOf();
}

/** After a resident is saved: keeps the audit log in step, and raises a new alert. */
export function followStatus(change: Change & { id: number }, caller: Caller) {
  const { id, values, before } = change;
  const isFine = isOwnAnswer(change, caller) && values.status && values.status !== WELFARE_ALERT;
  if (isFine) resolveAlerts(caller.database, id, status => !isBreach(status));
  else if (values.status_changed) resolveAlerts(caller.database, id);
  if (isNewStatus(change))
    coverBreach(caller.database, id, values.status === WELFARE_ALERT && isBreach(before?.status) ? before!.status : undefined);
  if (isNews(change) && isAlert(values.status) && !isFine) raiseAlert(caller, id, values.status);
}

const isBreach = (status: unknown) => isAlert(status) && status !== WELFARE_ALERT;

const isNewStatus = ({ values, before }: Change) => values.status !== undefined && values.status !== (before?.status ?? null);

/** A new status, or the call for help of somebody whose silence had raised the welfare alert before. */
const isNews = (change: Change) => isNewStatus(change) || (change.values.status === WELFARE_ALERT && isFirstAnswer(change));

const isFirstAnswer = ({ values, before }: Change) => values.virtual_shoulder_tap_response && !before?.virtual_shoulder_tap_response;

const ofStatus = ['status', 'status_changed', 'status_resolved', 'recent_status_time', 'virtual_shoulder_tap_response'];

const hasCalled = (resident?: Row) => resident?.status === WELFARE_ALERT && isOn(resident.virtual_shoulder_tap_response);

/** Staff send whole records. One that was read before an alert came knows nothing of it, and must not close it. */
function isOlderThanAlert({ values, before }: Change) {
  const { status, status_changed, recent_status_time: read, virtual_shoulder_tap_response: answered } = values;
  if (status === undefined || !isAlert(before?.status)) return false;
  if (hasCalled(before) && answered === 0) return true;
  // A reset brings a time of its own.
  return !status_changed && read !== undefined && (read ?? '') < (before!.recent_status_time ?? '');
}

const isOwnAnswer = ({ before }: Change, caller: Caller) => before && rightsTo(caller, 'Corvanta.Student', before.id) !== 'all';

/**
 * A resident's phone sends the whole record as it was loaded, perhaps days ago. Its status counts only as the answer to a welfare check:
 * a call for help always, "I am fine" unless they have called for help. The question may still stand on another phone then, before somebody
 * who wants it out of the way. A breach is the staff's to close.
 */
function keepOnlyAnswerToTap({ values, before = {}, sent }: Change, { database }: Caller) {
  const { status, virtual_shoulder_tap_response: hasAnswered, virtual_shoulder_tap_ack_time: answered } = values;
  delete values.status;
  delete values.recent_status_time; // The clock of a phone may be wrong.
  delete values.virtual_shoulder_tap_time;
  if (!hasAnswered) delete values.virtual_shoulder_tap_response; // Only the next question takes an answer back.
  if (!hasAnswered || sent.password || sent._member_id?.password) return;

  // Whatever staff have closed meanwhile: a false alarm costs a look, and a call that was taken for an old one may cost a life.
  if (status === WELFARE_ALERT) {
    values.status = status;
  } else if (status === OK && !hasCalled(before) && answered && answered !== before.virtual_shoulder_tap_ack_time) {
    const breach = isBreach(before.status) ? before.status : coveredBreach(database, before.id);
    const outcome = breach ? { status: breach } : { status, status_resolved: timestampOf() };
    Object.assign(values, outcome, { virtual_shoulder_tap_time: null });
  }
}

const coveredBreach = (database: Database, resident: number) =>
  database.column<string>(sql`SELECT status FROM covered_breaches WHERE resident = ${resident}`)[0];

function coverBreach(database: Database, resident: number, breach?: string) {
  if (breach) database.run(sql`INSERT OR REPLACE INTO covered_breaches VALUES (${resident}, ${breach})`);
  else database.run(sql`DELETE FROM covered_breaches WHERE resident = ${resident}`);
}

function raiseAlert({ database, server }: Caller, resident: number, status: string) {
  insertRow(database, 'Corvanta.AuditLog', { student_id: resident, status });
  alertAboutStatus(server, resident, status);
}

function resolveAlerts(database: Database, resident: number, isMeant = (_status: string) => true) {
  const open = database.all(
    sql`SELECT id, status FROM ${tableOf('Corvanta.AuditLog')} WHERE student_id = ${resident} AND resolved IS NULL`,
  );
  for (const { id, status } of open) if (isMeant(status)) updateRow(database, 'Corvanta.AuditLog', id, { resolved: timestampOf() });
}
