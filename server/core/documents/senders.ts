import { momentOf, timestampOf } from '../../../src/lib/entity';
import { faultAt, Problem } from '../../problem';
import type { EntityRules } from '../../records';
import { sql, tableOf } from '../../sql';

/** In bytes: three drawings on photos fit in. A longer document could be stored, but not read again. */
const longestSubmission = 24_000_000;

/** A submission is its sender's: only administrators give it to somebody else, or change what another person has finished. */
export const senderRules: EntityRules = {
  beforeSave({ values, before, sent }, caller) {
    if (!before) Object.assign(values, datesOf(sent.created));
    // The form of a content area lists its submissions: let go there, nobody could say any more what they answer.
    if (before?.content_area_id && values.content_area_id === null)
      throw faultAt('content_area_id', 'Submissions stay with what they answer. To remove one, delete it in the list of submissions.');
    if (!caller.person) return;
    const { user } = caller.person;
    if (caller.mayDoAnything) {
      if (!before) values.user_id ||= user;
      return;
    }
    if (before?.finished && before.user_id !== user) caller.refuse('change', 'Core.Submission');
    values.user_id = before ? before.user_id : user;
  },
  afterSave({ id }, { database, isRequest }) {
    const length = sql`SELECT total(octet_length(data)) FROM ${tableOf('Core.SubmissionData')} WHERE submission_id = ${id}`;
    if (isRequest && database.column(length)[0]! > longestSubmission)
      throw new Problem(413, 'These answers and drawings are too long to be kept in one document.');
  },
  beforeDelete({ finished, user_id }, caller) {
    if (caller.mayDoAnything || !caller.person) return;
    if (finished && user_id !== caller.person.user) caller.refuse('delete', 'Core.Submission');
  },
};

/** What waited for a connection bears the time at which it was finished, by the device's clock. Nothing comes from the future. */
function datesOf(given: unknown) {
  const [now, finished] = [new Date(), momentOf(given)];
  return { created: timestampOf(finished && finished < now ? finished : now), modified: timestampOf(now) };
}
