import type { Database } from '../database';
import { sql } from '../sql';
import { days, hours, minutes } from './durations';
import { signature } from './secrets';

const lifetimes = {
  reset: hours(1),
  confirmation: days(3),
  invitation: days(14),
  sms: minutes(10),
  authenticator: minutes(30),
  provider: minutes(15),
};
type Purpose = keyof typeof lifetimes;

/** What was handed out to come back once: the hash of a link, the code of a text message. */
export const codeTables = `
  CREATE TABLE IF NOT EXISTS codes (purpose TEXT, subject TEXT, code TEXT, note TEXT, until INTEGER, PRIMARY KEY (purpose, subject));
  CREATE INDEX IF NOT EXISTS codes_until ON codes (until);`;

/** The newest code takes the place of the one before. */
export function keepCode(database: Database, purpose: Purpose, subject: string | number, code: string, note = '') {
  // Whoever was invited, or has an address to confirm, may ask for a new link when theirs is too old.
  database.run("DELETE FROM codes WHERE until < ? AND purpose NOT IN ('invitation', 'confirmation')", [Date.now()]);
  database.run('INSERT OR REPLACE INTO codes VALUES (?, ?, ?, ?, ?)', [
    purpose,
    String(subject),
    signature(database, code),
    note,
    Date.now() + lifetimes[purpose],
  ]);
}

/** What was noted with the code; nothing when it is wrong, used or too old. */
export function findCode(database: Database, purpose: Purpose, subject: string | number, code: string) {
  return database.get('SELECT note FROM codes WHERE purpose = ? AND subject = ? AND code = ? AND until > ?', [
    purpose,
    String(subject),
    signature(database, code),
    Date.now(),
  ]) as { note: string } | undefined;
}

/** Whether a code was handed out that has not come back, even if it has grown too old. */
export const isAwaited = (database: Database, purpose: Purpose, subject: string | number) =>
  Boolean(database.get('SELECT 1 FROM codes WHERE purpose = ? AND subject = ?', [purpose, String(subject)]));

/** The members who were invited and have not come, to stand behind IN. */
export const invitedMembers = sql`(SELECT CAST(subject AS INTEGER) FROM codes WHERE purpose = 'invitation')`;

export function useCode(database: Database, purpose: Purpose, subject: string | number, code: string) {
  const found = findCode(database, purpose, subject, code);
  if (found) dropCode(database, purpose, subject);
  return found;
}

export function dropCode(database: Database, purpose: Purpose, subject: string | number) {
  database.run('DELETE FROM codes WHERE purpose = ? AND subject = ?', [purpose, String(subject)]);
}
