import type { Context } from 'hono';
import { entityOf } from '../../src/lib/entity';
import type { Row } from '../database';
import { senderOf } from '../http/address';
import { bodyOf } from '../http/requests';
import { Problem } from '../problem';
import type { Server } from '../server';
import { findAccount, signedInUser, type Account } from './accounts';
import { countAttempt, forgetAttempts } from './attempts';
import { closeSessionOf, giveCookie, sessionExpired } from './caller';
import { dropCode } from './codes';
import { refuseFields, textOf } from './fields';
import { isPassword } from './passwords';
import { accountAtProvider, useUpToken } from './providers';
import { resetLink } from './recovery';
import { eulaOf } from './rules';
import { findSession, openSession, renewTokens } from './sessions';
import { checkSecondFactor } from './two-factor';

export function serveLogin(server: Server) {
  const { app, database } = server;

  for (const root of Object.values(entityOf('Core.UserLogin').urls)) {
    app.post(`${root}/:provider?/:factor?`, async c => c.json(await logIn(c, server)));
  }

  app.get('/feature/core/core/logout', c => {
    closeSessionOf(c, database);
    return c.json({ success: true }, 200, { 'cache-control': 'no-store' });
  });

  app.post('/custom/core/core/generateToken', async c => {
    const sent = textOf((await bodyOf(c)).refresh_token);
    const session = findSession(database, 'refresh', sent);
    if (!session) throw sessionExpired();
    const { jwtToken, refreshToken } = renewTokens(database, session);
    return c.json({ token: jwtToken, refresh_token: refreshToken });
  });
}

/** Nothing is remembered between the steps of a login: each request brings the proof again, and what was asked for since. */
export async function logIn(c: Context, server: Server) {
  const { provider = 'local', factor } = c.req.param() as { provider?: string; factor?: string };
  const sent = await bodyOf(c);
  const account = provider === 'local' ? await accountOfPassword(c, server, sent) : accountAtProvider(server, provider, sent);
  checkActive(account);
  checkTerms(server, account, sent);
  checkSecondFactor(server, account, sent, factor);
  if (provider !== 'local') useUpToken(server.database, provider, sent);
  return letIn(c, server, account, sent);
}

export async function accountOfPassword(c: Context, { database }: Server, sent: Row) {
  const email = textOf(sent.email).trim();
  const password = textOf(sent.password);
  refuseFields({ email: !email && 'Email is required', password: !password && 'Password is required' });
  const stored = findAccount(database, 'email', email)?.password;
  // Counted for each sender: a stranger's wrong guesses must not keep the owner out. And for each password: a new one may be tried at once.
  const guesser = `${email} ${senderOf(c)} ${stored}`;
  countAttempt(database, 'password', guesser);
  const isRight = await isPassword(password, stored);
  const account = findAccount(database, 'email', email); // Read again: the password may have changed meanwhile.
  // One answer for every mistake: nobody learns here who has an account.
  if (!isRight || !account || account.password !== stored) {
    throw new Problem(403, 'That email and password do not match. Please try again.', { type: 'AuthInvalidCredentialsException' });
  }
  forgetAttempts(database, 'password', guesser);
  return account;
}

function checkActive(account: Account) {
  if (account.active) return;
  throw new Problem(403, 'Your account is not active. It waits to be confirmed or approved, or has been switched off.', {
    type: 'AuthInactiveException',
  });
}

/** Before the second factor, whose code could not be sent a second time. The older login screens read `eula` at the top. */
function checkTerms(server: Server, account: Account, sent: Row) {
  const eula = !account.accepted_eula && Number(sent.accepted_eula) !== 1 && eulaOf(server);
  if (!eula) return;
  throw new Problem(403, 'You must accept the EULA before continuing.', { type: 'EulaNotAcceptedException', data: { eula }, eula });
}

function letIn(c: Context, server: Server, account: Account, sent: Row) {
  const { database } = server;
  database.run(`UPDATE plugin_core_users SET logged_in = datetime('now', 'localtime'), accepted_eula = ? WHERE id = ?`, [
    Number(sent.accepted_eula) === 1 ? 1 : account.accepted_eula,
    account.id,
  ]);
  if (account.member_id) dropCode(database, 'invitation', account.member_id);
  closeSessionOf(c, database);
  const { cookie, ...tokens } = openSession(database, account.id);
  giveCookie(c, cookie);
  const reset_password_link = account.reset_password_next_login ? resetLink(server, account) : undefined;
  return { ...signedInUser(server, account.id), id: account.id, ...tokens, reset_password_link };
}
