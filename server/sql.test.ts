import { expect, test } from 'vitest';
import { finds } from '../src/lib/text';
import { Database } from './database';
import { contains, sql } from './sql';

test('a search on the server finds what one on the screen finds', () => {
  const database = new Database();
  const values = ["O'Brien", 'O’Brien', 'O`Brien', 'Müller', 'MULLER', 'Straße', 'a_b', '100%', '[x]', 'a\nb', '', `${'x'.repeat(300)}Ann`];
  const words = ["o'b", 'O’b', 'o`b', 'muller', 'Müll', 'strasse', '_', '%', '[', '\n', 'ann', ''];
  for (const value of values) {
    const found = words.filter(word => database.get(sql`SELECT ${contains(sql`${value}`, word)} AS isFound`)!.isFound);
    expect(found, value).toEqual(words.filter(word => finds(word, value)));
  }
});
