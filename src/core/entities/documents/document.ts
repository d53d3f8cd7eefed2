import { entity, file, flag, image, json, longText, many, number, one, text, type Row } from '../../../lib/entity';

/**
 * A form that is answered slide by slide, or one version of it. A version names its document in `instance_id` and has a content area
 * of its own; the document holds that of its current version.
 */
export const Document = entity({
  display: 'name',
  fields: {
    name: text({ required: true, length: [1, 255] }),
    description: longText(),
    icon: image(),
    /** The kind of record that it is filled in for. */
    entity_name: text(),
    content_area_id: number({ initial: 0, control: false }),
    starting_slide: number({ control: false }),
    thankyou_slide: number({ control: false }),
    instance_id: one('Core.Document', { far: 'versions', expand: 'instance_id', control: false }),
    versions: many('Core.Document', { far: 'instance_id', control: false }),
    version: number({ initial: 0, control: false }),
    published: flag({ initial: 0, control: false }),
    is_active: flag({ initial: 1, control: false }),
    include_score: flag({ initial: 0 }),
    tabular_pdf: flag({ initial: 0 }),
    email: text({ pattern: 'email' }),
    auto_response_email: flag({ initial: 0 }),
    email_id: number({ among: 'Core.Email' }),
    /** The page tile of the question whose answer receives the automatic reply. */
    email_question: number(),
    prefix_name: text(),
    /** The page tile of the question whose answer begins the name of a submission's file. */
    prefix_question: number(),
    trello_board_name: text(),
    trello_list_name: text(),
    /** The PDF of a published version, by its address or as a stored file. */
    url: text({ control: false }),
    file: file({ control: false }),
    /** Of a version: its slides in their order, each with its `html`, its logics and its `_slide_questions`. */
    _slides: json<Row[]>({ computed: true, expand: 'slides' }),
    /** Of a version: the page tiles of its questions, each with `_tile_type_id` and `_question`. */
    _questions: json<Row[]>({ computed: true, expand: 'questions' }),
  },
  access: {
    read: [
      {
        published: [
          'name',
          'description',
          'icon',
          'entity_name',
          'content_area_id',
          'instance_id',
          'versions',
          'version',
          'published',
          'is_active',
          '_slides',
          '_questions',
        ],
      },
    ],
  },
  local: { customSync: true },
  admin: { columns: ['name', 'entity_name'], filters: ['name'] },
});
