/*
 * Checks how a record holds its values, what of them it sends, and how a save fits in with edits
 * made elsewhere or meanwhile. Records are made with plain values, which count as changes made
 * here, or as an answer of the server, which counts as the known state. For requests, a test opens
 * a line, starts the save without awaiting it, awaits the call by its position (from 0), acts if
 * it needs to, answers, and awaits the save last. That order matters: a save settles only once its
 * calls are answered, so awaiting it earlier would hang.
 */
import { describe, expect, it, onTestFinished } from 'vitest';
import { configure } from '../config';
import { datetime, flag, json, number, text, type Row } from '../entity';
import { draft, listOf, recordAt } from './classes';
import { Library } from './testing/library';
import { openLine } from './testing/line';

/**
 * `fromServer` makes the row the state that later changes are measured against. With plain values,
 * the same record would count as new input.
 */
const stored = (row: Row) => new Library.Book(row, { fromServer: true });

describe('values', () => {
  it('tells what changed and what was there before, unless it is done silently', () => {
    const book = new Library.Book({ title: 'Emma', author_id: 5 });
    const heard: unknown[] = [];
    // Each event adds two entries, the value before and the value now, so the six entries expected
    // below stand for three events.
    book.on('change', () => heard.push(book.previous('title'), book.get('title')));
    book.set({ title: 'Persuasion', author_id: '5' }).set({ title: 'Emma' }, { silent: true }).unset('title').reset();
    // The pairs are Emma to Persuasion, Emma to null, and null to Emma. The silent step has no
    // pair of its own but did move the value, which is why `unset` reports "Emma" as the previous
    // title and not "Persuasion". `reset` goes back to what the constructor was given.
    expect(heard).toEqual(['Emma', 'Persuasion', 'Emma', null, null, 'Emma']);
  });

  it('keeps ids and related records in step, whichever changes', () => {
    const austen = new Library.Author({ id: 1, name: 'Austen' });
    const book = new Library.Book({ _author_id: austen, _shelfs: [{ id: 1 }, { id: 2 }] });
    // The text "1" is the same id as the number 1, so setting it must not drop the related record.
    expect([book.get('author_id'), book.set({ author_id: '1' }).related('author_id')]).toEqual([1, austen]);
    // Austen has id 1. Under id 2 she would be the wrong record, so nothing is shown until the
    // right one is known.
    expect(book.set({ author_id: 2 }).related('author_id')).toBeNull();
    // The other direction: the change is made in the related list, and the list of ids has to
    // follow.
    book.related('shelfs')!.add(new Library.Shelf({ id: 3 }));
    expect(book.get('shelfs')).toEqual([1, 2, 3]);
  });

  it('has no record left under a key that was emptied, also where that is no relation', () => {
    // `shelf` is a plain number here, so no relation ties `_shelf` to it. The record under the
    // underscore must still go when the key is emptied.
    const search = draft('Search', { fields: { shelf: number() } }).set({ shelf: 5, _shelf: new Library.Shelf({ id: 5 }) });
    const heard: unknown[] = [];
    search.on('change:shelf', () => heard.push(search.get('shelf'))).clear();
    // One event, and the listener already reads null: the value is emptied before anybody is told.
    expect([heard, search.attributes._shelf]).toEqual([[null], undefined]);
  });

  it('is as good as new once it was cleared', () => {
    const answer = draft('Answer', { fields: { isPublic: flag({ initial: 0, required: true }) } }).set({ isPublic: 1 });
    // `clear` goes back to the field's initial 0 and not to null. `validate` gives undefined when
    // nothing is wrong.
    expect([answer.clear().get('isPublic'), answer.validate()]).toEqual([0, undefined]);
  });

  it('keeps the id of a record that the server names but does not show', () => {
    // Ids and related records are kept in step, so the null under `_author_id` could wipe the 7
    // beside it. From the server it only means that the record is not shown.
    expect(new Library.Book().set({ author_id: 7, _author_id: null }, { fromServer: true }).get('author_id')).toBe(7);
  });

  it('says "change" when the server has news of a related record only, and not when all is as it was', () => {
    const row = (name: string) => ({ id: 1, author_id: 1, _author_id: { id: 1, name } });
    const book = stored(row('Austin'));
    // The first entry is read before anything is heard. Only the second one expected below comes
    // from an event.
    const heard = [book.text('author_id')];
    book.on('change', () => heard.push(book.text('author_id')));
    // The first round repeats the known row and must stay silent. In the second, `author_id` is
    // still 1 and only the name inside the related row differs, which has to count as a change of
    // the book.
    for (const name of ['Austin', 'Austen']) book.set(row(name), { fromServer: true });
    expect(heard).toEqual(['Austin', 'Austen']);
  });

  it('knows the fields of each entity before anything runs', () => {
    // The expected type errors guard the types: the type checker complains about such a mark when
    // the line below it has no error. The last one is also checked at run time, where `related`
    // throws.
    const book = new Library.Book();
    // @ts-expect-error There is no such field.
    book.get('titel');
    // @ts-expect-error A title is a text.
    book.set({ title: 5 });
    // @ts-expect-error Only relations lead to other records.
    expect(() => book.related('title')).toThrow('Library.Book has no relation "title"');
  });
});

