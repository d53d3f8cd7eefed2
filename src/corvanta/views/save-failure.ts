import { Refused } from '../../lib/data';
import { getLogger } from '../../lib/log';
import { showMessage } from '../../lib/views';

/** For the save of a person: an e-mail address that is taken is what usually stands in the way. */
export function saveFailure(problem: unknown) {
  showMessage('error', saveFailureText(problem));
}

export function saveFailureText(problem: unknown): string {
  const errors = (problem instanceof Refused && problem.answer.errors) || {};
  const ofMember = errors.member_id_email ?? errors['member_id.email'];
  if (errors.email) return [errors.email].flat().join(',');
  if (ofMember) return [ofMember].flat()[0];
  getLogger('VESKA.Corvanta').error('A save failed', problem);
  return 'Saving unexpectedly failed';
}

/** For the `catch` of a form's save: a refusal in the product's own words, and beneath them the server's, which may tell what to do about it. */
export function explainFailure(problem: unknown, words = saveFailureText): never {
  if (!(problem instanceof Refused)) throw problem;
  const message = [...new Set([words(problem), problem.message])].join('\n');
  throw new Refused(problem.status, { ...problem.answer, message });
}
