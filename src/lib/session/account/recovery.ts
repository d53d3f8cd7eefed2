import { config } from '../../config';
import { recordOf, Refused, type AnyRecord } from '../../data';
import { showMessage } from '../../views';
import { sendAsVisitor } from './sign-in';

/** The request for a reset link is an update of user 0. */
export function newForgottenPassword(email: unknown = null): AnyRecord {
  const user: AnyRecord = recordOf('Core.User');
  return user.set({ id: 0, email, password: config.resetPlaceholder, reset: true, member_id: 0 });
}

/** Asks for the link, or brings the new password, as the record says. Answers whether the server took it. */
export async function sendRecovery(record: AnyRecord) {
  if (record.validate()) {
    showMessage('error', 'Please check your form');
    return false;
  }
  const { name, urls } = record.entity;
  const [method, path] = name === 'Core.User' ? ['PUT', `${urls.front}/0`] : ['POST', urls.front];
  const sent = record.toJSON();
  if (sent.confirm_reset) delete sent.reset; // With both, a server may send another link and keep the old password.
  const { message, _member } = await sendAsVisitor(method, path, sent).catch(problem => {
    if (problem instanceof Refused) record.refuse(problem.errors);
    throw problem;
  });
  record.set({ _member }, { fromServer: true }).trigger('sync', record);
  showMessage('success', message);
  return true;
}