describe('what travels', () => {
  it('is no mark that belonged to an earlier save, although the server has stored it', () => {
    const fields = { name: text(), is_closing: flag({ transient: true }) };
    const answer: Row = { id: 1, name: 'A', is_closing: 1 };
    const report = draft('Report', { fields }).set(answer, { fromServer: true });
    // The 1 in the answer is not taken in at all: the value reads as null, and nothing of it is
    // sent.
    expect([report.get('is_closing'), report.toJSON()]).toEqual([null, { id: 1, name: 'A' }]);
    // Set here, the same mark does travel, since it now belongs to the coming save.
    expect(report.set({ is_closing: 1 }).toJSON()).toMatchObject({ is_closing: 1 });
  });

  it('is a secret that the server has answered, where that belongs to the record', () => {
    const fields = { password: text({ secret: true }), token: text({ secret: 'here' }) };
    const answer: Row = { id: 1, password: 'hashed', token: 'T' };
    // With `secret: true` the answered value is not sent back, so "hashed" cannot be stored as if
    // it were a new password. With `secret: 'here'` the token stays part of the record.
    expect(draft('Account', { fields }).set(answer, { fromServer: true }).toJSON()).toEqual({ id: 1, token: 'T' });
  });

  it('is the whole record, without what the server computes and without id lists that were not changed here', () => {
    const book = stored({ id: 1, title: 'Emma', published: '23-12-1815', loans: 4, shelfs: [1], author_id: 2, _author_id: { id: 2 } });
    expect(book.get('published')).toBe('1815-12-23');
    // The date is read year-first but goes back day-first, as it came. `loans`, `shelfs` and the
    // nested author are left out; the author travels as its id.
    expect(book.toJSON()).toEqual({ id: 1, title: 'Emma', published: '23-12-1815', author_id: 2 });
    expect(book.set({ shelfs: [1, 2] }).toJSON()).toMatchObject({ shelfs: [1, 2] });
  });

  it('is the id of a chosen record alone, also where the field is no relation', () => {
    const answer: Row = { id: 1, group: 4 };
    const redirect = draft('Redirect', { fields: { group: number() } }).set(answer, { fromServer: true });
    // A record chosen for a plain number field is held beside it for display. Sending it along
    // would carry its old name to the server.
    redirect.set({ group: 5, _group: new Library.Shelf({ id: 5, name: 'Old name' }) });
    expect([redirect.toJSON(), redirect.changes()]).toEqual([
      { id: 1, group: 5 },
      { id: 1, group: 5 },
    ]);
  });

  it.each([
    [{ id: 1 }, '1.0.2'],
    [{ id: 1, _version: '1.0.1' }, '1.0.1'],
  ])('of %j, has the version %s', (row, _version) => {
    const note = draft('Note', { fields: { _version: text({ initial: '1.0.2', stamped: true }) } });
    // The initial version fills the gap only where the row has none. A record stored under 1.0.1
    // keeps that, although new ones get 1.0.2.
    expect(note.set(row, { fromServer: true }).toJSON()).toEqual({ id: 1, _version });
  });

  it.each([
    ['0000-00-00', null],
    ['00-00-0000 00:00:00', null],
    ['', null],
    ['1815-12-23', '1815-12-23'],
  ])('is the date %j as it came, whatever it is read as', (published, read) => {
    const book = stored({ id: 1, published });
    // Two views of one value: `get` gives null for a zero date, while `toJSON` gives the original
    // text. Saving an untouched record therefore does not rewrite its dates.
    expect([book.get('published'), book.toJSON()]).toEqual([read, { id: 1, published }]);
  });

  it.each([
    ['{"text":"Emma"}', { text: 'Emma' }, json()],
    ['{Emma', '{Emma', json()],
    ['[1]', '[1]', json({ control: 'TextField' })],
  ])('is the JSON %j as it came, whatever it is read as', (data, read, field) => {
    const row: Row = { id: 1, data };
    const answer = draft('Answer', { fields: { data: field } }).set(row, { fromServer: true });
    // Text that cannot be parsed stays text, and a field with a text control is not parsed at all.
    // The row is compared as a whole, so parsed JSON must go back as the very same string, not
    // written anew.
    expect([answer.get('data'), answer.toJSON()]).toEqual([read, row]);
  });

  it.each([
    ['23-12-1815 18:00:00', '1815-12-23 18:00:00'],
    ['00-00-0000 00:00:00', '00-00-0000 00:00:00'],
  ])('has %j year-first, touched or not, where only the answer about one record is day-first', (start, sent) => {
    const reading = draft('Reading', { fields: { start: datetime({ dayFirst: 'alone' }), end: datetime({ dayFirst: 'alone' }) } });
    const row: Row = { id: 1, start, end: start };
    // `start` stays untouched and `end` is set, so both ways to the year-first form are covered in
    // one record.
    reading.set(row, { fromServer: true }).set({ end: '1815-12-24 10:00:00' });
    expect(reading.toJSON()).toEqual({ id: 1, start: sent, end: '1815-12-24 10:00:00' });
  });

  it('has no new record in place of one that came as an empty list', () => {
    const none = { id: 1, author_id: null, _author_id: [] };
    // The empty list is tried on a fresh record and on one that had author 5. In the second, the
    // old author must go as well.
    for (const book of [stored(none), stored({ id: 1, author_id: 5, _author_id: { id: 5 } }).set(none, { fromServer: true })])
      expect([book.related('author_id'), book.toJSON()]).toEqual([null, { id: 1, author_id: null }]);
  });

  it('takes along a related record that is new, under id 0, and forgets its password afterwards', async () => {
    const line = openLine();
    const book = new Library.Book({ title: 'Emma', _author_id: { name: 'Austen', password: 'a long password' } });
    const saving = book.save();
    const call = await line.call(0);
    // Id 0 tells the server that the author is new and is to be made from the nested record.
    expect(call.json).toMatchObject({ author_id: 0, _author_id: { name: 'Austen', password: 'a long password' } });
    call.answer({ id: 1, author_id: 9, _author_id: { id: 9, name: 'Austen' } });
    await saving;
    expect([book.get('author_id'), book.related('author_id')!.id]).toEqual([9, 9]);
    // The answer does not mention the password, so merging the answer alone would leave it in
    // memory.
    expect(JSON.stringify(book.related('author_id')!.attributes)).not.toContain('long password');
  });

  it('is nothing when a part is invalid; a part need not point back yet', async () => {
    const line = openLine();
    // The error of the part is reported under the key of its relation, `chapters`.
    await expect(new Library.Book({ title: 'Emma', _chapters: [{}] }).save()).rejects.toMatchObject({
      errors: { chapters: expect.any(String) },
    });
    // Validation comes before the first request, so an invalid part leaves no trace on the line.
    expect(line.calls).toEqual([]);
    // The chapter has no `book_id`, and cannot have one: its book gets an id only by this save.
    expect(new Library.Book({ title: 'Emma', _chapters: [{ heading: 'One' }] }).isValid()).toBe(true);
  });
});

