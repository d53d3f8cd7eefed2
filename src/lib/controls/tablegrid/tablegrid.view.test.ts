/*
 * Runs the grid in a real browser and checks what the user sees against the requests that its
 * edits cause. `grid` shows a table over a single currency and hands back the opened line together
 * with the collection, so a test can edit, read a request, answer it and look at the table again.
 * The last test shows a gallery example instead, as it needs several grouped rows.
 */
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { grids } from '../../../gallery/examples/table-grid';
import { show } from '../../../gallery/testing';
import { listOf } from '../../data';
import { openLine } from '../../data/testing/line';
import {
  Tablegrid,
  TablegridCheckboxField,
  TablegridDeleteButtonField,
  TablegridTextareaField,
  TablegridTextField,
  type GridColumn,
} from '.';

const dollar = { id: 1, code: 'AUD', name: 'Dollar', format: '0.00', is_active: 1 };
const nameColumn = { cell: TablegridTextField, attribute: 'name' };
const name = page.getByRole('textbox', { name: 'Name' });
const press = (label: string) => page.getByRole('button', { name: label, exact: true }).click();

function grid(row: object, ...columns: GridColumn[]) {
  const collection = listOf('Core.Currency', [row]);
  show(() => new Tablegrid({ collection, columns }));
  return { ...openLine(), collection };
}

/**
 * Tab matters: leaving the field is what commits the text, and it moves the focus to the next
 * control.
 */
async function enter(text: string) {
  await name.fill(text);
  await userEvent.tab();
}

test('a valid change is saved; an invalid or a vetoed one is not', async () => {
  const { call, calls } = grid(dollar, { ...nameColumn, onInputChanged: ({ model }) => model.get('name') !== 'No' });
  await enter('');
  await expect.element(page.getByRole('alert')).toHaveTextContent('Name is required');
  await enter('No');
  await enter('Aussie');
  // The first request already carries "Aussie", so neither the empty name nor the vetoed "No" was
  // sent before it.
  expect((await call(0)).json).toMatchObject({ id: 1, name: 'Aussie' });
  expect(calls).toHaveLength(1);
});

test('what is wrong in a column that is not shown is told in an alert', async () => {
  // The fault lies in `code`, which has no column here, so no cell could show the message.
  const { calls } = grid({ ...dollar, code: '' }, { cell: TablegridCheckboxField, attribute: 'is_active' });
  await page.getByRole('checkbox').click();
  await expect.element(page.getByText('Code is required')).toBeVisible();
  await userEvent.keyboard('{Escape}');
  expect(calls).toEqual([]);
});

test('a new row that is changed twice in a hurry is stored once', async () => {
  const { call } = grid({ code: 'FJD' }, nameColumn, { cell: TablegridCheckboxField, attribute: 'is_active' });
  await enter('Dollar');
  // The Tab in `enter` has put the focus on the checkbox, so the space toggles it while the first
  // save is still unanswered.
  await userEvent.keyboard(' ');
  (await call(0)).answer({ ...dollar, id: 5 });
  // The answer says `is_active: 1`, yet the second save sends 0: a change made during the first
  // save outlives its answer. It is a PUT with the new id, not a second creation.
  expect(await call(1)).toMatchObject({ method: 'PUT', json: { id: 5, is_active: 0 } });
  await expect.element(page.getByRole('row').last()).not.toHaveClass('new');
});

test('a row goes only after a yes and a successful save', async () => {
  const { saveOver, collection } = grid(dollar, { cell: TablegridDeleteButtonField });
  for (const label of ['Delete', 'No', 'Delete', 'Yes']) await press(label);
  (await saveOver(dollar)).answer({ message: 'In use' }, { status: 422 });
  await expect.element(page.getByText('In use')).toBeVisible();
  // After the refusal the record must hold its old value, or the row would count as deleted.
  expect(collection.at(0)!.get('is_active')).toBe(1);
  for (const label of ['Delete', 'Yes']) await press(label);
  const save = await saveOver(dollar, 2);
  // Deleting is a save that sets `is_active` to 0; the row leaves once that is answered.
  expect(save.json).toMatchObject({ is_active: 0 });
  save.answer({ ...dollar, is_active: 0 });
  await expect.element(page.getByText('No records to display.')).toBeVisible();
});

test('a long text is saved when its lightbox is closed by Escape', async () => {
  const { call } = grid(dollar, { cell: TablegridTextareaField, attribute: 'name' });
  await press('View');
  await name.fill('Dollar of Australia');
  await userEvent.keyboard('{Escape}');
  expect((await call(0)).json).toMatchObject({ name: 'Dollar of Australia' });
});

test('a group unfolds and folds by its first cell', async () => {
  show(grids.examples.grouped);
  const second = page.getByText('New bike shed');
  await expect.element(second).not.toBeVisible();
  await userEvent.keyboard('{Tab}{Enter}');
  await expect.element(second).toBeVisible();
  // This clicks the text of a cell, not the button, to show that the cell itself folds the group.
  await page.getByText('Notice').last().click();
  await expect.element(second).not.toBeVisible();
});
