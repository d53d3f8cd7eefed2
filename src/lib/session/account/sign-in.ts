import { config } from '../../config';
import { NotReached, Refused, rootOf, send, withoutRecord, type AnyRecord } from '../../data';
import { castId, entityOf, type Row } from '../../entity';
import { showMessage } from '../../views';
import { endSessionAtServer, removeTokens } from '../logout';
import { isSignedIn, session, type SignedInUser } from '../session';

export interface LoginAnswer extends SignedInUser {
  jwtToken?: string;
  refreshToken?: string;
  reset_password_link?: string;
}

export async function signInWithCredentials(login: AnyRecord, provider = 'local') {
  await signOutFirst();
  return sendLogin(login, provider.toLowerCase());
}

/** Whoever was here before is gone before the next person's proof leaves. */
export async function signOutFirst() {
  await endSessionAtServer();
  if (!config.isApp || !isSignedIn()) return;
  const { domain } = session;
  removeTokens();
  session.domain = domain;
}

/**
 * Sends a login, always to the one address for it, whichever record the form is bound to.
 * `steps` follow that address: the provider, then the second factor.
 */
export function sendLogin(login: AnyRecord, ...steps: string[]) {
  return sendAsVisitor<LoginAnswer>('POST', [rootOf(entityOf('Core.UserLogin')), ...steps].join('/'), { ...login.toJSON(), id: undefined });
}

/** The account that a login or a registration was answered with. An answer that names none is no success. */
export function accountIn<Answer extends Row>(answer: Answer) {
  if (!castId(answer?.id)) throw withoutRecord(answer);
  return answer;
}

/** Sends a request without the session, and past the device's tables, which belong to a person. */
export const sendAsVisitor = <Answer = Row>(method: string, path: string, body?: object) =>
  send<Answer>(method, path, body, { anonymous: true, headers: config.xhrHeaders });

/** What the server said; nothing for a failure of any other kind. */
export const answerOf = (problem: unknown): Row => (problem instanceof Refused ? problem.answer : {});

/** Whether it may be the site that was mistyped, and not the connection that is missing. */
const mayBeOtherSite = (problem: unknown) => config.isSaas && problem instanceof NotReached;

export function reportLoginFailure(problem: unknown) {
  if (!(problem instanceof Refused)) console.error(problem);
  showMessage('error', (!mayBeOtherSite(problem) && answerOf(problem).message) || 'Unable to login at this time. Please try again.');
}
