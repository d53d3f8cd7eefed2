/*
 * Decides which posts the two filters find and what surrounds the saving of a post. Before a save
 * the creator is stamped, properties of others are refused, and only then may a reminder pass to
 * its event's author, which overwrites that stamp. After it, when the post has an id, it is aimed
 * at properties and announced.
 */
import { featureImageProblem } from '../../../src/corvanta/values';
import { faultAt } from '../../problem';
import { storedRow, storedValue, type Caller, type Change, type RulesByEntity } from '../../records';
import { never, sql } from '../../sql';
import { daysAgo, when } from '../conditions';
import { announce } from '../notifications';
import { publishedTo } from '../scopes';
import { aimAtProperties, respectOthersProperties, stampCreator } from '../publishing';

export const postRules: RulesByEntity = {
  'Corvanta.Post': {
    filters: {
      student_session_posts: (value, { person }) =>
        when(() => (person?.resident ? publishedTo(person.resident, 'Corvanta.Post') : never))(value),
      ended_last_30: when(() => sql`coalesce(CASE WHEN is_scheduled = 1 THEN end_date END, modified) >= ${daysAgo(30)}`),
    },
    beforeSave(change, caller) {
      stampCreator(change, caller);
      respectOthersProperties('Corvanta.Post', change, caller);
      leaveReminderToAuthor(change, caller);
      refuseLargeImage(change, caller);
    },
    afterSave(change, caller) {
      aimAtProperties('Corvanta.Post', change, caller);
      announce(caller, 'Corvanta.Post', change);
    },
  },
};

/** An event's reminder belongs to whoever made the event, also when head office has published it: they must be able to move and delete both. */
function leaveReminderToAuthor({ before, values }: Change, { database }: Caller) {
  const namesOnlyEvent = !before && values.event_id && !['propertys', 'portfolios', 'students'].some(key => values[key]?.length);
  // Stays empty for an event without a staff creator, so the stamped creator then remains.
  const author = namesOnlyEvent && storedValue(database, 'Corvanta.Event', values.event_id, 'pelbrook_staff_id');
  if (author) Object.assign(values, { corporate_manager_id: null, pelbrook_staff_id: author });
}

/** By the size that was measured here, not the one that was claimed. */
function refuseLargeImage({ values: { feature_image }, before }: Change, { database }: Caller) {
  // An unchanged image is not judged again, so other fields can be saved without it.
  if (!feature_image || feature_image === before?.feature_image) return;
  const problem = featureImageProblem({ _feature_image: storedRow(database, 'Core.Image', feature_image) });
  if (problem) throw faultAt('feature_image', problem);
}
