import type { Database } from '../../database';
import type { EntityRules } from '../../records';
import { sql, tableOf } from '../../sql';

const submissions = () => tableOf('Core.Submission');

/** A submission's score is the sum of its answers', unless an administrator has given it another. Decimals are rounded: 0.1 and 0.2 are 0.3. */
export const scoreRules: EntityRules = {
  computed: {
    score: () => sql`coalesce(${submissions()}.score, (
      SELECT round(sum(score), 2) FROM ${tableOf('Core.SubmissionData')} WHERE submission_id = ${submissions()}.id))`,
  },
};

/** Once an answer gets another score, the sum counts again. The stored score may only have come back with a save, as it was read. */
export const answerScoreRules: EntityRules = {
  afterSave({ values, before }, { database }) {
    if ('score' in values && values.score !== (before?.score ?? null)) forgetScore(database, values.submission_id ?? before?.submission_id);
  },
  afterDelete: ({ score, submission_id }, { database }) => score && forgetScore(database, submission_id),
};

const forgetScore = (database: Database, submission: number) =>
  database.run(sql`UPDATE ${submissions()} SET score = NULL WHERE id = ${submission}`);
