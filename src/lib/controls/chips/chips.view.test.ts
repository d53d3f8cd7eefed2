/*
 * Types into a ChipsView in a real browser, presses its rows and buttons, and compares the ids
 * that its record then holds. Tests that touch the server call `openLine` before the field is
 * shown, then answer or drop requests by their position, which lets them decide when and in what
 * order answers arrive. `field.settle()` is awaited where the outcome hangs on work that the field
 * may still be doing.
 */
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { chips, properties } from '../../../gallery/examples/pickers';
import { show } from '../../../gallery/testing';
import { listOf, recordOf } from '../../data';
import { openLine } from '../../data/testing/line';
import { ChipsView } from './chips-view';

const input = page.getByRole('combobox');
/**
 * A function, because `expect.poll` has to read the rows afresh each time. `elements()` does not
 * wait: it gives what is drawn at that moment, perhaps nothing.
 */
const suggested = () =>
  page
    .getByRole('option')
    .elements()
    .map(row => row.textContent.trim());
const university = (propertys: number[]) => ({ model: recordOf('Corvanta.University', { propertys }), name: 'propertys' });
const regionOf = () => ({ model: recordOf('Corvanta.University'), name: 'region_id', singleItem: true });

test('what contains the text and is not linked is suggested; keys and presses link and unlink', async () => {
  const field = show(chips.examples.filled);
  const heard: string[] = [];
  field.on('trigger:onChipSelected trigger:onChipRemoved', property => heard.push(property.get('name')));
  await input.fill('AN');
  // "Banksia Court" holds "an" as well, but is linked as 2 and so left out. Enter then leaves the
  // ids at 1 and 2, since no row has been reached with an arrow key yet.
  await expect.poll(suggested).toEqual(['Grevillea Lane']);
  await userEvent.keyboard('{Enter}');
  expect(field.record!.get('propertys')).toEqual([1, 2]);
  await userEvent.keyboard('{ArrowDown}{ArrowDown}{Enter}');
  await expect.poll(() => field.el.querySelector('[aria-live]')!.textContent).toContain('Grevillea Lane');
  await input.fill('<b>');
  await page.getByRole('option', { name: '<b>Bold</b>' }).click();
  await page.getByRole('button', { name: 'Remove Wattle House' }).click();

  // From [1, 2], the ids 4 and 6 went to the end and 1 was taken out.
  expect(field.record!.toJSON().propertys).toEqual([2, 4, 6]);
  expect(field.record!.text('propertys')).toBe('Banksia Court, Grevillea Lane, <b>Bold</b> & "Quoted" House');
  expect(heard).toEqual(['Grevillea Lane', '<b>Bold</b> & "Quoted" House', 'Wattle House']);
  // The name is drawn as text, so the `<b>` in it makes no element.
  expect(field.el.querySelector('b')).toBeNull();
});

test('a link that is not among the choices survives other changes', async () => {
  const field = show(() => new ChipsView({ ...university([99, 1]), collection: properties(), displayLimit: 2 }));
  await input.fill('o');
  // "Wattle House" holds an "o" too, but linked records are dropped before the limit of 2 is
  // applied, so it takes up no place.
  await expect.poll(suggested).toEqual(['Banksia Court', 'Boronia Mews']);
  await page.getByRole('option', { name: 'Boronia Mews' }).click();
  await page.getByRole('button', { name: 'Remove Wattle House' }).click();
  // No record is found for 99, so the ids are written alone: [99, 1] becomes [99, 1, 3], then [99,
  // 3].
  expect(field.record!.get('propertys')).toEqual([99, 3]);
});

test('a name that exists is linked, never saved a second time', async () => {
  const { calls } = openLine();
  const field = show(() => new ChipsView({ ...university([1]), collection: properties() }));
  // Already linked, so never suggested. `namesakes` looks among the linked records first and finds
  // it there, whatever the case and the leading space.
  await input.fill(' wattle house');
  await userEvent.keyboard('{Enter}');
  await input.fill('BORONIA MEWS');
  await page.getByRole('button', { name: 'Add' }).click();
  await field.settle();
  expect(field.record!.get('propertys')).toEqual([1, 3]);
  expect(calls).toEqual([]);
});

test('a name that is added before the choices arrive is looked for among them', async () => {
  const { call, calls } = openLine();
  const collection = listOf('Corvanta.Property');
  const field = show(() => new ChipsView({ ...university([]), collection }));
  // Kept, not awaited: the name has to be added while this request is still open.
  const opening = collection.fetch();
  await input.fill('Boronia Mews');
  await page.getByRole('button', { name: 'Add' }).click();
  // The opening fetch and the second one that `namesakes` makes, because the list is still partial
  // and lacks the name. Both get the same answer.
  for (const position of [0, 1]) (await call(position)).answer([{ id: 3, name: 'Boronia Mews' }]);
  await Promise.all([opening, field.settle()]);
  expect(field.record!.get('propertys')).toEqual([3]);
  // Two reads and no write: the name was found, not saved.
  expect(calls.map(({ method }) => method)).toEqual(['GET', 'GET']);
});

