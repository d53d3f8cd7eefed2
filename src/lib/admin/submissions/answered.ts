import { pagedListOf, Refused, type AnyRecord } from '../../data';
import { countOf, inUseText, type Id } from '../../entity';

/** Refuses to delete a document or form that has submissions: they are read and exported through it alone. Not every server does. */
export async function refuseAnswered(form: AnyRecord, content_area_id: readonly Id[]) {
  const submissions = pagedListOf('Core.Submission', { pageSize: 1 });
  const { totalRecords } = (await submissions.fetch({ where: { content_area_id }, matchesNothing: !content_area_id.length })).state;
  const reason = `it has ${countOf(totalRecords, submissions.entity)}`;
  if (totalRecords) throw new Refused(409, { message: inUseText(form.entity, form.displayText, reason) });
}
