import { html } from 'lit-html';
import { beforeAll, expect, onTestFinished, test, vi } from 'vitest';
import { cdp, page, userEvent } from 'vitest/browser';
import '../../../entities';
import { longLists, Residents } from '../../../gallery/examples/long-lists';
import { people, personRows } from '../../../gallery/people';
import { show } from '../../../gallery/testing';
import { Form } from '../../controls';
import { connect, pagedListOf, type AnyRecord } from '../../data';
import { EmptyView, HtmlView, SuperList, type SuperListOptions } from '..';

// A fixed size, because the number of rows in sight depends on it.
beforeAll(() => page.viewport(1200, 800));

const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true });
const rows = () => [...document.querySelectorAll<HTMLElement>('.veska-super-list-list-row')];
/**
 * The first column of the drawn rows, from top to bottom.
 */
const shown = () => rows().map(row => row.querySelector('.leading')!.textContent.trim());
const frame = () => document.querySelector<HTMLElement>('.veska-super-list-list')!;
/**
 * Unless a test says otherwise there are four people, by id: Ava, Leila, Noah and Amara.
 */
const listWith = (options: Partial<SuperListOptions<AnyRecord>>) =>
  show(() => new SuperList({ collection: people(4), columns: ['firstname'], ...options } as SuperListOptions<AnyRecord>));
/**
 * An input whose label carries the record's id, so that a test can tell whose row is open and
 * whether typed text survived.
 */
const note = ({ model }: { model: AnyRecord }) => new HtmlView({ html: html`<input aria-label="Note on ${model.id}">` });

/**
 * Filling the field does not search yet; the Enter does.
 */
async function search(text: string) {
  await page.getByRole('searchbox').fill(text);
  await userEvent.keyboard('{Enter}');
}

/** Stands in for the server, and answers what was asked of it. */
function answerWith(answer: (asked: URLSearchParams) => Response) {
  const asked: string[] = [];
  connect({
    send(address) {
      const { searchParams } = new URL(address, location.href);
      // Notes a request as "name,value" pairs with spaces between them, and leaves out parameters
      // about pages, which these tests do not compare.
      asked.push([...searchParams].filter(([name]) => !name.includes('page')).join(' '));
      return answer(searchParams);
    },
  });
  return asked;
}

test('of ten thousand records only those in sight are drawn, down to the last, and an open row keeps what was typed', async () => {
  const list = show(longLists.examples['ten thousand records']);
  const nearEnd = vi.fn();
  list.on('nearEnd', nearEnd);
  await button(/^More about ./)
    .nth(1)
    .click();
  await page.getByLabelText('Last name').fill('Half typed');
  // Takes the opened row far out of sight, where an ordinary row would no longer be drawn.
  frame().scrollTop = frame().scrollHeight;
  await expect.element(page.getByText('10000@example.org')).toBeInViewport();
  // The limit of 50 leaves room for different row heights, yet is far below ten thousand.
  expect([rows().length < 50, nearEnd.mock.calls.length > 0]).toEqual([true, true]);
  await button('Email').click();
  await search('sato9@');
  expect(shown()).toEqual(['Leila', 'Tom']);
  // The open row is among the two found, and after scrolling, sorting and searching it still has
  // the unsaved text.
  await expect.element(page.getByRole('textbox', { name: 'Last name' })).toHaveValue('Half typed');
});

test('a printed list has all its rows, and on the screen only those in sight again', async () => {
  listWith({ collection: people(200) });
  // The events are sent by hand, in the order of these keys. The rows are counted straight after
  // each one, so the list has to redraw before the event returns.
  for (const [event, isWhole] of Object.entries({ beforeprint: true, afterprint: false })) {
    window.dispatchEvent(new Event(event));
    expect(rows().length === 200).toBe(isWhole);
  }
});

