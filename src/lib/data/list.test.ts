import { expect, it } from 'vitest';
import { action } from './action';
import { noteWrite } from './resource';
import { Library } from './testing/library';
import { openLine } from './testing/line';

it('a list that is fetched again keeps its records', () => {
  const books = new Library.BookCollection([{ id: 1, title: 'Emma' }, { id: 2 }]);
  const [emma] = books;
  // The id '1' counts as the same as 1, so the record made first is updated and moves to second
  // place, while 2, which is not among the new rows, leaves.
  books.set([{ id: 3 }, { id: '1', title: 'Persuasion' }]);
  expect([books.at(1), books.get(1), emma!.get('title'), books.get(2)]).toEqual([emma, emma, 'Persuasion', undefined]);
});

it('a list without records may come as null', async () => {
  const line = openLine();
  const fetching = new Library.BookCollection([{ id: 1 }]).fetch();
  (await line.call(0)).answer('null');
  expect((await fetching).length).toBe(0);
});

it('a record that is answered once for each match stands in the list once', async () => {
  const line = openLine();
  const fetching = new Library.BookCollection().fetch({ where: { author_id: [1, 2] } });
  // The ids 7 and '7' are one record. The first occurrence keeps its place and its numeric id,
  // which gives [7, 8].
  (await line.call(0)).answer([{ id: 7, title: 'Good Omens' }, { id: 8 }, { id: '7', title: 'Good Omens' }]);
  expect((await fetching).models.map(({ id }) => id)).toEqual([7, 8]);
});

it.each(['answer', 'drop'] as const)('of two searches the newer counts, however late the older ends (%s)', async ending => {
  const line = openLine();
  const books = new Library.BookCollection();
  const both = Promise.all([books.fetch({ where: { title: 'E' } }), books.fetch({ where: { title: 'Em' } })]);
  (await line.call(1)).answer([{ id: 2 }]);
  // The older search ends last, once with rows and once with a lost connection. Neither may
  // replace the record 2, nor leave a problem or a loading state behind.
  (await line.call(0))[ending]([{ id: 1 }]);
  await both;
  expect([books.models.map(({ id }) => id), books.isLoading, books.problem]).toEqual([[2], false, undefined]);
});

it('overlapping reads that fail raise one error, and leave alone the read that it starts', async () => {
  const line = openLine();
  const books = new Library.BookCollection();
  let errors = 0;
  books.on('error', () => {
    // Only the first error starts a new read, or a second error would start another. That third
    // read is never answered, so the list must still be loading at the end, without a problem from
    // the two that failed.
    if (++errors === 1) void books.fetch();
  });
  const both = Promise.allSettled([books.fetch({ where: { title: 'E' } }), books.fetch({ where: { title: 'Em' } })]);
  for (const position of [0, 1]) (await line.call(position)).drop();
  await both;
  expect([errors, books.isLoading, books.problem]).toEqual([1, true, undefined]);
});

it('pages add up in an endless list, at its end it comes whole, and a new query starts again', async () => {
  const line = openLine();
  const books = new Library.BookPageableCollection([], { mode: 'infinite', pageSize: 2 });
  const answered = async (asking: Promise<unknown>, position: number, ids: number[]) => {
    const { address, answer } = await line.call(position);
    const items = ids.map(id => ({ id }));
    // A request with a page gets a total beside its items; one without gets the bare list. With
    // six records and two per page, the last page is 3.
    answer(address.includes('page=') ? { state: { total: 6 }, items } : items); // A server may count some that it does not give.
    await asking;
    return [books.models.map(({ id }) => id), books.hasNextPage()];
  };
  await answered(books.fetch({}), 0, [1, 2]);
  // Record 2 comes again with the second page and is not doubled. Page 2 of 3 leaves one more to
  // read.
  expect(await answered(books.getNextPage(), 1, [2, 3])).toEqual([[1, 2, 3], true]);
  // Page 3 is the last, so the list is asked for without a page and replaces what was held: 2
  // disappears. The bare answer has no total, so its five rows count, which again makes three
  // pages, and the end is reached.
  expect(await answered(books.getNextPage(), 2, [1, 3, 4, 5, 6])).toEqual([[1, 3, 4, 5, 6], false]);
  expect(await answered(books.sortBy('title', 'DESC'), 3, [3, 2])).toEqual([[3, 2], true]);
  expect(line.calls[3]!.address).toContain('?sort=title&direction=DESC&page=1&per_page=2');
});