describe('saving', () => {
  it('shows nothing of an update that was refused', async () => {
    const line = openLine();
    const book = stored({ id: 1, title: 'Emma', is_lent: 0 });
    const updating = book.update({ is_lent: 1 });
    // For a stored record, call 0 asks for its present state, so the refusal comes before anything
    // is sent.
    (await line.call(0)).answer({ message: 'Not yours' }, { status: 403 });
    await expect(updating).rejects.toThrow('Not yours');
    // `update` shows its values only once the server has accepted them. No step back is needed
    // after a refusal.
    expect(book.get('is_lent')).toBe(0);
  });

  it('keeps what was typed while the request was under way', async () => {
    const line = openLine();
    const book = stored({ id: 1, title: 'Emma' });
    const saving = book.save({ is_lent: 1 });
    // `saveOver` answers the request for the present record with this row and gives back the call
    // that follows, which carries the save.
    const call = await line.saveOver({ id: 1, title: 'Emma' });
    book.set({ title: 'Emma II' });
    call.answer({ id: 1, title: 'Emma', is_lent: 1 });
    // The answer becomes the known state, so `is_lent` is no longer a change. "Emma II" was typed
    // after sending and still differs from it.
    expect((await saving).changes()).toEqual({ id: 1, title: 'Emma II' });
  });

  it('keeps a relation that was chosen, and a part that was typed in, while the request was under way', async () => {
    const line = openLine();
    // A function, so that each use gets objects of its own and no edit of the record can leak into
    // an answer.
    const row = () => ({ id: 1, title: 'Emma', author_id: 1, _author_id: { id: 1 }, _chapters: [{ id: 1, heading: 'One' }] });
    const book = stored(row());
    const saving = book.save();
    const call = await line.saveOver(row());
    book.set({ author_id: 2 }).related('chapters')!.at(0)!.set({ heading: 'First' });
    call.answer(row());
    // Of the part, only its id and the changed heading are left.
    expect((await saving).changes()).toEqual({ id: 1, author_id: 2, _chapters: [{ id: 1, heading: 'First' }] });
  });

  it('keeps a part that was added while the request was under way, beside those that learn their ids', async () => {
    const line = openLine();
    const book = new Library.Book({ title: 'Emma', _chapters: [{ heading: 'One' }] });
    const saving = book.save();
    const call = await line.call(0);
    // The `cid` is a mark for use on this side and must not reach the server.
    expect(call.json).not.toHaveProperty('_chapters.0.cid');
    book.related('chapters')!.add({ heading: 'Two' });
    call.answer({ id: 1, chapters: [4], _chapters: [{ id: 4, heading: 'One' }] });
    // The answer knows one chapter. "One" takes id 4 from it, and "Two" must neither be dropped
    // nor be given that id.
    expect((await saving).changes()._chapters).toMatchObject([{ id: 4, heading: 'One' }, { heading: 'Two' }]);
  });

  it('two new records that hold each other are each sent once', async () => {
    const line = openLine();
    const [author, book] = [new Library.Author({ name: 'Austen' }), new Library.Book({ title: 'Emma' })];
    // `set` gives back the author, so author and book now hold each other. Writing them out
    // naively would never end.
    book.set({ _author_id: author.set({ _books: [book] }) });
    const saving = book.update({ is_lent: 1 });
    const call = await line.call(0);
    // The book is already on its way as the outer record, so the author's list is sent without it.
    expect(call.json).toMatchObject({ title: 'Emma', _author_id: { name: 'Austen', _books: [] } });
    call.answer({ id: 1, author_id: 2, _author_id: { id: 2 } });
    await saving;
    expect([book.id, author.id]).toEqual([1, 2]);
  });

  it('checks only what was changed, and sends the rest back as it came', async () => {
    const line = openLine();
    const row = { id: '1', title: '', published: 'soon', is_lent: 'NULL' };
    // A copy of the row, since the same row serves as the server's answer further down.
    const book = stored({ ...row });
    // Title "" and `is_lent` "NULL" are not complained of, because they came so. Only the date
    // changed here is checked, on a copy that leaves the book as it is.
    expect(book.copy().set({ published: 'later' }).validate()).toEqual({ published: expect.any(String) });
    void book.save({ author_id: 2 });
    expect((await line.saveOver(row)).json).toEqual({ id: '1', title: '', published: 'soon', is_lent: 'NULL', author_id: 2 });
  });

  it('sends the text that stands for no value in a new record, and where it came so', () => {
    const fields = { resolved: datetime({ dayFirst: true, unset: 'NULL' }) };
    const entry = (values: Row) => draft('Entry', { fields }).set(values, { fromServer: true });
    expect([entry({ id: 1, resolved: 'NULL' }).get('resolved'), draft('Entry', { fields }).isValid()]).toEqual([null, true]);
    // In turn: a new record, one that came with the text, and one that came with null. Only the
    // last sends null, because a stored value goes back in its own form.
    const sent = [{}, { id: 1, resolved: 'NULL' }, { id: 1, resolved: null }].map(values => entry(values).toJSON().resolved);
    expect(sent).toEqual(['NULL', 'NULL', null]);
  });

  it('sends a changed id list once, also when the answer does not name it', async () => {
    const line = openLine();
    const saving = stored({ id: 1, title: 'Emma' }).save({ shelfs: [1] });
    (await line.saveOver({ id: 1, title: 'Emma' })).answer({ id: 1, title: 'Emma' });
    const book = await saving;
    // The answer is silent about `shelfs`, and the sent list counts as stored all the same.
    // Otherwise it would be sent again with each save.
    expect([book.get('shelfs'), book.toJSON(), book.isChanged()]).toEqual([[1], { id: 1, title: 'Emma' }, false]);
  });

  it.each(['save', 'update'] as const)('two at once go one after the other, and make one record with both values (%s)', async how => {
    const line = openLine();
    const book = new Library.Book({ title: 'Emma' });
    // Both start before the book has an id. Run side by side, they would make two records.
    const both = Promise.all([book[how]({ is_lent: 1 }), book[how]({ title: 'Persuasion' })]);
    (await line.call(0)).answer({ id: 1, title: 'Emma', is_lent: 1 });
    // Position 1 is the second save asking for the present record. By then the first has brought
    // id 1, so a PUT follows.
    const second = await line.saveOver({ id: 1, title: 'Emma', is_lent: 1 }, 1);
    expect(second).toMatchObject({ method: 'PUT', json: { id: 1, title: 'Persuasion', is_lent: 1 } });
    second.answer(second.json);
    await both;
  });

  it('a record that is deleted while it is first saved does not stay on the server', async () => {
    const line = openLine();
    const book = new Library.Book({ title: 'Emma' });
    void Promise.all([book.save(), book.destroy()]);
    (await line.call(0)).answer({ id: 7, title: 'Emma' });
    // The id 7 is known only from the answer to the first save, so the delete has to wait for it.
    expect(await line.call(1)).toMatchObject({ method: 'DELETE', address: '/feature/library/librarybook/api/7' });
  });

  it('keeps what is typed while the present record is asked for', async () => {
    const line = openLine();
    const book = stored({ id: 1, title: 'Emma' });
    const saving = book.save({ is_lent: 1 });
    const asking = await line.call(0);
    // Typed between the two requests of one save: the present record has been asked for, and the
    // change is not yet sent.
    book.set({ title: 'Emma II' });
    asking.answer({ id: 1, title: 'Emma' });
    (await line.call(1)).answer({ id: 1, title: 'Emma', is_lent: 1 });
    expect((await saving).changes()).toEqual({ id: 1, title: 'Emma II' });
  });

  // What the form held, what was done there, what the server has by now, and what is sent.
  it.each<[string, Row, (book: InstanceType<typeof Library.Book>) => unknown, Row, Row]>([
    ['another field', { is_lent: 0 }, book => book.set({ is_lent: 1 }), { title: 'Emma II', is_lent: 0 }, { title: 'Emma II', is_lent: 1 }],
    ['an entry of the same list', { shelfs: [1, 2] }, book => book.set({ shelfs: [2, 4] }), { shelfs: [1, 2, 3] }, { shelfs: [2, 4, 3] }],
    [
      'parts of the same list',
      { _chapters: [1, 2, 3].map(id => ({ id, heading: `${id}`, book_id: 1 })) },
      book => {
        const chapters = book.related('chapters')!;
        chapters.at(0)!.set({ heading: 'One' });
        // `at(1)` is chapter 2. Meanwhile the server's chapter 1 has moved to book 7, chapter 2
        // was renamed and chapter 4 was added. Sent are chapter 1 with both changes, the new one
        // and chapter 4. The removal wins over the renaming.
        chapters.remove(chapters.at(1)!).add({ heading: 'New', book_id: 1 });
      },
      {
        _chapters: [
          { id: 1, heading: '1', book_id: 7 },
          { id: 2, heading: 'II' },
          { id: 4, heading: '4' },
        ],
      },
      {
        chapters: [1, 4],
        _chapters: [
          { id: 1, heading: 'One', book_id: 7 },
          { heading: 'New', book_id: 1 },
          { id: 4, heading: '4' },
        ],
      },
    ],
    [
      'a part that is emptied here',
      { _label_id: { id: 2 } },
      book => book.unset('label_id'),
      { label_id: 2, _label_id: { id: 2 } },
      { label_id: null },
    ],
  ])('keeps what somebody else has changed meanwhile: %s', async (_, before, change, present, sent) => {
    const line = openLine();
    const book = stored({ id: 1, title: 'Emma', ...before });
    change(book);
    void book.save();
    // Three states meet: what the form held, what it holds now, and what the server has. For the
    // list, [1, 2] became [2, 4] here and [1, 2, 3] there: 1 was removed here, 4 added here and 3
    // added there, which gives [2, 4, 3].
    expect((await line.saveOver({ id: 1, title: 'Emma', ...present })).json).toEqual({ id: 1, title: 'Emma', ...sent });
  });

  it('an order that was given up here does not undo that of a colleague', async () => {
    const line = openLine();
    const row = (ids: number[]) => ({ id: 1, chapters: ids, _chapters: ids.map(id => ({ id, heading: `${id}`, book_id: 1 })) });
    const book = stored(row([1, 2]));
    const chapters = book.related('chapters')!;
    // `reverse` works in place, so it is given a copy of the models.
    chapters.set([...chapters.models].reverse());
    // The server's row puts the order back to 1, 2, so the reversal no longer counts as a change
    // made here.
    book.set(row([1, 2]), { fromServer: true });
    chapters.at(0)!.set({ heading: 'New' });
    void book.save();
    // The colleague's order 2, 1 stands, and the new heading goes to chapter 1 by its id, not by
    // its place.
    expect((await line.saveOver(row([2, 1]))).json).toMatchObject({ _chapters: [{ id: 2 }, { id: 1, heading: 'New' }] });
  });

  it('sends what a button sets also where the record has it already: the server may have something else by now', async () => {
    const line = openLine();
    void stored({ id: 1, title: 'Emma', is_lent: 0 }).update({ is_lent: 0 });
    // 0 is what the record held already, so a comparison with the known state would send nothing
    // and leave the colleague's 1 in place.
    expect((await line.saveOver({ id: 1, title: 'Emma', is_lent: 1 })).json).toEqual({ id: 1, title: 'Emma', is_lent: 0 });
  });

  it.each([[[]], [{}], [null], [{ id: 0 }], [{ id: null }]])(
    'a record that the server answers with %j is gone, for who opens it and for who saves it',
    async none => {
      const line = openLine();
      const book = stored({ id: 1, title: 'Emma' });
      // The expectations are attached before any answer is given, so that no rejection goes
      // unhandled.
      const attempts = [book.copy().fetch(), book.save({ is_lent: 1 })].map(attempt =>
        expect(attempt).rejects.toMatchObject({ status: 404, message: 'This book is not there. It may have been deleted.' }),
      );
      // Each attempt has one request under way, so the positions 0 and 1 are also those of the
      // calls.
      for (const position of attempts.keys()) (await line.call(position)).answer(none);
      await Promise.all(attempts);
      // The ids 0 and null in the answers must not be taken over by the record.
      expect(book.id).toBe(1);
    },
  );

  it('a copy changes neither the record nor its parts and lists until it is taken over', () => {
    const book = stored({ id: 1, title: 'Emma', _chapters: [{ id: 1, heading: 'One' }], _shelfs: [{ id: 1 }] });
    const copy = book.copy();
    copy.related('chapters')!.at(0)!.set({ heading: 'First' });
    copy.related('shelfs')!.add({ id: 2 });
    // Read afresh at each call, so the same look serves before and after `take`.
    const seen = () => [book.related('chapters')!.at(0)!.get('heading'), book.get('shelfs')];
    expect(seen()).toEqual(['One', [1]]);
    book.take(copy);
    expect(seen()).toEqual(['First', [1, 2]]);
  });
});

