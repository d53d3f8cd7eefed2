import { entity, longText, number, one, text } from '../../../lib/entity';

/** One answer within a submission. */
export const SubmissionData = entity({
  display: 'question_name',
  fields: {
    content_area_id: number({ label: 'Content area id' }),
    data: longText(),
    page_tile_id: number({ label: 'Page tile id' }),
    tile_type_id: number({ label: 'Tile type id' }),
    slide_id: number({ label: 'Slide id' }),
    question_name: text(),
    score: number(),
    foreign_id: number({ label: 'Foreign id' }),
    foreign_type: text(),
    submission_id: one('Core.Submission', { control: false }),
  },
  local: {},
  admin: { columns: ['question_name', 'score', 'submission_id'], editCancel: false },
});
