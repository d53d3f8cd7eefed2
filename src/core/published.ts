// What hosting pages and the operator's other features call on `VESKA.Core`, beside what stands in feature.ts.
import type { RecordOf } from '../lib/data';
import type { Id } from '../lib/entity';
import * as documents from './documents/submission';

export * from './values';

/** Calls back with the submission of the document in a content area. */
export async function getDocumentSubmission(
  callback: (submission: RecordOf<'Core.Submission'>) => void,
  contentAreaId: Id,
  force?: boolean,
  reset?: boolean,
) {
  callback(await documents.getDocumentSubmission(contentAreaId, { force, reset }));
}
