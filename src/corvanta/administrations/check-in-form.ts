import type { AdminExtension } from '../../lib/admin';
import { listOf, type RecordOf } from '../../lib/data';
import type { Row } from '../../lib/entity';
import { reportFailure } from '../../lib/views';

type CheckInForm = RecordOf<'Corvanta.CheckInForm'>;
type Placement = RecordOf<'Core.PageTile'>;

const questionOf = (placement: Placement) => placement.question as Row | undefined;

export default {
  rowCommands: [{ label: 'Edit Questions', href: ({ id }) => `/admin/corvanta/corvantacheckinform/edit_check_in_form_content/${id}` }],

  fields: form => ({
    email_question: {
      control: 'ComboBox',
      options: questionsOf(form),
      optionsFilter: (placement: Placement) => questionOf(placement)?.validation === 'EMAIL',
      optionField: (placement: Placement) => questionOf(placement)?.name,
    },
  }),
} satisfies AdminExtension<CheckInForm>;

/** Empty at first: the form does not wait for it. */
function questionsOf(form: CheckInForm) {
  const questions = listOf('Core.PageTile');
  const content_area_id = form.get('content_area_id');
  const params = { displayType: 'childrenFlat', CorePageTileType_question: 1, CorePageTileType_tile: 1 };
  if (content_area_id) questions.fetch({ where: { content_area_id }, expand: ['tile_type_id'], params }).catch(reportFailure);
  return questions;
}
