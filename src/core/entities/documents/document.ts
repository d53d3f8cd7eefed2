import { entity, file, flag, image, json, longText, many, number, one, text, type Row } from '../../../lib/entity';

/**
 * A form that is answered slide by slide, or one version of it. A version names its document in `instance_id` and has a content area
 * of its own; the document holds that of its current version.
 */
export const Document = entity({
  display: 'name',
  fields: {
    name: text({ required: true, length: [1, 255], tip: 'The name of the Safety Document' }),
    description: longText({ tip: 'A general description for the document', controlOptions: { maxlength: 1024 } }),
    icon: image({ tip: 'The image that will be used when displaying the document types' }),
    entity_name: text({
      tip: 'The kind of record that the document is filled in for, such as RoomChange. Only a screen for that kind offers it.',
    }),
    content_area_id: { ...one('Core.ContentArea', { far: false, control: false, keeps: 'documents use it' }), initial: 0 },
    starting_slide: number({ control: false }),
    thankyou_slide: number({ control: false }),
    instance_id: one('Core.Document', { far: 'versions', expand: 'instance_id', control: false }),
    versions: many('Core.Document', { far: 'instance_id', control: false }),
    version: number({ initial: 0, control: false }),
    published: flag({ initial: 0, control: false }),
    is_active: flag({ initial: 1, control: false }),
    tabular_pdf: flag({
      initial: 0,
      label: 'Tabulate PDF Submission',
      tip: 'Tabulate the submission results when generating the PDF for this document',
    }),
    include_score: flag({ initial: 0, label: 'Include Score', tip: "Write a submission's score into its PDF" }),
    email: text({ pattern: 'email', tip: 'The email to send the form data to upon the document submission' }),
    auto_response_email: flag({ initial: 0, on: 'edit', label: 'Auto Response Email', tip: 'Add an auto response email to this document' }),
    email_id: number({ among: 'Core.Email', on: 'edit', label: 'Response', tip: 'The email that is sent as the auto response' }),
    /** These two hold the page tile of a question. */
    email_question: number({ on: 'edit', tip: 'The question whose answer receives the auto response' }),
    prefix_name: text({ on: 'edit', tip: "The beginning of the name of a submission's file" }),
    prefix_question: number({ on: 'edit', tip: "The question whose answer begins the name of a submission's file" }),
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
  // Versions stand in the same table, and are no documents of their kind.
  local: { customSync: true, customFilters: { entity_name: 'entity_name = ? AND NOT coalesce(instance_id, 0)' } },
  admin: {
    columns: ['name', 'entity_name'],
    filters: ['name'],
    expand: ['icon'],
    row: ['name', 'description'],
    legends: { email: 'Email Settings', prefix_name: 'File Name Settings', trello_board_name: 'Trello create card settings' },
    editCancel: false,
    extension: () => import('../../documents/administration/extension'),
  },
});
