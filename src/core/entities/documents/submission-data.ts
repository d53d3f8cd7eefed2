import { entity, json, number, one, text, validators } from '../../../lib/entity';

/** For relations to what was asked: the answer holds copies, since it outlives its question. */
const asAsked = { snapshot: true, far: false, control: 'TextField' } as const;

/** One answer within a submission. */
export const SubmissionData = entity({
  plural: 'Submission Data',
  display: 'question_name',
  fields: {
    content_area_id: number({ label: 'Content area id' }),
    data: json<unknown>({
      control: 'TextArea',
      // An answer may be a plain text. What begins like an object or a list is meant as one.
      rules: [(value, about) => typeof value === 'string' && /^\s*[[{]/.test(value) && validators.jsonText(value, about)],
    }),
    page_tile_id: one('Core.PageTile', { ...asAsked, label: 'Page tile id', expand: 'page_tile_id' }),
    tile_type_id: one('Core.TileType', { ...asAsked, label: 'Tile type id', expand: 'tile_type_id' }),
    slide_id: number({ label: 'Slide id' }),
    question_name: text(),
    score: number(),
    foreign_id: number({ label: 'Foreign id' }),
    foreign_type: text(),
    submission_id: one('Core.Submission', { control: false }),
  },
  local: {},
  admin: {
    filters: ['question_name', 'submission_id'],
    columns: ['question_name', 'score', 'submission_id'],
    formExpand: [],
    toldApartBy: ['submission_id'],
    editCancel: false,
  },
});