test('a new name whose save had no answer is looked for before it is saved again', async () => {
  const { call, calls } = openLine();
  const field = show(() => new ChipsView({ ...university([]), collection: listOf('Corvanta.Property') }));
  await input.fill('Boronia Mews');
  await userEvent.keyboard('{Enter}');
  // Without an answer nobody knows whether the name was stored, so the text stays and the next
  // Enter has to look first.
  (await call(0)).drop();
  await expect.element(input).toHaveValue('Boronia Mews');
  await userEvent.keyboard('{Enter}');
  (await call(1)).answer([{ id: 3, name: 'Boronia Mews' }]);
  await field.settle();
  // The id comes from the list in the second answer; a third call would have been another save.
  expect([field.record!.get('propertys'), calls.length]).toEqual([[3], 2]);
});

test('a new name is linked once it is saved; after a refusal it is still in the input', async () => {
  const { call } = openLine();
  const field = show(() => new ChipsView({ ...regionOf(), collection: listOf('Corvanta.Region') }));
  await input.fill('North');
  await userEvent.keyboard('{Enter}');
  (await call(0)).answer({ message: 'Not today' }, { status: 403 });
  await expect.element(page.getByText('Not today')).toBeVisible();
  await expect.element(input).toHaveValue('North');
  expect(field.record!.get('region_id')).toBeNull();

  await userEvent.keyboard('{Enter}');
  (await call(1)).answer({ id: 8, name: 'North' });
  // With `singleItem` there is no room for a second link, so the input goes once one is made.
  await expect.element(input).not.toBeInTheDocument();
  expect(field.record!.get('region_id')).toBe(8);

  // Enter now takes the link away again, and the input comes back with the focus.
  await userEvent.keyboard('{Enter}');
  await expect.element(input).toHaveFocus();
  expect(field.record!.get('region_id')).toBeNull();
});

test.each([
  ['boronia mews', [1, 3], undefined],
  ['Boron', [1], 'Choose it from the list, or empty the field'],
])('%j that was typed and not pressed is linked where it names a record, else the save is refused', async (typed, linked, error) => {
  // With `addCustomChipItem` off an unknown name cannot be saved: a whole name is linked when the
  // field settles, a part of one is an error.
  const field = show(() => new ChipsView({ ...university([1]), collection: properties(), addCustomChipItem: false }));
  await input.fill(typed);
  await userEvent.keyboard('{Escape}');
  await page.getByText('Wattle House').click(); // Nothing may move under a press.
  // Leaving the input links nothing yet; only `settle` decides.
  await expect.element(input).toHaveValue(typed);
  await field.settle();
  expect([field.record!.get('propertys'), field.error]).toEqual([linked, error]);
  await expect.element(input).toHaveValue(error ? typed : '');
  await input.fill('');
  await field.settle();
  expect(field.hasError).toBe(false);
});

test('what was typed before the choices arrived is suggested when they do', async () => {
  const collection = listOf('Corvanta.Property');
  show(() => new ChipsView({ ...university([]), collection }));
  await input.fill('bor');
  // Fills the list without a request, so the rows can only come from the field noticing the
  // change.
  collection.reset([{ id: 3, name: 'Boronia Mews' }]);
  await expect.poll(suggested).toEqual(['Boronia Mews']);
});

test('of two searches on the server the newer one counts', async () => {
  const { call } = openLine();
  const collection = listOf('Corvanta.Property');
  // The spy still calls the real `fetch`; it is there for the promise of the older search, awaited
  // below.
  const fetch = vi.spyOn(collection, 'fetch');
  show(() => new ChipsView({ ...university([1, 2]), collection, searchBackend: true }));
  await input.fill('b');
  await input.fill('bo');
  const [older, newer] = [await call(0), await call(1)];
  await expect.element(input).toHaveValue('bo');
  expect(newer.address).toContain('CorvantaProperty_name=bo&CorvantaProperty_excluded_ids=1|2');
  newer.answer([{ id: 3, name: 'Boronia Mews' }]);
  await expect.poll(suggested).toEqual(['Boronia Mews']);
  older.answer([{ id: 5, name: 'Ironbark Tower' }]);
  // Until the older fetch has ended, the check below could pass simply because the late answer had
  // not been handled.
  await fetch.mock.results[0]!.value;
  expect(suggested()).toEqual(['Boronia Mews']);
});