test('a list begins with the same name for everybody, whatever language their browser speaks', async () => {
  const speak = async (locale?: string) => void (await cdp().send('Emulation.setLocaleOverride', { locale }));
  // Registered before the language changes, so that it is put back even when the test fails.
  onTestFinished(() => speak());
  await speak('da-DK');
  // Danish sorts "Aa" after "Z". This proves that the setting took hold; without it the check at
  // the end would pass for the wrong reason.
  expect('Aarav'.localeCompare('Zoe')).toBe(1);
  const collection = people(2);
  for (const [index, firstname] of ['Zoe', 'Aarav'].entries()) collection.at(index)!.set({ firstname });
  listWith({ collection, defaultOrder: 'firstname' });
  expect(shown()).toEqual(['Aarav', 'Zoe']);
});

test('a heading sorts up, down and off, by keyboard, and leaves the records as they are', async () => {
  const collection = people(4);
  const list = listWith({
    collection,
    columns: [person => html`<b title=${person.id}>${person.text('firstname')}</b>`],
    sort: ['Name'],
    defaultOrder: 'id',
  });
  const orders = [];
  button('Name').element().focus();
  // Up, down, off and up again. The third press brings back the order by id, which `defaultOrder`
  // makes possible.
  for (let press = 0; press < 4; press++) {
    await userEvent.keyboard('{Enter}');
    orders.push(shown().join(' '));
  }
  expect(orders).toEqual(['Amara Ava Leila Noah', 'Noah Leila Ava Amara', 'Ava Leila Noah Amara', 'Amara Ava Leila Noah']);
  await expect.element(page.getByRole('status')).toHaveTextContent('4 members, sorted by Name, ascending');
  // Sorting works on a copy; the collection keeps its own order.
  expect(collection.models.map(({ id }) => id)).toEqual([1, 2, 3, 4]);
  list.destroy();
  listWith({ collection, sort: true });
  // Ava comes first in the collection, so Amara at the top shows that a list without
  // `defaultOrder` starts out sorted.
  expect(shown()[0]).toBe('Amara');
});

test('what is changed or added during a search is there when the search ends', async () => {
  const collection = people(4);
  // The second column answers the number 0, which must be drawn and not taken for an empty cell.
  listWith({ collection, search: 'firstname', autoClearSearch: true, columns: ['firstname', () => 0] });
  await search('NOAH');
  // Ava is hidden by the search for Noah at this moment. Her new name looks like markup, to see
  // that it is shown as plain text.
  collection.get(1)!.set({ firstname: '<b>Eve</b>' });
  collection.add({ id: 9, firstname: 'Zoe' });
  await search('le');
  expect(shown()).toEqual(['Leila']);
  // No Enter follows, as `autoClearSearch` ends the search by itself.
  await page.getByRole('searchbox').clear();
  expect(shown()).toEqual(['<b>Eve</b>', 'Leila', 'Noah', 'Amara', 'Zoe']);
  expect(rows()[0]!.lastElementChild!.textContent).toBe('0');
});

test('one row is open at a time; it speaks through the list, and gives the focus back when it closes', async () => {
  const saved = vi.fn();
  const views = new Map<unknown, HtmlView>();
  // Keeps each view under its record's id, so that the test can later ask which one was destroyed.
  listWith({ singleExtendOnly: true, extendedView: options => views.set(options.model.id, note(options)).get(options.model.id)! }).on(
    'saved',
    saved,
  );
  await button(/^More about ./)
    .nth(0)
    .click();
  await button(/^More about ./)
    .nth(2)
    .click();
  // The list must raise this as "saved", without the prefix, and with the same argument.
  views.get(3)!.trigger('superlist:saved', 3);
  expect([views.get(1)!.isDestroyed, views.get(3)!.isDestroyed, saved.mock.calls]).toEqual([true, false, [[3]]]);

  // Queries by role pass over hidden elements, so the buttons found from here on belong to the
  // second list.
  document.querySelector('main')!.hidden = true;
  show(() => new Residents({ collection: people(2) }));
  await button(/^More about ./)
    .nth(1)
    .click();
  await button('Cancel').click();
  await expect.element(button(/^More about ./).nth(1)).toHaveFocus();
});