it('after a change an endless list is read again from its start, and goes on from where the answer ends', async () => {
  const line = openLine();
  const books = new Library.BookPageableCollection([], { mode: 'infinite', pageSize: 2 });
  const answers = [
    [1, 2],
    [3, 4],
    [1, 3, 4, 5], // Six were asked for.
    [6, 7],
  ];
  for (const [position, ids] of answers.entries()) {
    const asking = position ? books.getNextPage() : books.fetch({});
    (await line.call(position)).answer({ state: { total: 9 }, items: ids.map(id => ({ id })) });
    await asking;
    // The write falls after the list was read from its start, so the third step asks for pages 1
    // to 3 in one request of six. Only four records come, which fill two pages; the fourth step
    // therefore goes on with page 3, not 4.
    if (position === 1) noteWrite('Library.Book');
  }
  expect(books.models.map(({ id }) => id)).toEqual([1, 3, 4, 5, 6, 7]);
  expect(line.calls.slice(2).map(({ address }) => address.split('?')[1])).toEqual(['page=1&per_page=6', 'page=3&per_page=2']);
});

it('steps back when the last page has gone', async () => {
  const line = openLine();
  const books = new Library.BookPageableCollection([], { pageSize: 1 });
  const turning = books.getPage(2);
  // A total of 1 leaves one page, while page 2 was asked for. The list then requests page 1 by
  // itself, as the second call.
  (await line.call(0)).answer({ state: { total: 1 }, items: [] });
  (await line.call(1)).answer({ state: { total: 1 }, items: [{ id: 1 }] });
  expect([(await turning).state.currentPage, books.length]).toEqual([1, 1]);
});

it('deleting several: no ids, no request; no success, nothing leaves', async () => {
  const line = openLine();
  const books = new Library.BookCollection([{ id: 1 }, { id: 2 }]);
  // This must send nothing: the deletion that follows is expected as call 0.
  await books.deleteMultiple([]);
  const deleting = books.deleteMultiple([1, 2], false);
  const call = await line.call(0);
  expect([call.address, call.headers['X-Member-delete']]).toEqual(['/feature/library/librarybook/api?ids=1|2', '0']);
  call.answer({ success: false, message: 'Still lent' });
  await expect(deleting).rejects.toThrow('Still lent');
  expect(books.length).toBe(2);
});

it.each([
  ['a colleague has deleted leaves its list', { message: 'This book is not there.' }, 0],
  ["a proxy's own 404 stands in front of stays", '<h1>Not Found</h1>', 1],
])('a deleted record that %s', async (_, answer, left) => {
  const line = openLine();
  const books = new Library.BookCollection([{ id: 1 }]);
  const deleting = Promise.allSettled([books.at(0)!.destroy()]);
  // Both answers are a 404, and the body decides. A JSON message means that the record is gone, so
  // deleting it succeeds; an HTML page says nothing about the record, so the deletion fails and
  // the record stays.
  (await line.call(0)).answer(answer, { status: 404 });
  const [{ status }] = await deleting;
  expect([books.length, status]).toEqual([left, left ? 'rejected' : 'fulfilled']);
});

it('whoever was overtaken goes on only when the newer answer is there', async () => {
  const line = openLine();
  const books = new Library.BookCollection();
  const seenByFirst = books.fetch({}).then(({ length }) => length);
  void books.fetch({ sort: 'title' });
  (await line.call(0)).answer([{ id: 1 }]);
  // Lets everything that the first answer sets off run to its end. Had the overtaken fetch
  // resolved by now, it would have noted a length other than 2.
  await new Promise(done => setTimeout(done));
  (await line.call(1)).answer([{ id: 1 }, { id: 2 }]);
  expect(await seenByFirst).toBe(2);
});

it('an answer from before a delete does not bring the record back', async () => {
  const line = openLine();
  const books = new Library.BookCollection([{ id: 1 }]);
  const fetching = books.fetch();
  const deleting = books.at(0)!.destroy();
  (await line.call(1)).answer({ success: true });
  await deleting;
  // This read went out before the delete, so its answer still holds the record. It is not taken,
  // and the list asks once more, as call 2.
  (await line.call(0)).answer([{ id: 1 }]);
  (await line.call(2)).answer([]);
  expect((await fetching).length).toBe(0);
});

