import { entity, flag, json, many, number, one, text } from '../../../lib/entity';

/** One person's answers to the questions of a content area. */
export const Submission = entity({
  display: 'user_id',
  fields: {
    session_id: text({ label: 'Session id' }),
    slide: number(),
    slide_history: json<unknown[]>({ controlOptions: { readonly: true } }),
    finished: flag({ initial: 0 }),
    score: number(),
    filename: text(),
    latitude: number({ tip: '-999 when no position was recorded' }),
    longitude: number({ tip: '-999 when no position was recorded' }),
    progress: number(),
    foreign_id: number({ label: 'Foreign id' }),
    foreign_type: text(),
    entity: text(),
    submission_datas: many('Core.SubmissionData', { owned: true, label: 'Answers' }),
    linked_submissions: many('Core.Submission', { far: 'submissions' }),
    submissions: many('Core.Submission', { far: 'linked_submissions' }),
    content_area_id: one('Core.ContentArea'),
    user_id: one('Core.User', { expand: 'user_id' }),
  },
  access: { read: ['self'], write: { self: 'all' } },
  local: { offline: true, sequence: 80, pull: { expand: 'all' }, customSync: true },
  admin: {
    columns: ['user_id', 'content_area_id', 'finished', 'score'],
    filters: ['content_area_id', 'user_id', 'finished'],
    form: [
      'session_id', 'user_id', 'slide_history', 'finished', 'score', 'filename', 'latitude', 'longitude', 'progress',
      'foreign_id', 'foreign_type', 'entity', 'content_area_id',
    ],
    editCancel: false,
  },
});
