/*
 * Limits how often something may be tried within a sliding quarter of an hour. Attempts are rows
 * with a time, filed under a hash of kind and subject. countAttempt clears out old rows, then adds
 * one or refuses with a 429, and forgetAttempts wipes a subject's rows so that its count starts
 * afresh.
 */
import type { Database } from '../database';
import { Problem } from '../problem';
import { minutes } from './durations';
import { digest } from './secrets';

const window = minutes(15);
const allowed = { password: 10, code: 5, message: 5 };
type Kind = keyof typeof allowed;

export const attemptTables = `
  CREATE TABLE IF NOT EXISTS attempts (what TEXT NOT NULL, at INTEGER NOT NULL);
  CREATE INDEX IF NOT EXISTS attempts_what ON attempts (what);`;

/** Counted before the outcome is known: guesses sent side by side would otherwise all find the count at nothing. */
export function countAttempt(database: Database, kind: Kind, subject: string | number) {
  database.run('DELETE FROM attempts WHERE at <= ?', [Date.now() - window]);
  const times = database.column('SELECT at FROM attempts WHERE what = ? ORDER BY at', [keyOf(kind, subject)]);
  if (times.length >= allowed[kind]) {
    // The oldest row frees the next place: made 14.5 minutes ago, it leaves half a minute, rounded
    // up to 1.
    const wait = Math.ceil((times[0]! + window - Date.now()) / minutes(1));
    throw new Problem(429, `Too many attempts. Please try again in ${wait === 1 ? 'a minute' : `${wait} minutes`}.`, {
      type: 'TooManyAttemptsException',
    });
  }
  // Reached only below the limit, so a refused try does not lengthen the wait.
  database.run('INSERT INTO attempts (what, at) VALUES (?, ?)', [keyOf(kind, subject), Date.now()]);
}

export function forgetAttempts(database: Database, kind: Kind, subject: string | number) {
  database.run('DELETE FROM attempts WHERE what = ?', [keyOf(kind, subject)]);
}

// People type their password into the wrong field.
const keyOf = (kind: Kind, subject: string | number) => digest(`${kind} ${subject}`.toLowerCase());
