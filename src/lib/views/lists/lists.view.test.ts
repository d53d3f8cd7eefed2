/*
 * Tries the tables, pagers, sortable lists, tiles, trees, links and progress views, and
 * `HtmlView`, in a real browser, judging them mainly by the texts, focus and events that result.
 * `button` gives a locator that is looked up anew at each use, whereas `texts` reads the page at
 * once and is therefore polled wherever the drawing may come later. The drag tests share `teams`,
 * which sets up two lists, and `dragByKeys`, which carries one item by keyboard.
 */
import { html } from 'lit-html';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import '../../../entities';
import { progress, tables, Teams, ways } from '../../../gallery/examples/tables-and-tabs';
import { pagedPeople, people } from '../../../gallery/people';
import { show } from '../../../gallery/testing';
import { recordOf, type AnyList, type AnyRecord } from '../../data';
import { HtmlView, LinksList, NoActionPaginationView, ProgressBar, ProgressCircle, TableView } from '..';

/**
 * Without `exact`, "Page 1" would match "Page 10" too.
 */
const button = (name: string) => page.getByRole('button', { name, exact: true });
const texts = (selector: string) => [...document.querySelectorAll(selector)].map(element => element.textContent.trim());
const names = (list: AnyList) => list.models.map(person => person.text('firstname'));

test('the pager turns a table, keeps the present page among its numbers, and keeps the focus at the end', async () => {
  show(tables.examples.paged);
  await button('Last').click();
  await expect.poll(() => texts('.page-index')).toEqual(['4', '5', '6', '7', '8']);
  await expect.element(button('Last')).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByText('mia.anders32@example.org')).toBeVisible();
});

// Nine people at three a page make three pages. The list stays on page 1 throughout, so Previous
// and Page 1 have nothing to announce, Next announces 2 and Last 3. `force` keeps the click from
// waiting for a button to be enabled.
test('a pager that only announces leaves the list alone, and one page needs none', async () => {
  const collection = pagedPeople(9, { pageSize: 3 });
  const go = vi.fn();
  show(() => new NoActionPaginationView({ collection })).on('veska:pagination:go', go);
  for (const name of ['Previous', 'Page 1', 'Next', 'Last']) await button(name).click({ force: true });
  expect([go.mock.calls, collection.state.currentPage]).toEqual([[[2], [3]], 1]);
  expect(show(() => new NoActionPaginationView({ collection: pagedPeople(3) })).el.children).toHaveLength(0);
});

test('a table that was empty shows what is added, as text', async () => {
  const collection = people(0);
  show(() => new TableView({ collection, columns: { Name: 'firstname', Fines: () => 0 }, emptyTemplate: 'Nobody' }));
  await expect.element(page.getByText('Nobody')).toBeVisible();
  collection.add({ firstname: '<img src=x>' });
  // Exactly two cells also means that the notice "Nobody" has gone.
  await expect.poll(() => texts('tbody td')).toEqual(['<img src=x>', '0']);
});

test('buttons are named after their row, and a row that goes hands the focus to the same one of the next, the last to the row before', async () => {
  const collection = people(3);
  const Commands = (person: AnyRecord) => html`<button @click=${() => collection.remove(person)}>Remove</button>`;
  show(() => new TableView({ collection, columns: { Commands } }));
  const [first, second, third] = collection.models.map(({ displayText }) => displayText);
  (button(`Remove ${second}`).element() as HTMLElement).focus();
  // Removing the second row brings the third into its place, so that one gets the focus. Once the
  // third goes too, nothing follows, and the focus falls back to the first. The names were read
  // beforehand, as removed records leave the list.
  for (const next of [third, first]) {
    await userEvent.keyboard('{Enter}');
    await expect.element(button(`Remove ${next}`)).toHaveFocus();
  }
});

test('an order shows its lines and sums as they are', () => {
  show(tables.examples.order);
  expect(texts('tbody tr:last-child td')).toEqual(['TOTE', '1', 'Tote bag <large>', '12.5', '0', '12.5']);
  // The last sum is that of the two above it: 42.5 + 4 = 46.5.
  expect(texts('tfoot td:last-child')).toEqual(['42.5', '4', '46.5']);
});

async function teams() {
  const [left, right] = [people(3), people(0)];
  const view = show(() => new Teams({ left, right }));
  // The lists count as ready once the grip of the last person bears this attribute. Keys sent
  // sooner might find a plain button.
  await expect.element(button('Move Noah')).toHaveAttribute('aria-roledescription');
  return { left, right, lists: view.lists };
}

async function dragByKeys(name: string, ...keys: string[]) {
  const grip = button(`Move ${name}`).element() as HTMLElement;
  const item = grip.closest('.veska-sortable > *')!;
  grip.focus();
  await userEvent.keyboard('{Enter}');
  // An arrow pressed before the item is picked up would not move it.
  await expect.poll(() => item.hasAttribute('data-dnd-dragging')).toBe(true);
  for (const key of keys) {
    const place = () => [...item.parentElement!.children].indexOf(item);
    const before = place();
    await userEvent.keyboard(key);
    // Enter and Escape end the drag, so there is no new place to wait for.
    if (!key.includes('Arrow')) continue;
    await expect.poll(place).not.toBe(before);
    await expect.element(button(`Move ${name}`)).toHaveFocus(); // Or a screen reader keeps the next key for itself.
  }
  await expect.poll(() => item.hasAttribute('data-dnd-dragging')).toBe(false);
}

