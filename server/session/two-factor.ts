import { randomInt } from 'node:crypto';
import type { Database, Row } from '../database';
import { Problem } from '../problem';
import type { Server } from '../server';
import { memberOf, type Account } from './accounts';
import { countAttempt, forgetAttempts } from './attempts';
import { findCode, keepCode, useCode } from './codes';
import { textOf } from './fields';
import { siteName, twoFactorMode } from './rules';
import { seal, unseal } from './secrets';
import { newKey, setupAddress, stepOfCode } from './totp';

/** `secret` is an authenticator's sealed key, or the number that codes are sent to. */
export const twoFactorTables = `
  CREATE TABLE IF NOT EXISTS second_factors (user INTEGER PRIMARY KEY, method TEXT NOT NULL, secret TEXT NOT NULL, last_step INTEGER);`;

interface Factor {
  method: string;
  secret: string;
  last_step: number;
}
interface Method {
  name: string;
  setUp(server: Server, account: Account, sent: Row): void;
  check(server: Server, account: Account, sent: Row, factor: Factor): void;
}

const methods = new Map<string, Method>([
  ['googleAuthenticator', { name: 'Google Authenticator', setUp: setUpAuthenticator, check: checkAuthenticator }],
  ['sms', { name: 'SMS Code', setUp: setUpPhone, check: checkPhone }],
]);

/** Comes back when the person may go on. Every other step of the dialogue is a refusal whose type says what to ask next. */
export function checkSecondFactor(server: Server, account: Account, sent: Row, chosen?: string) {
  const member = memberOf(server.database, account.id);
  if (twoFactorMode() !== 'enabled' && !member?.two_factor_auth_enabled) return;
  const method = methods.get(chosen ?? '');
  if (!method) throw refusal('TwoFaRequiredException', 'Two-factor authentication is required.');

  const factor = server.database.get('SELECT * FROM second_factors WHERE user = ?', [account.id]) as Factor | undefined;
  // Whoever has only the password must not get round the second factor by setting up another.
  if (factor && factor.method !== chosen) {
    throw refusal('TwoFaOtherMethodException', `Your account is protected by ${methods.get(factor.method)!.name}. Please choose that.`);
  }
  if (factor) method.check(server, account, sent, factor);
  else method.setUp(server, account, sent);
  // Where everybody needs a factor nobody has switched it on. An administrator switches it off for whoever has lost their phone.
  if (member && !member.two_factor_auth_enabled) server.records('Core.Member').save({ two_factor_auth_enabled: 1 }, member.id);
  forgetFactorAttempts(server.database, account.id);
}

/** This is also how somebody who has lost their phone is helped: they set it up anew, however often they have tried before. */
export function dropFactor(database: Database, user: number) {
  database.run('DELETE FROM second_factors WHERE user = ?', [user]);
  forgetFactorAttempts(database, user);
}

function forgetFactorAttempts(database: Database, user: number) {
  forgetAttempts(database, 'code', user);
  forgetAttempts(database, 'message', user);
}

function setUpAuthenticator(server: Server, account: Account, sent: Row) {
  const { database } = server;
  const key = textOf(sent.google_authenticator_key);
  if (!findCode(database, 'authenticator', account.id, key)) {
    const offered = newKey();
    keepCode(database, 'authenticator', account.id, offered);
    throw setupRequired({ key: offered, uri: setupAddress(offered, siteName(server), account.email) });
  }
  countAttempt(database, 'code', account.id);
  const step = stepOfCode(key, digitsOf(sent.google_authenticator_code));
  if (!step) throw refusal('TwoFaSetupFailedException', wrongAuthenticatorCode);
  useCode(database, 'authenticator', account.id, key);
  database.run('INSERT INTO second_factors VALUES (?, ?, ?, ?)', [account.id, 'googleAuthenticator', seal(database, key), step]);
}

function checkAuthenticator({ database }: Server, account: Account, sent: Row, factor: Factor) {
  const code = digitsOf(sent.google_authenticator_code);
  if (!code) throw refusal('TwoFaFailedException', 'Please enter the code from your authenticator app.');
  countAttempt(database, 'code', account.id);
  const step = stepOfCode(unseal(database, factor.secret), code);
  if (!step) throw refusal('TwoFaFailedException', wrongAuthenticatorCode);
  // Somebody may have been looking over a shoulder.
  if (step <= factor.last_step) throw refusal('TwoFaFailedException', 'This code has been used. Please wait for the next one.');
  database.run('UPDATE second_factors SET last_step = ? WHERE user = ?', [step, account.id]);
}

function setUpPhone(server: Server, account: Account, sent: Row) {
  const phone = numberIn(sent.sms_verify_phone);
  if (!phone) throw setupRequired({});
  if (!canTakeTexts(phone)) throw refusal('TwoFaSetupFailedException', 'Please enter a mobile number, such as 0412345678.');
  const proven = proveByText(server, account, sent, phone);
  server.database.run('INSERT INTO second_factors VALUES (?, ?, ?, 0)', [account.id, 'sms', proven]);
}

function checkPhone(server: Server, account: Account, sent: Row, factor: Factor) {
  if (proveByText(server, account, sent, factor.secret) !== factor.secret) throw refusal('TwoFaFailedException', wrongCode);
}

/** Codes go to somebody's new number with their calls, unless the two were apart already. */
export function followPhone(database: Database, user: number, former: unknown, phone: unknown) {
  const to = numberIn(phone);
  // "+61 412 345 678" and "0412 345 678" are one phone.
  const from = numberIn(former).slice(-9);
  if (canTakeTexts(to))
    database.run("UPDATE second_factors SET secret = ? WHERE user = ? AND method = 'sms' AND substr(secret, -9) = ?", [to, user, from]);
}

/** Sends a code, or takes it back: then it answers the number that the code went to. */
function proveByText(server: Server, account: Account, sent: Row, phone: string) {
  const { database, outbox } = server;
  const typed = digitsOf(sent.sms_verify_code);
  if (!typed) {
    countAttempt(database, 'message', account.id);
    const code = String(randomInt(1_000_000)).padStart(6, '0');
    keepCode(database, 'sms', account.id, code, phone);
    outbox.put({ kind: 'text', to: phone, body: `${code} is your ${siteName(server)} code.` });
    throw refusal('TwoFaSentException', 'A code has been sent to your phone.');
  }
  countAttempt(database, 'code', account.id);
  const found = useCode(database, 'sms', account.id, typed);
  if (!found) throw refusal('TwoFaFailedException', wrongCode);
  return found.note;
}

const wrongCode = 'That code is not right. Please try again.';
/** The app makes them from the phone's clock. */
const wrongAuthenticatorCode = 'That code is not right. Please try again, and see that your phone shows the right time.';
const numberIn = (text: unknown) => textOf(text).replace(/[\s()-]/g, '');
const canTakeTexts = (phone: string) => /^\+?\d{8,15}$/.test(phone);
const digitsOf = (code: unknown) => textOf(code).replace(/\s/g, '');
const refusal = (type: string, message: string, data?: object) => new Problem(403, message, { type, data });
const setupRequired = (data: object) => refusal('TwoFaSetupRequiredException', 'This method has not been set up yet.', data);