test('rows that always stand open are drawn only in sight, but for one that was typed in', async () => {
  listWith({ collection: people(2000), extendedView: note, extendedViewAlwaysShown: true });
  await page.getByLabelText('Note on 2', { exact: true }).fill('Half typed');
  // Moves the focus elsewhere, so that the row for 2 is kept for its text and not for having the
  // focus.
  await page.getByLabelText('Note on 3', { exact: true }).click();
  await expect
    .poll(() => {
      // Scrolls again at each attempt, because the full height may change as open rows are drawn
      // and a single jump could stop short.
      frame().scrollTop = frame().scrollHeight;
      return rows().at(-1)?.dataset.modelId;
    })
    .toBe('2000');
  expect(rows().length).toBeLessThan(30);
  await expect.element(page.getByLabelText('Note on 2', { exact: true })).toHaveValue('Half typed');
});

test('selecting all takes what was found, drawn or not, each once; a row that is let go of closes', async () => {
  const collection = people(1300);
  // A list of its own with another object for the person with id 1: the two must be recognised as
  // the same record.
  const multiEditSelected = people(1);
  listWith({ collection, sort: true, search: 'firstname', multiEdit: true, multiEditSelected, extendedView: note });
  await expect.element(page.getByLabelText('Select ava.cohen1@')).toBeChecked();
  await search('Ava');
  await page.getByLabelText('Select all').click();
  // The search finds 100 people called Ava. The one selected before is among them and is not
  // counted twice.
  expect(multiEditSelected.length).toBe(100);
  await button(/^More about ./)
    .first()
    .click();
  // A press on the name lets go of the first row, which leaves 99 selected and closes its note.
  await page.getByText('Ava').first().click();
  await expect.element(page.getByLabelText('Note on 1')).not.toBeInTheDocument();
  expect([multiEditSelected.length, collection.length]).toEqual([99, 1300]);
  await expect.element(page.getByLabelText('Select all')).toBePartiallyChecked();
});

test('groups start collapsed, stay as they were left, and are selected whole', async () => {
  const collection = people(6);
  const multiEditSelected = people(0);
  listWith({ collection, groupBy: 'house', multiEdit: true, multiEditSelected, selectGroupHeaderOnClicked: true });
  // The rows of collapsed groups are not drawn, so no names are found.
  expect(shown()).toEqual([]);
  await button('Show').last().click();
  // Joins the group that was just opened, and must show up there without closing it.
  collection.add({ id: 9, firstname: 'Zoe', house: 'Wattle House' });
  // A press on a heading selects the group's records, 2 and 5, although their rows stay hidden.
  await page.getByText('Banksia Court').click();
  expect([shown(), multiEditSelected.models.map(({ id }) => id)]).toEqual([
    ['Ava', 'Amara', 'Zoe'],
    [2, 5],
  ]);
});

test('a cell is pressed by pointer or key', async () => {
  const pressed = vi.fn();
  listWith({ columnClickable: true }).on('childview:columnClickable:columnClicked', (_, record) => pressed(record.id));
  await page.getByText('Leila').click();
  // The click was in the row of record 2, so Tab moves on to the button in the row of record 3.
  await userEvent.keyboard('{Tab}{Enter}');
  expect(pressed.mock.calls).toEqual([[2], [3]]);
});