test('an item is dragged by keyboard, and Escape puts it back', async () => {
  const { left, lists } = await teams();
  const stopped = vi.fn();
  lists[0]!.on('sortStop', stopped);
  await dragByKeys('Ava', '{ArrowDown}', '{Enter}');
  await expect.poll(() => names(left)).toEqual(['Leila', 'Ava', 'Noah']);
  await dragByKeys('Noah', '{ArrowUp}', '{Escape}');
  await expect.poll(() => texts('.veska-sortable > *')).toEqual(['Leila', 'Ava', 'Noah']);
  // Ava has id 1 and ends at index 1. The single call also shows that a drag ended by Escape
  // raises no `sortStop`.
  expect(stopped.mock.calls).toEqual([[left.get(1), 1]]);
});

test('an item that is dragged into an empty list leaves its own and its ids, and is selected', async () => {
  const { left, right, lists } = await teams();
  const model = recordOf('Core.User', { groups: [1, 2, 3] });
  // Set after the lists are drawn, so the options have to be read at the time of the drop. Leila
  // has id 2, which therefore leaves [1, 2, 3] as [1, 3].
  Object.assign(lists[0]!.options, { model, name: 'groups' });
  await userEvent.dragAndDrop(button('Move Leila'), lists[1]!.el, { steps: 20 });
  await expect.poll(() => [names(left), names(right)]).toEqual([['Ava', 'Noah'], ['Leila']]);
  expect([model.get('groups'), lists[1]!.getSelectedModels({ by: 'id' })]).toEqual([[1, 3], [2]]);
  expect(texts('.veska-sortable')[1]).toBe('Leila');
});

test('details open under the row of their tile, one at a time', async () => {
  show(tables.examples['details under a row']);
  await button('Ava').click();
  await button('Noah').click();
  const box = (name: string) => button(name).element().getBoundingClientRect();
  expect(texts('.veska-twirl-down-list-item-details')).toEqual(['Write to noah.larsen3@example.org.']);
  // Amara shares Noah's row, the panel with its Close button lies below that row, and Oscar's row
  // comes below the panel.
  expect([box('Amara').top === box('Noah').top, box('Close').top > box('Noah').bottom, box('Oscar').top > box('Close').bottom]).toEqual([
    true,
    true,
    true,
  ]);
  await button('Close').click();
  await expect.element(button('Noah')).toHaveFocus();
});

test('marking a tile leaves the open panel where it is', async () => {
  const list = show(tables.examples['details under a row']);
  const [first, second] = list.collection.models;
  const state = () => [texts('.veska-twirl-down-list-view .selected'), texts('.veska-twirl-down-list-item-details')];
  list.openPanel(first!);
  const [, details] = state();
  list.setSelected(second!);
  // Unmarks the very tile whose panel is open, which must not close it.
  list.setUnselected(first!);
  expect(state()).toEqual([[second!.text('firstname')], details]);
  list.setUnselected(second!);
  expect(state()).toEqual([[], details]);
});

test('a ring’s caption can be refreshed after a change that its record has not announced', () => {
  const model = people(1).at(0)!;
  const circle = show(() => new ProgressCircle({ model, caption: person => person!.text('firstname') }));
  // `silent` holds back the change event, so the ring cannot know of the new name until
  // `setCaption` reads it.
  model.set({ firstname: 'Zed' }, { silent: true });
  circle.setCaption();
  expect(texts('.veska-progress-circle-caption')).toEqual(['Zed']);
});

test('a tree tells which entry was pressed, however deep', async () => {
  const pressed = vi.fn();
  show(ways.examples.tree).on('trigger:nestedItemClicked', record => pressed(record.text('name')));
  await page.getByText('North Wing').click();
  // One call only: the entries around the pressed one do not report it as well.
  expect(pressed.mock.calls).toEqual([['North Wing']]);
});

// A link's own `baseRoute` wins over the list's, and `precedeSlash` leaves out the leading slash.
// In the last case "./" makes the text a relative path, where the browser would otherwise take the
// part before the colon for a scheme.
test.each([
  [{ subRoutes: ['edit', 4] }, { baseRoute: 'events' }, '/events/edit/4'],
  [{ baseRoute: 'posts', subRoutes: 'new' }, { baseRoute: 'events', precedeSlash: true }, 'posts/new'],
  [{}, {}, '/'],
  [{ subRoutes: 'example.org' }, {}, '/example.org'],
  [{ baseRoute: 'javascript:x()' }, { precedeSlash: true }, './javascript:x()'],
])('the link %j in a list with %j leads to %s', (link, options, path) => {
  expect(new LinksList({ links: [], ...options }).constructAllRoute({ name: '', ...link })).toBe(path);
});

// Values are held between 0 and 1, a text counts by the number it begins with, and one without a
// number counts as 0. The caption must be rounded, since 0.07 * 100 is 7.000000000000001 in
// floating point.
test.each([
  [1.5, '100%'],
  [-0.2, '0%'],
  ['0.07 done', '7%'],
  ['none', '0%'],
])('a bar at %j says %s', (value, caption) => {
  expect(show(() => new ProgressBar({ value })).el.textContent.trim()).toBe(caption);
});

test('a ring follows its record', async () => {
  show(progress.examples.circle).model!.set({ progress: 0.3 });
  await expect.element(button('Induction: 30%')).toBeVisible();
});

test('markup is made anew when its record has been saved, and its own back links work', async () => {
  const model = people(1).at(0)!;
  const back = vi.fn();
  // An ordinary function, not an arrow, because `HtmlView` calls it with its options as `this`.
  const updateHtml = function (this: { html: unknown }) {
    this.html = '<a href="/away" class="veska-back-button">Done</a>';
  };
  show(() => new HtmlView({ html: '<p>Waiting</p>', model, updateHtml })).on('trigger:backButton', back);
  model.trigger('sync', model);
  // The view cancels the link's own navigation, or the press would leave the test page for
  // "/away".
  await page.getByText('Done').click();
  expect(back).toHaveBeenCalledOnce();
});