it.each<[string, () => Promise<unknown>]>([
  ['a record', () => stored({ id: 1 }).fetch()],
  ['the record that a change goes over', () => stored({ id: 1 }).save({ title: 'Emma' })],
  ['a list', () => listOf('Library.Book').fetch()],
])('whoever asks for %s reads why it is refused, also where the refusal has the status of a success', async (_, ask) => {
  const { call } = openLine();
  const asking = ask();
  // No status is given, so this passes for a success. The `message` without any record is what
  // makes it a refusal.
  (await call(0)).answer({ message: 'This book is on loan', errors: {} });
  await expect(asking).rejects.toThrow('This book is on loan');
});

it.each([{ id: 0 }, { id: null }, {}, [], null])(
  'a look-up by an empty filter says so, and stays new when the answer is %j',
  async answer => {
    const line = openLine();
    // Id 0 asks for the record that matches the filter, so the filter must be sent even when it is
    // empty. Left out, as empty values usually are, it would let the server answer with just
    // anyone's record.
    const finding = new Library.Book({ id: 0 }).fetch({ where: { author_id: null }, expand: ['author_id.books'] });
    const call = await line.call(0);
    expect(call.address).toBe('/feature/library/librarybook/api/0?LibraryBook_author_id=&expand=author.books');
    call.answer(answer);
    // Finding nothing is a normal outcome of a look-up, unlike asking by a known id, where the
    // same answers are an error.
    expect((await finding).isNew()).toBe(true);
  },
);