test('a pageable list asks the server to sort and to filter, and says when that failed', async () => {
  let isDown = true;
  const asked = answerWith(() =>
    isDown ? Response.json({ message: 'Down for a moment.' }, { status: 503 }) : Response.json(personRows(2)),
  );
  // The first fetch fails on purpose, and "Try again" has to repeat it once the server is back.
  const collection = pagedListOf('Core.Member');
  listWith({
    collection,
    mode: 'pageable',
    sort: ['Name'],
    sortComparator: ['Member.firstname'],
    defaultOrder: true,
    switchFilter: 'active',
    switchNegate: true,
  });
  await collection.fetch().catch(() => {});
  await expect.element(page.getByText('Down for a moment.')).toBeVisible();
  isDown = false;
  // Each press waits for its answer, so that the requests are noted one by one and in order.
  for (const control of [button('Try again'), button('Name'), button('Name'), page.getByRole('switch'), button('Name')]) {
    await control.click();
    await expect.poll(() => collection.isLoading).toBe(false);
  }
  // The first two requests are the failed one and its repetition. With `switchNegate`, turning the
  // switch on asks for 0; the last press ends the sorting but keeps that filter.
  expect(asked.slice(2)).toEqual([
    'sort,Member.firstname direction,ASC',
    'sort,Member.firstname direction,DESC',
    'CoreMember_active,0 sort,Member.firstname direction,DESC',
    'CoreMember_active,0',
  ]);
  await expect.element(page.getByRole('switch')).toBeChecked();
});

test('a new record joins the list once, and only when it has been saved', async () => {
  answerWith(() => Response.json({ id: 7 }));
  const collection = people(0);
  const made: AnyRecord[] = [];
  // `push` answers the new length, which is never 0, so the note is the view that gets made.
  listWith({ collection, createView: options => (made.push(options.model) ? note(options) : new EmptyView({})) });
  // The presses open the form, close it and open it again with a second new record, hence two made
  // in all.
  for (let press = 0; press < 3; press++) await button('Add Member').click();
  await made[1]!.save({ firstname: 'Zoe', lastname: 'Reed', email: 'zoe@example.org' });
  // Saving once more must not add the record a second time.
  await made[1]!.save();
  await expect.poll(shown).toEqual(['Zoe']);
  // No input is left, so the form closed after saving.
  expect([made.length, document.querySelector('input')]).toEqual([2, null]);
});

test('the first field of a new record has the focus, also where its control comes late', async () => {
  const fields = { title: { control: 'HtmlComboBox', hasFilter: true, options: ['Mr', 'Ms'] }, firstname: {} } as const;
  // The first field is a combo box with a filter, whose input may appear after the form itself.
  listWith({ createView: ({ model }) => new Form({ model, fields }) });
  await button('Add Member').click();
  await expect.element(page.getByRole('combobox', { name: 'Title' })).toHaveFocus();
});

// The function differs from a plain false: it gives up the table and keeps the search field.
test.each([
  [true, { hasSearch: false, hasTable: false }],
  [false, { hasSearch: true, hasTable: true }],
  [() => false, { hasSearch: true, hasTable: false }],
])('an empty list with emptyViewHidesAll %s has %j', (emptyViewHidesAll, wanted) => {
  const { el } = listWith({ collection: people(0), search: 'email', emptyView: EmptyView, emptyViewHidesAll });
  expect({ hasSearch: !!el.querySelector('input'), hasTable: !!el.querySelector('table') }).toEqual(wanted);
  // Holds in all three cases, whether the message stands in the table or in its place.
  expect(el.textContent).toContain('There are no results');
});

test('a column of views is sorted by what they say, and those that were only read go again', async () => {
  // Collects the views that were made just to read their text as well as those on show.
  const made: HtmlView[] = [];
  const cell = (model: AnyRecord) => {
    made.push(new HtmlView({ model, html: html`${model.text('firstname')}` }));
    return made.at(-1);
  };
  listWith({ collection: people(3), columns: [cell], sort: ['Name'] });
  await button('Name').click();
  await button('Name').click();
  await expect.poll(shown).toEqual(['Noah', 'Leila', 'Ava']);
  // Three records need three views; those made in passing for sorting must be destroyed.
  expect(made.filter(view => !view.isDestroyed)).toHaveLength(3);
});
