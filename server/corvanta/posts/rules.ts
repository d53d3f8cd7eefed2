import { featureImageProblem } from '../../../src/corvanta/values';
import { entityOf } from '../../../src/lib/entity';
import { Problem } from '../../problem';
import { storedRow, type Caller, type Change, type RulesByEntity } from '../../records';
import { never, sql } from '../../sql';
import { daysAgo, when } from '../conditions';
import { announce } from '../notifications';
import { publishedTo } from '../scopes';
import { aimAtProperties, stampCreator } from '../publishing';

export const postRules: RulesByEntity = {
  'Corvanta.Post': {
    filters: {
      student_session_posts: (value, { person }) =>
        when(() => (person?.resident ? publishedTo(person.resident, 'Corvanta.Post') : never))(value),
      ended_last_30: when(() => sql`coalesce(CASE WHEN is_scheduled = 1 THEN end_date END, modified) >= ${daysAgo(30)}`),
    },
    beforeSave(change, caller) {
      stampCreator(change, caller);
      refuseLargeImage(change, caller);
    },
    afterSave(change, caller) {
      aimAtProperties('Corvanta.Post', change, caller);
      announce(caller, 'Corvanta.Post', change.id);
    },
  },
};

/** By the size that was measured here, not the one that was claimed. */
function refuseLargeImage({ values: { feature_image }, before }: Change, { database }: Caller) {
  if (!feature_image || feature_image === before?.feature_image) return;
  const problem = featureImageProblem({ _feature_image: storedRow(database, entityOf('Core.Image'), feature_image) });
  if (problem) throw new Problem(422, problem, { errors: { feature_image: problem } });
}
