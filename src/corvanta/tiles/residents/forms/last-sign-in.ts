/*
 * Looks up a resident's newest submission among the check-in forms and opens it in a lightbox, or
 * says that there is none. The forms are loaded first, since their content areas narrow the search
 * and the matching form lends the view its title.
 */
import '../../../late-definitions';
import { listOf, pagedListOf } from '../../../../lib/data';
import { formatDate } from '../../../../lib/dates';
import { compareIds } from '../../../../lib/entity';
import { LightboxRegion, showMessage } from '../../../../lib/views';
import type { Resident } from '../given';

/** Shows the form that a resident has signed last, in front of the list. It need not be the one that they would sign today. */
export async function showLastSignIn(resident: Resident) {
  // The third import is awaited for its effects alone: its result is not taken.
  const [forms, { SubmissionView }] = await Promise.all([
    listOf('Corvanta.CheckInForm').fetch(),
    import('../../../../lib/admin/submissions'),
    import('../../../../core/late'),
  ]);
  const where = { content_area_id: forms.models.map(form => form.get('content_area_id')), entity_id: resident.id };
  // Highest id first and one to a page, so the first record is the newest. Without forms there is
  // no area to search by.
  const found = await pagedListOf('Core.Submission', { pageSize: 1 }).fetch(
    { where, matchesNothing: !forms.length, sort: 'CoreSubmission.id', direction: 'DESC' },
    { from: 'server' },
  );
  const last = found.at(0);
  if (!last) return showMessage('message', `No signed form is kept for ${resident.displayText}.`);

  // The search was limited to these forms' areas, so one of them matches.
  const form = forms.models.find(one => compareIds(one.get('content_area_id'), last.get('content_area_id')))!;
  const about = `${resident.displayText}, ${formatDate(last.get('created'), 'DD-MM-YYYY HH:mm')}`;
  const view = new SubmissionView({ id: last.id!, title: form.displayText, about, back: LightboxRegion.close });
  LightboxRegion.show(view, { label: 'Last sign-in', width: '90%', maxWidth: 640, closeButton: false });
}
