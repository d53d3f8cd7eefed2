/*
 * Holds the filters and hooks that apply when residents, and the records that hang on them, are
 * listed, saved or deleted. Saving a resident works in two halves: before the write the values are
 * cut down to what the caller may set and the status is settled, and after it the audit log, the
 * alerts and the StarRez mark follow from what was stored. The second half reads the status that
 * the first has left in the values, so a status that is not new must be gone by then.
 */
import { isAlert, notificationTypes } from '../../../src/corvanta/values';
import { dayOf, entityOf, momentOf } from '../../../src/lib/entity';
import { refuseWhileAnswered } from '../../core/documents';
import type { Row } from '../../database';
import { Problem } from '../../problem';
import { idsIn, keepReserved, storedRow, type Caller, type RulesByEntity } from '../../records';
import { allOf, anyOf, contains, sql, tableOf } from '../../sql';
import { idsOf, isUnder18, when } from '../conditions';
import { keepPayments } from '../events/bookings/removal';
import { keepPastPlaces } from '../events/reports';
import { markReceived } from '../notifications';
import { alertAboutPoorAnswer, alertAboutStatus } from './alerts';
import { guardianRules, keepGuardiansOf } from './guardians';
import { refuseStarrez } from './rights';
import { releaseFromStarrez } from './starrez';
import { followStatus, settleStatus } from './status';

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
      // Each word must match, but each may match something different. At most eight words are
      // used, which bounds the size of the query.
      general_search: text => allOf(text.split(/\s+/).filter(Boolean).slice(0, 8).map(isKnownBy)),
      under_18: when(isUnder18),
      over_18: when(() => sql`NOT ${isUnder18()}`),
      signed_in_today: when(() => sql`date(last_checkin) = ${dayOf()}`),
      // The day itself counts: 2027-02-06 finds a lease that starts on that date.
      lease_start: day => sql`lease_start >= ${dayIn(day)}`,
      lease_end: day => sql`lease_end <= ${dayIn(day)}`,
      // Several statuses come in one text, separated by a bar: "Late|Curfew Breach" finds both.
      curfew_status: statuses => sql`status IN ${statuses.split('|')}`,
      // By the bookings that the caller may see: a resident does not learn who waits or was removed.
      event_id: {
        reads: ['student_events'],
        // IS NOT also keeps bookings whose status is null, which a plain inequality would drop.
        where: (ids, caller) => sql`id IN (
          SELECT student_id FROM ${tableOf('Corvanta.StudentEvent')}
          WHERE event_id IN ${idsIn(ids)} AND status IS NOT 'NOT_GOING' AND ${caller.reads('Corvanta.StudentEvent')})`,
      },
    },

    beforeSave(change, caller) {
      const { values, before } = change;
      keepReserved(reserved, change, caller);
      keepPayments(change, caller);
      if (before && values.guardians) keepGuardiansOf(caller, before.id);
      settleStatus(change, caller);
    },

    afterSave(change, caller) {
      const { id, values, before } = change;
      // An undefined value was not sent and so is no change. For a new resident there is no row
      // before, and nothing counts as changed.
      const isOther = (key: string) => before && values[key] !== undefined && values[key] !== before[key];
      // Runs after the write because the release looks at the property now stored: the mark goes
      // only if that one does not sync.
      if (isOther('property_id')) releaseFromStarrez(caller.database, sql`id = ${id}`);
      const isElsewhere = isOther('property_id') || isOther('room_number');
      // Staff hear again of a standing alert when the resident has moved, as the first message may
      // name the old place. A status still in the values is left to followStatus, which would
      // otherwise send a second message.
      if (isElsewhere && isAlert(before?.status) && values.status === undefined)
        alertAboutStatus(caller.server, id, before!.status, before!.property_id);
      if (values.virtual_shoulder_tap_ack || values.virtual_shoulder_tap_response) markTapReceived(change, caller);
      followStatus(change, caller);
    },

    beforeDelete(resident, caller) {
      if (!caller.mayDoAnything) refuseStarrez(resident);
      keepGuardiansOf(caller, resident.id);
      keepPastPlaces(caller.database, resident.id);
    },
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
    // No id was sent, yet a stored row was found, and it has the same resident and response.
    beforeSave({ values, before, sent }, caller) {
      // A new answer comes again, as its response was lost.
      const isRepeated = !sent.id && before?.student_id === values.student_id && before?.response === values.response;
      if (before && !isRepeated) refuseRewriting(before, caller);
    },
    beforeDelete: refuseRewriting,
    afterSave({ values, before }, { server }) {
      // A repeated answer has a row before it, so staff are not told twice.
      if (!before && values.response === 'Poor' && values.student_id) alertAboutPoorAnswer(server, values.student_id);
    },
  },

  'Corvanta.CheckInForm': {
    beforeSave({ values, before }, { server }) {
      // A new form gets a content area of its own name unless it brings one.
      if (!before) values.content_area_id ||= server.records('Core.ContentArea').save({ name: values.check_in_form_name }).id;
    },
    beforeDelete({ id, check_in_form_name, content_area_id }, { server }) {
      const isInUse = server.records('Corvanta.ResidentsTile').count({ sign_in_form_id: id });
      if (isInUse) throw new Problem(409, `${check_in_form_name} cannot be deleted while residents sign in with it.`);
      refuseWhileAnswered(server.database, check_in_form_name, sql`${content_area_id}`);
    },
  },
};

function isKnownBy(word: string) {
  // A Chinese name is written in one word, and begins with the family.
  const member = contains(sql`concat_ws(' ', firstname, lastname, email, lastname || firstname)`, word);
  // One word may match any of these, so "obrien b11" finds a resident by name and room together.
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
  // Brings the date into the form that dayOf gives, so that it compares with the stored days.
  return dayOf(moment);
}

/** Staff send these fields along too, but only the resident's own phone can have received anything. */
function markTapReceived({ id }: { id: number }, { database, person }: Caller) {
  if (person?.resident?.id === id) markReceived(database, id, notificationTypes.shoulderTap);
}

/** An answer is what the resident said then. It goes only with the resident, or by an administrator's hand. */
function refuseRewriting({ student_id }: Row, caller: Caller) {
  const entity = entityOf('Corvanta.Student');
  // When the resident is no longer stored, there is nobody left whose answer must be kept, and the
  // refusal does not apply.
  if (!caller.mayDoAnything && storedRow(caller.database, entity, student_id)) {
    throw new Problem(403, 'An answer that has been sent cannot be changed or deleted.');
  }
}
