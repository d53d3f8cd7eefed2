/*
 * Tries both ways of suggesting in a browser: the search box over a list of records, and the
 * function that equips an existing input. The cases follow a search from typing to choice, and
 * check that late answers, replaced handlers and very long lists are dealt with.
 */
import { html } from 'lit-html';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { properties } from '../../../gallery/examples/pickers';
import { show } from '../../../gallery/testing';
import { listOf } from '../../data';
import { openLine } from '../../data/testing/line';
import { AutoCompleteViewBase } from './auto-complete';
import { enableAutoComplete } from './enable-auto-complete';

const input = page.getByRole('combobox');
/**
 * Reads the rows as they are at that moment, without waiting, so results still on their way need
 * expect.poll around it.
 */
const suggested = () =>
  page
    .getByRole('option')
    .elements()
    .map(row => row.textContent.trim());

test('the third letter searches; how much was found is said, and the highlight stays within the rows; the choice is handed over', async () => {
  const onSelect = vi.fn();
  show(() => new AutoCompleteViewBase({ collection: properties(), onSelect, wait: 0 }));
  // Two letters are not longer than the default minimum of 2, so nothing is searched yet.
  await input.fill('HO');
  expect(suggested()).toEqual([]);
  await userEvent.keyboard('U');
  await expect.poll(suggested).toHaveLength(2);
  await expect.element(page.getByRole('status')).toHaveTextContent('2 suggestions');
  await userEvent.keyboard('{Escape}');
  expect(suggested()).toEqual([]);
  // On a closed list this key searches again; for the same keyword the box hands back what it
  // found before.
  await userEvent.keyboard('{ArrowDown}');
  await expect.poll(suggested).toHaveLength(2);
  // Nothing is active at first. Three steps down stop at the second of two rows, two steps up stop
  // at the first, and Enter takes that one.
  await userEvent.keyboard('{ArrowDown}{ArrowDown}{ArrowDown}{ArrowUp}{ArrowUp}{Enter}');
  expect(onSelect.mock.calls.map(([property]) => property.id)).toEqual([1]);
  await expect.element(input).toHaveValue('Wattle House');
});

test('the server is asked in lower case, and an answer that comes after leaving opens nothing', async () => {
  const { call } = openLine();
  const collection = listOf('Core.Image');
  show(() => new AutoCompleteViewBase({ collection, queryParameter: 'Images_name', onSelect: vi.fn(), wait: 0 }));
  await input.fill('ROOF');
  expect((await call(0)).address).toContain('Images_name=roof');
  await userEvent.tab();
  (await call(0)).answer([{ id: 1, name: 'roof.png' }]);
  // Waits until the answer has reached the collection; otherwise the list might look empty merely
  // because it was too early.
  await expect.poll(() => collection.length).toBe(1);
  expect(suggested()).toEqual([]);
});

test('an input is given suggestions by the beginnings of words, and only its last handler runs', async () => {
  const field = show(() => html`<span class="veska-input"><input></span>`).el.querySelector('input')!;
  const [first, last] = [vi.fn(), vi.fn()];
  const { models } = properties();
  enableAutoComplete(field, models, 'name', { onSelect: first });
  // The second call is for the same input, and its records are plain objects instead of models.
  enableAutoComplete(
    [field], // As a page's own libraries wrap it.
    models.map(({ attributes }) => attributes),
    'name',
    { onSelect: last },
  );
  await input.fill('ouse');
  expect(suggested()).toEqual([]);
  await input.fill('hou wat');
  await page.getByRole('option', { name: 'Wattle House' }).click();
  expect(first).not.toHaveBeenCalled();
  // The handler gets the event first and the record second, hence the index 1.
  expect(last.mock.calls[0]![1].id).toBe(1);
});

test.each([
  ['cannot match an input element', [document.createElement('p'), [], 'name']],
  ['suggestions must be an array', [document.createElement('input'), {}, 'name']],
  ['propertyName must be a string', [document.createElement('input'), [], undefined]],
  ['classNameSuffix must be a string', [document.createElement('input'), [], 'name', { classNameSuffix: 1 }]],
  ['onSelectCallback must be a function', [document.createElement('input'), [], 'name', { onSelect: {} }]],
])('code outside is told: %s', (message, given) => {
  // The cast lets through arguments that the types would refuse.
  expect(() => enableAutoComplete(...(given as Parameters<typeof enableAutoComplete>))).toThrow(`Error: ${message}`);
});

test('of thousands of matches the first are drawn, and more when the list is scrolled to its end', async () => {
  const collection = listOf(
    'Corvanta.Property',
    Array.from({ length: 10_000 }, (_, id) => ({ id: id + 1, name: `House ${id + 1}` })),
  );
  // With a minimum of 0 the length check is skipped, so the click alone searches for the empty
  // text.
  show(() => new AutoCompleteViewBase({ collection, onSelect: vi.fn(), wait: 0, minKeywordLength: 0 }));
  await input.click();
  await expect.poll(suggested).toHaveLength(50);
  // Row 50 is the last one drawn; bringing it into view scrolls the list, which then draws the
  // next batch.
  page.getByRole('option').last().element().scrollIntoView();
  await expect.poll(suggested).toContain('House 51');
});