it('a list is asked for again until no change has overtaken its answer, nor one of the records that come along', async () => {
  const line = openLine();
  // The action changes authors, not books. The list is affected only because its query brings the
  // authors along.
  const rename = action<{ id: number }>({ path: '/rename/:id', changes: ['Library.Author'] });
  const reading = new Library.BookCollection().fetch({ expand: ['author_id'] });
  for (const [asked, renamed] of [
    [0, 1],
    [2, 3],
  ] as const) {
    const renaming = rename({ id: 1 });
    (await line.call(renamed)).answer({});
    await renaming;
    (await line.call(asked)).answer([{ id: 1, _author_id: { id: 1, name: 'Before' } }]);
    // Waits until the list has asked again, so that the next rename overtakes that request too.
    // Reads are thus calls 0, 2 and 4, the renames 1 and 3.
    await line.call(renamed + 1);
  }
  (await line.call(4)).answer([{ id: 1, _author_id: { id: 1, name: 'After' } }]);
  expect((await reading).at(0)!.related('author_id')!.get('name')).toBe('After');
});

it('a list does not wait for the end of changes that overtake each of its answers', async () => {
  const line = openLine();
  const reading = new Library.BookCollection().fetch();
  for (let asked = 0; asked < 5; asked++) {
    const { answer } = await line.call(asked);
    // Noted while the request is under way, this outdates each of the five answers. The fifth is
    // taken all the same, and no sixth request follows.
    noteWrite('Library.Book');
    answer([{ id: 1 }]);
  }
  expect((await reading).length).toBe(1);
  expect(line.calls.length).toBe(5);
});

it('after a search that failed, scrolling on does not add its second page to the records of the search before', async () => {
  const line = openLine();
  const books = new Library.BookPageableCollection([], { mode: 'infinite', pageSize: 1 });
  const first = books.fetch({});
  (await line.call(0)).answer({ state: { total: 3 }, items: [{ id: 1 }] });
  await first;
  const failing = books.fetch({ where: { title: 'E' } });
  (await line.call(1)).drop();
  await expect(failing).rejects.toThrow('could not be reached');
  // The list still holds page 1 of 3 from the first search, so there seems to be a next page. As
  // the new query was never answered, it must be asked for from page 1.
  void books.getNextPage();
  expect((await line.call(2)).address).toContain('title=E&page=1');
});

it('records that are deleted together leave every list', async () => {
  const line = openLine();
  const books = new Library.BookCollection([{ id: 1 }, { id: 2 }]);
  const selected = new Library.BookCollection(books.models);
  const deleting = books.deleteMultiple([1]);
  (await line.call(0)).answer({ success: true });
  expect([(await deleting).success, books.length, selected.length]).toEqual([true, 1, 1]);
});

it('a list that is saved whole gives each record its id, and keeps no password', async () => {
  const line = openLine();
  const authors = new Library.AuthorCollection([{ name: 'Austen', password: 'a long password' }]);
  const saving = authors.save();
  const call = await line.call(0);
  // The answer repeats each `cid` that was sent, which ties the id 4 to its record. Afterwards the
  // attributes hold neither the `cid` nor the password.
  call.answer((call.json as { cid: string }[]).map(({ cid }) => ({ cid, id: 4 })));
  expect((await saving).at(0)!.attributes).toEqual({ id: 4, name: 'Austen' });
});

it('a list that is saved whole lays its changes over the present records; what belongs together goes as it stands here', async () => {
  const line = openLine();
  const rows = [1, 2].map(id => ({ id, title: `${id}`, is_lent: 0 }));
  // Taken as coming from the server, these values count as stored, so the title set next is the
  // only change.
  const books = new Library.BookCollection(rows, { fromServer: true });
  books.at(0)!.set({ title: 'Emma' });
  void books.save({ together: 'is_lent' });
  const asking = await line.call(0);
  expect(asking.address).toContain('LibraryBook_id=1|2');
  // Saving reads the present rows first. Of row 1, the title changed here wins, `author_id` 7
  // comes from the server, and `is_lent` stays 0 as here because it is named in `together`. Row 2
  // is not in the answer and is sent as it stands here.
  asking.answer([{ id: 1, title: '1', is_lent: 1, author_id: 7 }]);
  expect((await line.call(1)).json).toMatchObject([
    { id: 1, title: 'Emma', is_lent: 0, author_id: 7 },
    { id: 2, title: '2', is_lent: 0 },
  ]);
});
