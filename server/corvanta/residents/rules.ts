import { isAlert, notificationTypes, residentStatusEnum } from '../../../src/corvanta/values';
import { dayOf, entityOf, momentOf, timestampOf } from '../../../src/lib/entity';
import { Problem } from '../../problem';
import { insertRow, keepReserved, rightsTo, updateRow, type Caller, type Change, type RulesByEntity } from '../../records';
import { allOf, anyOf, contains, sql, tableOf } from '../../sql';
import { idsIn, idsOf, isUnder18, when } from '../conditions';
import { markReceived } from '../notifications';
import { alertAboutPoorAnswer, alertAboutStatus } from './alerts';
import { guardianRules, keepGuardiansOf } from './guardians';

const { OK, UNKNOWN, WELFARE_ALERT } = residentStatusEnum;

const reserved = [
  'events',
  'student_events',
  'posts',
  'audit_logs',
  'notification_logs',
  'cyclical_welfare_responses',
  'synced_with_starrez',
  'longitude',
  'latitude',
];

export const residentRules: RulesByEntity = {
  'Corvanta.Student': {
    // Fellow attendees know of one another, but not who else was sent a notice or waits for a place.
    isPrivate: true,
    filters: {
      general_search: text => allOf(text.split(/\s+/).filter(Boolean).slice(0, 8).map(isKnownBy)),
      under_18: when(isUnder18),
      over_18: when(() => sql`NOT ${isUnder18()}`),
      signed_in_today: when(() => sql`date(last_checkin) = ${dayOf()}`),
      lease_start: day => sql`lease_start >= ${dayIn(day)}`,
      lease_end: day => sql`lease_end <= ${dayIn(day)}`,
      curfew_status: statuses => sql`status IN ${statuses.split('|')}`,
      // By the bookings that the caller may see: a resident does not learn who waits or was removed.
      event_id: {
        reads: ['student_events'],
        where: (ids, caller) => sql`id IN (
          SELECT student_id FROM ${tableOf('Corvanta.StudentEvent')}
         
          WHERE event_id IN ${idsIn(ids)} AND status IS NOT 'NOT_GOING' AND ${caller.reads('Corvanta.StudentEvent')})`,
      },
    },

    beforeSave(change, caller) {
      const { values, before } = change;
      keepReserved(reserved, change, caller);
      if (before && values.guardians) keepGuardiansOf(caller, before.id);
      if (before && rightsTo(caller, entityOf('Corvanta.Student'), before.id) !== 'all') keepOnlyAnswerToTap(change);
      const bringsItsTime = values.recent_status_time && values.recent_status_time !== before?.recent_status_time;
      if (isNewStatus(change) && !bringsItsTime) values.recent_status_time = timestampOf();
    },

    afterSave(change, caller) {
      const { id, values } = change;
      if (values.virtual_shoulder_tap_ack || values.virtual_shoulder_tap_response) markTapReceived(change, caller);
      if (values.status_changed) resolveAlerts(caller, id);
      if (isNewStatus(change) && isAlert(values.status)) raiseAlert(caller, id, values.status);
    },

    beforeDelete: ({ id }, caller) => keepGuardiansOf(caller, id),
  },

  'Corvanta.Guardian': guardianRules,

  'Corvanta.AuditLog': {
    goesWith: ['student_id'],
    // The residents screen sends a plain "status=Ok": it wants the entries that tell of anything else.
    filters: { status: (status, { parameters }) => (parameters.has('status') ? sql`status IS NOT ${status}` : sql`status = ${status}`) },
  },
  'Corvanta.Holiday': { goesWith: ['student_id'] },
  'Corvanta.NotificationLog': { goesWith: ['student_id'] },
  'Corvanta.CyclicalWelfareResponse': {
    goesWith: ['student_id'],
    afterSave({ values, before }, { server }) {
      if (!before && values.response === 'Poor' && values.student_id) alertAboutPoorAnswer(server, values.student_id);
    },
  },

  'Corvanta.CheckInForm': {
    beforeSave({ values, before }, { server }) {
      if (!before) values.content_area_id ||= server.records('Core.ContentArea').save({ name: values.check_in_form_name }).id;
    },
  },
};

const isNewStatus = ({ values, before }: Change) => values.status !== undefined && values.status !== (before?.status ?? null);

function isKnownBy(word: string) {
  const member = anyOf([sql`firstname`, sql`lastname`, sql`email`].map(value => contains(value, word)));
  return anyOf([
    sql`member_id IN ${idsOf('Core.Member', member)}`,
    contains(sql`room_number`, word),
    sql`university_id IN ${idsOf('Corvanta.University', contains(sql`name`, word))}`,
    sql`property_id IN ${idsOf('Corvanta.Property', contains(sql`name`, word))}`,
  ]);
}

function dayIn(text: string) {
  const moment = momentOf(text);
  if (!moment) throw new Problem(400, `"${text}" is not a date.`);
  return dayOf(moment);
}

/**
 * A resident's phone sends the whole record as it was loaded, perhaps days ago. Its status counts only as the answer to a welfare check:
 * a call for help always, "I am fine" only when it was asked for or concerns nothing but their welfare.
 */
function keepOnlyAnswerToTap({ values, before = {}, sent }: Change) {
  const { status, virtual_shoulder_tap_ack_time: answered } = values;
  delete values.status;
  delete values.virtual_shoulder_tap_time;
  if (!values.virtual_shoulder_tap_response || sent.password || sent._member_id?.password) return;

  const mayBeFine = before.virtual_shoulder_tap_time || [WELFARE_ALERT, UNKNOWN].includes(before.status);
  // Once staff have closed the check, the same call for help would come back with every change of the resident's name or picture.
  const isClosed = before.virtual_shoulder_tap_response && !before.virtual_shoulder_tap_ack && !before.virtual_shoulder_tap_time;
  if (status === WELFARE_ALERT && !(isClosed && sent._member_id)) {
    values.status = status;
  } else if (status === OK && mayBeFine && answered && answered !== before.virtual_shoulder_tap_ack_time) {
    Object.assign(values, { status, status_changed: 1, status_resolved: timestampOf(), virtual_shoulder_tap_time: null });
  }
}

function raiseAlert({ database, server }: Caller, resident: number, status: string) {
  insertRow(database, entityOf('Corvanta.AuditLog'), { student_id: resident, status });
  alertAboutStatus(server, resident, status);
}

/** Staff send these fields along too, but only the resident's own phone can have received anything. */
function markTapReceived({ id }: { id: number }, { database, person }: Caller) {
  if (person?.resident?.id === id) markReceived(database, id, notificationTypes.shoulderTap);
}

function resolveAlerts({ database }: Caller, resident: number) {
  const open = database.column(sql`SELECT id FROM ${tableOf('Corvanta.AuditLog')} WHERE student_id = ${resident} AND resolved IS NULL`);
  for (const id of open) updateRow(database, entityOf('Corvanta.AuditLog'), id, { resolved: timestampOf() });
}
