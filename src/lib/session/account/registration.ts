import { settings } from '../../config';
import { recordOf, Refused, type AnyRecord } from '../../data';
import { isEmpty, isOn, type Errors, type Row } from '../../entity';
import { presentSettings } from '../../site';
import { failureText, showMessage } from '../../views';
import { accountIn, answerOf, sendAsVisitor } from './sign-in';

const thanks = new Map([
  [2, 'Thank you for registering! Please wait for an administrator to approve your account.'],
  [3, 'Thank you for registering! An email will be sent to your account shortly.'],
]);

export const isRegistrationOffered = () => Number(settings.register_enable) === 1;

export function newRegistration(): AnyRecord {
  const user = recordOf('Core.User', { _member_id: {} });
  user.checks = (values): Errors => (isEmpty(values.password) ? { password: 'Password is required' } : {});
  return user;
}

export const memberOf = (user: AnyRecord) => user.related('member_id') as AnyRecord;

/** Gives an account's address to its member, and the member's name to the account. */
export function fillMember(user: AnyRecord) {
  const member = memberOf(user).set({ email: user.get('email') });
  user.set({
    exported: 0,
    firstname: member.get('firstname'),
    lastname: member.get('lastname'),
  });
}

export function passwordsMatch(user: AnyRecord, confirmation: string) {
  if (user.get('password') === user.get(confirmation)) return true;
  showMessage('alert', "Passwords don't match");
  user.set({ password: '', [confirmation]: '' });
  return false;
}

/** Whether the terms are agreed to, which the person is told if they are not. A form that shows no box asks for no agreement. */
export function hasAgreed(record: AnyRecord) {
  const ticked = record.get('tc_checked');
  if (ticked === null || isOn(ticked)) return true;
  showMessage('alert', 'Please read the Terms and Conditions and agree to them before you proceed');
  return false;
}

/** Answers what follows: logging in, waiting to be let in, or nothing. A refusal is reported here, in the words of `describe`. */
export async function register(user: AnyRecord, describe = failureText): Promise<'login' | 'wait' | undefined> {
  // The site may say something else by now than when the form was opened, and nobody waits for a letter that is not sent any more.
  await presentSettings();
  const status = Number(settings.register_status ?? 0); // 0 where the account is active at once, else what has to confirm it.
  user.set({ active: thanks.has(status) ? 0 : 1 });
  try {
    const answer = await sendAsVisitor('POST', user.entity.urls.front, user.toJSON());
    if (answer?.message) accountIn(answer); // A server need not tell a visitor what it has stored, but this may be a refusal.
  } catch (problem) {
    if (!(problem instanceof Refused)) throw problem;
    user.refuse(problem.errors);
    showMessage('error', describe(problem));
    return;
  }
  user.trigger('sync', user);
  if (status === 0) return 'login';
  if (!thanks.has(status)) return;
  showMessage('success', thanks.get(status)!);
  return 'wait';
}

/** What a refusal says about each field, a line each; without fields, its message. */
export function fieldTexts(problem: unknown) {
  const errors: Row = answerOf(problem).errors ?? {};
  const lines = Object.values(errors).map(texts => [texts].flat().join(', '));
  return lines.join('\n') || failureText(problem);
}
