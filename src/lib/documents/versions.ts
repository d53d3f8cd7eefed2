import type { RecordOf } from '../data';
import { compareIds, type Id, type Row } from '../entity';

export type Document = RecordOf<'Core.Document'>;
export type Submission = RecordOf<'Core.Submission'>;
export type Answer = RecordOf<'Core.SubmissionData'>;

export const versionsOf = (document: Document) => document.related('versions')?.models ?? [];

/** The version that has this content area. That of the document itself names its current version. */
export const versionWith = (document: Document, area: Id | null) =>
  versionsOf(document).find(version => compareIds(version.get('content_area_id'), area));

/** The page tiles of a version's questions. */
export const questionsOf = (version?: Document): Row[] => version?.get('_questions') ?? [];

/** The question that an answer belongs to. A stored answer carries a copy of its page tile; one made on this device may not. */
export function askedIn(document: Document, answer: Answer): Row {
  const id = answer.get('page_tile_id');
  const known = versionsOf(document)
    .flatMap(questionsOf)
    .find(question => compareIds(question.id, id));
  const { _page_tile_id, _tile_type_id } = answer.attributes;
  return known ?? { id, ...(_page_tile_id?.attributes ?? _page_tile_id), _tile_type_id: _tile_type_id?.attributes ?? _tile_type_id };
}

/** What a submission answers to a question, also where an older version of the document asked it. */
export const answerIn = (submission: Submission, question: Row, document: Document) =>
  submission.related('submission_datas')?.models.find(answer => compareIds(instanceOf(askedIn(document, answer)), instanceOf(question)));

/** The same for a question in every version. */
const instanceOf = ({ instance_id, id }: Row) => Number(instance_id) || id;
