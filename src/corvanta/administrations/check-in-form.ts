import type { AdminExtension, Administration } from '../../lib/admin';
import { exportSubmissions, SubmissionList, SubmissionView } from '../../lib/admin/submissions';
import { listOf, recordOf, type RecordOf } from '../../lib/data';
import { castId, type Id, type Row } from '../../lib/entity';
import { reportFailure } from '../../lib/views';

type CheckInForm = RecordOf<'Corvanta.CheckInForm'>;
type Placement = RecordOf<'Core.PageTile'>;

const questionOf = (placement: Placement) => placement.question as Row | undefined;

export default {
  start: ({ tile }) => void tile.on('trigger:showCheckInFormSubmissions', (id: Id) => tile.navigate(`submissions/${id}`)),

  routes: { 'submissions/:id': getCheckInFormSubmissions, 'submission_datas/:id': viewCheckInFormSubmission },

  rowCommands: [
    { label: 'View Submissions', href: ({ id }, { tile }) => tile.href(`submissions/${id}`) },
    { label: 'Edit Questions', href: ({ id }) => `/admin/corvanta/corvantacheckinform/edit_check_in_form_content/${id}` },
  ],

  fields: form => ({
    email_question: {
      control: 'ComboBox',
      options: questionsOf(form),
      optionsFilter: (placement: Placement) => questionOf(placement)?.validation === 'EMAIL',
      optionField: (placement: Placement) => questionOf(placement)?.name,
    },
  }),
} satisfies AdminExtension<CheckInForm>;

/** For each administration, the form whose submissions it has listed last. */
const listed = new WeakMap<Administration, CheckInForm>();

async function getCheckInFormSubmissions(admin: Administration, { id }: Row) {
  const form = await recordOf('Corvanta.CheckInForm', { id: castId(id) }).fetch({ params: { expand: 'all' } });
  listed.set(admin, form);
  return new SubmissionList({
    tile: admin.tile,
    title: 'Check In Form Submissions',
    about: form.displayText,
    areas: [form.get('content_area_id') ?? 0],
    routeOf: submission => `submission_datas/${submission}`,
    exportCsv: ids => exportSubmissions('/feature/corvanta/corvantacheckinform/exportToCsv/', { id, name: form.displayText }, ids),
    back: () => admin.showList(),
  });
}

function viewCheckInFormSubmission(admin: Administration, { id }: Row) {
  const form = listed.get(admin);
  const back = () => admin.go(form ? `submissions/${form.id}` : '');
  return new SubmissionView({ id: castId(id), title: 'Check In Form Submission Data', about: form?.displayText, back });
}

/** Empty at first: the form does not wait for it. */
function questionsOf(form: CheckInForm) {
  const questions = listOf('Core.PageTile');
  const content_area_id = form.get('content_area_id');
  const params = { displayType: 'childrenFlat', CorePageTileType_question: 1, CorePageTileType_tile: 1 };
  if (content_area_id) questions.fetch({ where: { content_area_id }, expand: ['tile_type_id'], params }).catch(reportFailure);
  return questions;
}
