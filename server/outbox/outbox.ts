import type { Database } from '../database';

export interface Letter {
  kind: 'mail' | 'text' | 'push' | 'payment';
  /** An address, a number or a name. */
  to: string;
  subject?: string;
  /** Plain text; addresses in it can be clicked on the outbox page. */
  body: string;
  data?: { [key: string]: unknown };
}
export interface SentLetter extends Letter {
  id: number;
  sent: number;
}

/** The most characters of a letter's text. Whole documents are mailed, and 200 letters are read at once. */
const longestBody = 100_000;

/** The newest that are kept. A post to everybody may be thousands. */
const mostLetters = 20_000;

/** Takes in what would leave the machine. */
export class Outbox {
  private readonly listeners: ((letter: SentLetter) => void)[] = [];

  constructor(private readonly database: Database) {
    database.script('CREATE TABLE IF NOT EXISTS outbox (id INTEGER PRIMARY KEY AUTOINCREMENT, letter TEXT)');
  }

  put(letter: Letter): SentLetter {
    const stored = { ...letter, body: letter.body.slice(0, longestBody), sent: Date.now() };
    const sent = { ...stored, id: this.database.run('INSERT INTO outbox (letter) VALUES (?)', [JSON.stringify(stored)]) };
    if (sent.id % 1000 === 0) this.database.run('DELETE FROM outbox WHERE id <= ?', [sent.id - mostLetters]);
    this.database.after('commit', () => this.listeners.forEach(listener => listener(sent)));
    return sent;
  }

  /** The newest first. */
  list({ kind, to }: { kind?: string; to?: string } = {}): SentLetter[] {
    const matches = `(?1 IS NULL OR letter ->> 'kind' = ?1) AND (?2 IS NULL OR letter ->> 'to' = ?2 COLLATE NOCASE)`;
    return this.database
      .all(`SELECT * FROM outbox WHERE ${matches} ORDER BY id DESC LIMIT 200`, [kind ?? null, to ?? null])
      .map(({ id, letter }) => ({ ...JSON.parse(letter), id }));
  }

  empty() {
    this.database.run('DELETE FROM outbox');
  }

  listen(listener: (letter: SentLetter) => void) {
    this.listeners.push(listener);
  }
}
