import { entity, flag, json, many, number, one, richText, text } from '../../../lib/entity';

/** One person's answers to the questions of a content area. */
export const Submission = entity({
  display: 'user_id',
  fields: {
    session_id: text({ label: 'Session id' }),
    user_id: one('Core.User', { expand: 'user_id' }),
    slide: number({ control: false }),
    slide_history: json<unknown[]>({ control: 'TextField', controlOptions: { readonly: true } }),
    finished: flag({ initial: 0 }),
    score: number(),
    filename: text(),
    latitude: number({ tip: '-999 when no position was recorded' }),
    longitude: number({ tip: '-999 when no position was recorded' }),
    progress: number(),
    foreign_id: number({ label: 'Foreign id' }),
    foreign_type: text(),
    entity: text(),
    entity_id: number({ label: 'Entity id', control: false }),
    plainhtml: richText({ computed: true, expand: 'plainhtml' }),
    submission_datas: many('Core.SubmissionData', { owned: true, control: false, onePer: 'page_tile_id', expand: 'all', label: 'Answers' }),
    linked_submissions: many('Core.Submission', { far: 'submissions', control: false }),
    submissions: many('Core.Submission', { far: 'linked_submissions', control: false }),
    content_area_id: one('Core.ContentArea', { keeps: 'submissions answer it' }),
  },
  access: { read: ['self'], write: { self: 'all' } },
  local: { offline: true, sequence: 80, pull: { expand: 'all' }, customSync: true, without: ['plainhtml'] },
  admin: {
    columns: ['id', 'user_id', 'content_area_id', 'finished', 'score'],
    toldApartBy: ['content_area_id', 'created'],
    filters: [
      'content_area_id',
      'user_id',
      { CoreSubmission_submission_data_id: one('Core.SubmissionData', { label: 'Answer' }) },
      'finished',
    ],
    formExpand: ['linked_submissions', 'submissions', 'content_area_id', 'user_id'],
    editCancel: false,
  },
});
