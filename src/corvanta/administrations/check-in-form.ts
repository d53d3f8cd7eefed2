/*
 * Extends the administration of check-in forms with screens for their submissions, a choice of
 * email question and a guard on deletion. A form is tied to its submissions and questions by its
 * content area. The list screen remembers the form it has fetched, because the address of a single
 * submission names only the submission, and its screen needs the form for its heading and its way
 * back.
 */
import '../late-definitions';
import { asksForEmail, questionChoices, questionsOf } from '../../core/questions/choices';
import type { AdminExtension, Administration } from '../../lib/admin';
import { exportSubmissions, refuseAnswered, SubmissionList, SubmissionView } from '../../lib/admin/submissions';
import { recordAt, recordOf, type RecordOf } from '../../lib/data';
import { castId, type Id, type Row } from '../../lib/entity';

type CheckInForm = RecordOf<'Corvanta.CheckInForm'>;

export default {
  // Leads to the same route as the row command, for whoever raises the trigger with a form's id.
  start: ({ tile }) => void tile.on('trigger:showCheckInFormSubmissions', (id: Id) => tile.navigate(`submissions/${id}`)),

  routes: { 'submissions/:id': getCheckInFormSubmissions, 'submission_datas/:id': viewCheckInFormSubmission },

  rowCommands: [
    { label: 'View Submissions', href: ({ id }, { tile }) => tile.href(`submissions/${id}`) },
    { label: 'Edit Questions', href: ({ id }) => `/admin/corvanta/corvantacheckinform/edit_check_in_form_content/${id}` },
  ],

  fields: form => ({
    email_question: questionChoices(questionsOf(form.get('content_area_id')), asksForEmail),
  }),

  // The forms are checked one after another, and the first refusal rejects the whole call.
  async beforeDelete(forms) {
    for (const { id } of forms) {
      // Fetched by id, so the check does not depend on which fields the given record has loaded.
      const form = await recordOf('Corvanta.CheckInForm', { id }).fetch();
      const area = form.get('content_area_id');
      // A form without a content area is checked with an empty list.
      await refuseAnswered(form, area ? [area] : []);
    }
  },
} satisfies AdminExtension<CheckInForm>;

/** For each administration, the form whose submissions it has listed last. */
const listed = new WeakMap<Administration, CheckInForm>();

async function getCheckInFormSubmissions(admin: Administration, { id }: Row) {
  const form = await recordAt('Corvanta.CheckInForm', id).fetch({ params: { expand: 'all' } });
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
  // Undefined if no list was opened before in this administration; the heading then lacks a name
  // and the way back leads to the empty route.
  const form = listed.get(admin);
  const back = () => admin.go(form ? `submissions/${form.id}` : '');
  return new SubmissionView({ id: castId(id), title: 'Check In Form Submission Data', about: form?.displayText, back });
}
