import '../../../late-definitions';
import { pagedListOf, recordOf } from '../../../../lib/data';
import { formatDate } from '../../../../lib/dates';
import type { Id } from '../../../../lib/entity';
import { LightboxRegion, showMessage } from '../../../../lib/views';
import type { Resident } from '../given';

/** Shows the form that a resident has signed last, in front of the list. */
export async function showLastSignIn(resident: Resident, formId: Id) {
  const [form, { SubmissionView }] = await Promise.all([
    recordOf('Corvanta.CheckInForm', { id: formId }).fetch(),
    import('../../../../lib/admin/submissions'),
    import('../../../../core/late'),
  ]);
  const where = { content_area_id: form.get('content_area_id') ?? 0, entity_id: resident.id };
  const found = await pagedListOf('Core.Submission', { pageSize: 1 }).fetch(
    { where, sort: 'CoreSubmission.id', direction: 'DESC' },
    { from: 'server' },
  );
  const last = found.at(0);
  if (!last) return showMessage('message', `No signed form is kept for ${resident.displayText}.`);

  const about = `${resident.displayText}, ${formatDate(last.get('created'), 'DD-MM-YYYY HH:mm')}`;
  const view = new SubmissionView({ id: last.id!, title: form.displayText, about, back: LightboxRegion.close });
  LightboxRegion.show(view, { label: 'Last sign-in', width: '90%', maxWidth: 640, closeButton: false });
}
