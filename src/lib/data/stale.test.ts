/*
 * Plays a reader whose reversed list of chapters is replaced by a second fetch, and checks that a
 * later save carries no trace of it. Requests 0 and 1 are the two reads, 2 is the save's read of
 * the present record, and 3 its PUT.
 */
import { expect, test } from 'vitest';
import { Library } from './testing/library';
import { openLine } from './testing/line';

test('an order that was given up here does not undo that of a colleague', async () => {
  const { call } = openLine();
  const row = (ids: number[]) => ({ id: 1, title: 'T', chapters: ids, _chapters: ids.map(id => ({ id, heading: `H${id}`, book_id: 1 })) });
  const book = new Library.Book({ id: 1 });
  const reading = book.fetch({ expand: ['chapters'] });
  (await call(0)).answer(row([1, 2]));
  await reading;
  const chapters = book.related('chapters')!;
  chapters.set([...chapters.models].reverse());
  const again = book.fetch({ expand: ['chapters'] });
  (await call(1)).answer(row([1, 2]));
  await again;
  expect(book.changedKeys()).toEqual([]);
  book.related('chapters')!.at(0)!.set({ heading: 'New' });
  const saving = book.save();
  // A colleague's order, 2 before 1, is on the server now, while the list here stands as 1, 2.
  // Only a heading was changed here, so the PUT must keep theirs.
  (await call(2)).answer(row([2, 1]));
  const put = await call(3);
  put.answer(row([2, 1]));
  await saving;
  expect((put.json as any)._chapters.map(({ id }: any) => id)).toEqual([2, 1]);
});
