import { recordOf, unlessMissing, vent, type RecordOf } from '../../lib/data';
import type { Id } from '../../lib/entity';
import { session } from '../../lib/session';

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
  // Whoever may read those of others, as administrators do, wants their own too.
  const user_id = session.user.id || null;
  const found = await recordOf('Core.Submission').fetch({ where: { content_area_id: contentAreaId, user_id }, params: { expand: 'all' } });
  return found.isNew() ? found.set({ user_id, _submission_datas: [] }) : found;
}
