import { setTimeout as delay } from 'node:timers/promises';
import type { Context } from 'hono';
import type { Row } from '../database';
import { linkTo } from '../http/address';
import { bodyOf } from '../http/requests';
import { Problem } from '../problem';
import type { Server } from '../server';
import { findAccount, type Account } from './accounts';
import { countAttempt } from './attempts';
import { findCode, isAwaited, keepCode } from './codes';
import { refuseFields, textOf } from './fields';
import { siteName } from './rules';
import { newSecret } from './secrets';
import { closeSessionsOf } from './sessions';

/** In ms. Writing the letter would otherwise show in the time of the response, and tell who has an account. */
const longerThanLetter = 100;

type ForUnknown = (email: string) => void;

/** Both steps of a forgotten password: asking for the link, and coming back with its hash. `forUnknown` writes to whoever has no account yet. */
export async function recoverPassword(c: Context, server: Server, forUnknown?: ForUnknown) {
  const sent = await bodyOf(c);
  if (sent.confirm_reset) return saveNewPassword(server, sent);
  const [, answer] = await Promise.all([delay(longerThanLetter), sendResetLink(c, server, textOf(sent.email).trim(), forUnknown)]);
  return answer;
}

export function resetLink({ database }: Server, { id, email }: Pick<Account, 'id' | 'email'>) {
  const hash = newSecret();
  keepCode(database, 'reset', id, hash);
  return `/reset_password?${new URLSearchParams({ hash, email })}`;
}

function sendResetLink(c: Context, server: Server, email: string, forUnknown?: ForUnknown) {
  refuseFields({ email: !email && 'Email is required' });
  countAttempt(server.database, 'message', email);
  const account = findAccount(server.database, 'email', email);
  if (account) {
    const link = linkTo(c, server, resetLink(server, account));
    server.outbox.put({
      kind: 'mail',
      to: account.email,
      subject: `Reset your ${siteName(server)} password`,
      body: `Choose a new password here:\n${link}\n\nThe link works once, for one hour. If you did not ask for it, there is nothing to do.`,
    });
  } else forUnknown?.(email);
  return { message: 'If this address has an account, a link to reset its password is on its way.' };
}

function saveNewPassword(server: Server, sent: Row) {
  const { database } = server;
  const password = textOf(sent.password);
  refuseFields({
    password: password.length < 12 && 'Your password must be at least 12 characters.',
    confirm_password: password !== sent.confirm_password && 'Please ensure your Password and Confirm Passwords match',
  });
  const account = findAccount(database, 'email', textOf(sent.email));
  if (!account || !findCode(database, 'reset', account.id, textOf(sent.hash))) {
    throw new Problem(410, 'This link has expired or has been used already. Please ask for a new one.');
  }
  // Whoever has this link has the letters that go to the address: a confirmation or invitation counts as used, also if it was lost.
  const isAwaitedHere = isAwaited(database, 'confirmation', account.id) || isAwaited(database, 'invitation', account.member_id ?? 0);
  const active = account.active || Number(isAwaitedHere);
  server.records('Core.User').store({ password, reset_password_next_login: 0, active }, account.id);
  closeSessionsOf(database, account.id); // Whoever knew the old password is out now.
  return { message: 'Your password has been reset. Please login to continue.' };
}