// Id 0 would mean "the one that matches", so an address without a usable id is turned into -1,
// which asks for one particular record.
it.each([
  ['7', 7],
  ['0', -1],
  ['', -1],
  [undefined, -1],
])('the address %j asks for the record %i, and never for any that matches', async (id, asked) => {
  const { call } = openLine();
  void recordAt('Library.Book', id)
    .fetch()
    .catch(() => {});
  expect((await call(0)).address).toBe(`/feature/library/librarybook/api/${asked}`);
});

it('takes an answer without an id when it has asked by one, as for the figures of a chart', async () => {
  const { call } = openLine();
  const asking = new Library.Book({ id: 4 }).fetch();
  (await call(0)).answer({ title: 'Emma' });
  const book = await asking;
  // The book keeps the 4 it was asked by. A missing id is accepted here, whereas an id of 0 or
  // null means that there is no record.
  expect([book.id, book.get('title')]).toEqual([4, 'Emma']);
});

it('on an administrator’s page asks for one record at the administration’s address, and for several at the usual one', async () => {
  configure({ isAdmin: true });
  // The configuration is shared with the other tests. This puts it back even when an expectation
  // below fails.
  onTestFinished(() => void configure({ isAdmin: false }));
  const { call } = openLine();
  void stored({ id: 1 }).fetch();
  expect((await call(0)).address).toMatch(/^\/admin\//);
  void listOf('Library.Book').fetch();
  expect((await call(1)).address).toMatch(/^\/feature\//);
  void listOf('Library.Book').deleteMultiple([1]);
  // A single id still counts as several records here: the kind of request decides the address, not
  // the number of ids.
  expect((await call(2)).address).toMatch(/^\/feature\//);
});
