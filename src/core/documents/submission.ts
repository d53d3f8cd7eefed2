import { recordOf, unlessMissing, vent, type RecordOf } from '../../lib/data';
import type { Id } from '../../lib/entity';

let cached: { contentAreaId: string; submission: Promise<RecordOf<'Core.Submission'>> } | undefined;

/** The submission of the document that is being answered; a new one when there is none yet. `force` asks the server again. */
export function getDocumentSubmission(contentAreaId: Id, { force = false, reset = false } = {}) {
  const known = !reset && cached?.contentAreaId === String(contentAreaId) ? cached.submission : undefined;
  if (known && !force) return known;
  const submission = load(contentAreaId, known);
  cached = { contentAreaId: String(contentAreaId), submission };
  // A failure is the caller's to report, and is not kept.
  submission.catch(() => cached?.submission === submission && forgetDocumentSubmission());
  return submission;
}

const forgetDocumentSubmission = () => {
  cached = undefined;
};
vent.on('trigger:logout:after', forgetDocumentSubmission);

async function load(contentAreaId: Id, known?: Promise<RecordOf<'Core.Submission'>>) {
  const [submission] = await Promise.all([known, import('../late')]);
  const present = submission?.id && (await submission.fetch().catch(unlessMissing));
  if (present) return present;
  const found = await recordOf('Core.Submission').fetch({ where: { content_area_id: contentAreaId } });
  // The answers of a stored one have not come with it: an empty list would say that it has none.
  return found.isNew() ? found.set({ _submission_datas: [] }) : found;
}
