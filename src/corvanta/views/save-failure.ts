import { Refused } from '../../lib/data';
import { getLogger } from '../../lib/log';
import { showMessage } from '../../lib/views';

/** For the save of a person: an e-mail address that is taken is what usually stands in the way. */
export function saveFailure(problem: unknown) {
  const errors = problem instanceof Refused && problem.answer.errors || {};
  const ofMember = errors.member_id_email ?? errors['member_id.email'];
  if (errors.email) return showMessage('error', [errors.email].flat().join(','));
  if (ofMember) return showMessage('error', [ofMember].flat()[0]);
  getLogger('VESKA.Corvanta').error('A save failed', problem);
  showMessage('error', 'Saving unexpectedly failed');
}
