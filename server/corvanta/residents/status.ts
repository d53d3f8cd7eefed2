import { hasCalled, isAlert, residentStatusEnum, statusAfter } from '../../../src/corvanta/values';
import { isOn, timestampOf } from '../../../src/lib/entity';
import type { Database, Row } from '../../database';
import { asRecord, insertRow, rightsTo, updateRow, type Caller, type Change } from '../../records';
import { sql, tableOf } from '../../sql';
import { alertAboutStatus } from './alerts';

const { OK, WELFARE_ALERT } = residentStatusEnum;

const ofStatus = [
  'status',
  'status_changed',
  'status_resolved',
  'recent_status_time',
  'virtual_shoulder_tap_time',
  'virtual_shoulder_tap_ack',
  'virtual_shoulder_tap_response',
];

/** Before a resident is saved: decides which status counts. Only a new one stays in the values. */
export function settleStatus(change: Change, caller: Caller) {
  const { values, before } = change;
  if (before && (isOwnAnswer(change, caller) || rightsTo(caller, 'Corvanta.Student', before.id) !== 'all'))
    return takeAnswer(change, caller);

  // Staff send whole records. One that was read before a call for help knows nothing of it, and must not close it.
  const isBeforeCall = before && hasCalled(asRecord(before)) && values.virtual_shoulder_tap_response === 0;
  if (isBeforeCall && values.status !== undefined) for (const key of ofStatus) delete values[key];

  if (values.status !== undefined && values.status !== (before?.status ?? null)) {
    const bringsItsTime = values.recent_status_time && values.recent_status_time !== before?.recent_status_time;
    if (!bringsItsTime) values.recent_status_time = timestampOf();
  } else if (before) {
    delete values.status;
    // The screens of staff send the status that follows from the switch; the administration has only the switch.
    Object.assign(values, statusAfter.monitoring(isOn({ ...before, ...values }.curfew_configuration), asRecord(before)));
  }
}

/** After a resident is saved: keeps the audit log in step, and tells staff of a new alert. */
export function followStatus({ id, values }: Change & { id: number }, { database, server }: Caller) {
  if (values.status_changed || values.status === OK) resolveAlerts(database, id);
  if (!isAlert(values.status)) return;
  insertRow(database, 'Corvanta.AuditLog', { student_id: id, status: values.status });
  alertAboutStatus(server, id, values.status);
}

/** Staff who live here answer on their phone. What they save of themselves at the desk brings back the last answer as it stands. */
const isOwnAnswer = ({ values, before }: Change, { person }: Caller) =>
  person?.member === before?.member_id &&
  !values.status_changed &&
  ['virtual_shoulder_tap_ack', 'virtual_shoulder_tap_response', 'virtual_shoulder_tap_ack_time'].some(
    key => values[key] && values[key] !== before![key],
  );

/** A resident's phone sends their whole record. Of their status it tells only how they have answered a welfare check. */
function takeAnswer({ values, before = {} }: Change, { database }: Caller) {
  const [latest, sent] = [asRecord(before), { ...values }];
  for (const key of ofStatus) delete values[key];
  if (hasCalled(latest)) return; // On a second phone the question may still stand.

  const answered = sent.virtual_shoulder_tap_ack_time;
  if (!sent.virtual_shoulder_tap_response) {
    if (sent.virtual_shoulder_tap_ack) Object.assign(values, statusAfter.showing(latest));
  } else if (sent.status === WELFARE_ALERT) {
    // An alert that stood already and comes back with, say, a new phone number is no call.
    if (sent.virtual_shoulder_tap_ack || before.status !== WELFARE_ALERT) Object.assign(values, statusAfter.call());
  } else if (answered && answered !== before.virtual_shoulder_tap_ack_time) {
    resolveAlerts(database, before.id, WELFARE_ALERT);
    Object.assign(values, statusAfter.fine(latest));
    if (before.status === WELFARE_ALERT) uncover(before, values, database);
  }
}

/** Brings back the alert that a welfare alert has covered. */
function uncover({ id }: Row, values: Row, database: Database) {
  const [covered] = openAlerts(database, id);
  if (!covered) return;
  delete values.status; // Saved with the others, it would pass for a new alert.
  updateRow(database, 'Corvanta.Student', id, { status: covered.status, recent_status_time: covered.created });
}

function resolveAlerts(database: Database, resident: number, kind?: string) {
  for (const { id, status } of openAlerts(database, resident))
    if (!kind || status === kind) updateRow(database, 'Corvanta.AuditLog', id, { resolved: timestampOf() });
}

const openAlerts = (database: Database, resident: number) =>
  database.all(
    sql`SELECT id, status, created FROM ${tableOf('Corvanta.AuditLog')} WHERE student_id = ${resident} AND resolved IS NULL ORDER BY id DESC`,
  );
