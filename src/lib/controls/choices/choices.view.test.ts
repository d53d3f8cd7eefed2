/*
 * Shows the controls that offer choices in a real browser, works them by pointer and keys, and
 * checks both what the record holds and what is drawn. Values that are stored oddly, not on offer
 * or not yet fetched get tests of their own, since a control must neither lose them nor pretend
 * that another choice was made. The locators search the whole page, while `textsOf` reads inside
 * one control.
 */
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import '../../../entities';
import { oneOfAList, severalOfAList, yesOrNo } from '../../../gallery/examples/choices';
import { properties, sample } from '../../../gallery/samples';
import { show } from '../../../gallery/testing';
import { recordOf, type AnyRecord } from '../../data';
import { CheckBox, CheckBoxes, ComboBox, PepperBox, RadioButtonGroup, Switch } from '..';

/**
 * Without `exact`, "Select All" would also match "Unselect All", as names are otherwise compared
 * by part and without regard to case.
 */
const button = (name: string) => page.getByRole('button', { name, exact: true });
const option = (name: string) => page.getByRole('option', { name, exact: true });
/**
 * The first one, as an example may draw a second list below it. The locator is looked up again at
 * each use, so it outlives a redraw.
 */
const list = () => page.getByRole('combobox').first();
/**
 * Reads at once, without waiting for a drawing that is still to come.
 */
const textsOf = (el: Element, selector = 'option') => [...el.querySelectorAll(selector)].map(one => one.textContent.trim());

test.each([
  [1, true],
  ['1', true],
  [true, true],
  ['0', false],
  [0, false],
  [null, false],
])('a box that holds %j is ticked: %s, and a press turns over what is shown', async (held, isTicked) => {
  const model = sample({ shared: held });
  const { el } = show(() => new CheckBox({ model, name: 'shared', label: 'Shared' }));
  expect(el.querySelector('input')!.checked).toBe(isTicked);
  await page.getByText('Shared').click();
  // Whatever form the flag was held in, what is written is a number: '1' and true both become 0,
  // null becomes 1.
  expect(model.get('shared')).toBe(isTicked ? 0 : 1);
});

test.each([
  ['No', 0],
  ['Yes', 1],
])('a box that asks first and hears "%s" holds %i', async (answer, held) => {
  const { value: before, el, record } = show(yesOrNo.examples.asking);
  await userEvent.keyboard('{Tab} ');
  // While the question is open the record must be as before; an attribute that was never set
  // counts as 0.
  expect(record!.get('published') ?? 0).toBe(before);
  await button(answer).click();
  // After "No" the box must be clear again, though the browser had ticked it. Polled, since the
  // answer is handled only after the press.
  await expect.poll(() => [record!.get('published') ?? 0, el.querySelector('input')!.checked]).toEqual([held, !!held]);
});

test('a switch tells the record only what is new to it, and a disabled one nothing', async () => {
  const model = sample({ notify: true });
  const heard: string[] = [];
  // `value: false` makes the switch start as off although the record holds true.
  const field = show(() => new Switch({ model, name: 'notify', value: false, disabled: record => record.get('title') }));
  field.on('all', event => heard.push(event));
  await page.getByRole('switch').click();
  await userEvent.keyboard(' ');
  // The first press turns it on, which the record already holds, so no "trigger:coreSwitchToggle"
  // follows. The second turns it off, which is new to the record.
  expect(heard).toEqual(['toggle', 'toggle:on', 'toggle', 'toggle:off', 'trigger:coreSwitchToggle']);
  expect(model.get('notify')).toBe(false);
  // A title makes the `disabled` function answer with something truthy; the switch is locked, yet
  // still follows the record.
  model.set({ title: 'Locked', notify: true });
  await expect.element(page.getByRole('switch')).toBeDisabled();
  await expect.element(page.getByRole('switch')).toBeChecked();
});

test('a list of attributes writes each box to its own', async () => {
  const heard = vi.fn();
  const { model } = show(yesOrNo.examples.attributes).on('click:options:app', heard);
  await page.getByLabelText('Share on mobile app').click();
  await page.getByLabelText('Share on Corporate Facebook').click();
  expect(model.attributes).toMatchObject({ website: 1, facebook: 1, app: 0 });
  // Only "app" is listened to, so the press on Facebook adds no call. The listener gets false
  // where the record holds 0.
  expect(heard.mock.calls).toEqual([[false]]);
});

test('a combo box writes the id with its record, and the leading entry takes both away', async () => {
  const heard = vi.fn();
  const { record } = show(oneOfAList.examples.empty).on('trigger:coreComboBoxChange', heard);
  await userEvent.keyboard('{Tab}{ArrowDown}{ArrowDown}');
  // The list starts at its leading entry, so the two arrow presses go to 1 and then to 2.
  expect([record!.get('property_id'), record!.text('property_id')]).toEqual([2, 'Banksia Court']);
  expect(heard).toHaveBeenLastCalledWith(record!.related('property_id'));
  await userEvent.selectOptions(list(), 'Select a Property');
  // The leading entry has an empty value, which is written as null for a field that is not text.
  expect([record!.get('property_id'), record!.related('property_id')]).toEqual([null, null]);
});

test('a combo box keeps a value that it cannot show, shows it when its choices come, and finds 0', async () => {
  // `properties(0)` is an empty list, so there is nothing yet to show for id 3.
  const [model, options] = [sample({ property_id: 3, status: 2 }), properties(0)];
  const { el } = show(() => new ComboBox({ model, name: 'property_id', options, empty: 'None', sortBy: 'name desc' }));
  await expect.element(list()).toHaveDisplayValue('None');
  options.reset(properties(3).models);
  // Nobody chose anything in between: the 3 must have stayed on the record while "None" was
  // displayed.
  await expect.element(list()).toHaveDisplayValue('Boronia Mews');
  expect(textsOf(el)).toEqual(['None', 'Wattle House', 'Boronia Mews', 'Banksia Court']);

  show(() => new ComboBox({ model, name: 'status', empty: 'None' }));
  // 0 compares as "0" and the leading entry as "", so a status of 0 finds its own choice and not
  // "None".
  model.set({ status: 0 });
  await expect.element(page.getByLabelText('Status')).toHaveDisplayValue('Open');
});

test('a value that is not on offer is told and kept, and the first choice can still be made', async () => {
  const { record, el } = show(oneOfAList.examples['no longer on offer']);
  // The list shows a blank entry for 99. Were the first choice shown as selected, picking it would
  // be no change and 1 could never be written.
  expect([record!.get('property_id'), el.querySelector('select')!.selectedOptions[0]!.text]).toEqual([99, '']);
  await expect.element(el).toHaveTextContent('not among these choices');
  await userEvent.keyboard('{Tab}{ArrowDown}');
  expect(record!.get('property_id')).toBe(1);
  await expect.element(el).not.toHaveTextContent('not among these choices');
});

test('of thousands of choices only the chosen one is drawn until the list is reached for', async () => {
  const { el, record } = show(oneOfAList.examples['of 10,000']);
  // One option stands for the whole list until it gets the focus; the others must be there by the
  // time the arrow key acts, or 7001 could not be reached.
  expect(textsOf(el)).toEqual(['House 7000']);
  await userEvent.keyboard('{Tab}{ArrowDown}');
  expect(record!.get('property_id')).toBe(7001);
});

test('a second choice goes into a copy of the first, and goes with it', async () => {
  const { record, options } = show(oneOfAList.examples.linked);
  await userEvent.selectOptions(page.getByLabelText('Block'), 'South Wing');
  // The block is written to the record that the field holds, not to the one on offer.
  expect((record!.related('property_id') as AnyRecord).attributes).toMatchObject({ id: 1, sub_region: '2' });
  // The houses on offer are shared, so a block set on one of them would show wherever else it is
  // used.
  expect([...options.options!].some(house => (house as AnyRecord).get('sub_region'))).toBe(false);
  await userEvent.selectOptions(list(), 'Banksia Court');
  // The new house comes with a `sub_region` of 0: the "2" belonged to the copy of the first house.
  expect((record!.related('property_id') as AnyRecord).attributes).toMatchObject({ id: 2, sub_region: 0 });
  await expect.element(page.getByLabelText('Block')).not.toBeInTheDocument();
});

test('a drawn combo box filters, picks the only match with Enter, and forgets a search that was left', async () => {
  const { record, el } = show(oneOfAList.examples.filtered);
  // Two rows match "WEL", so Enter picks neither and both stay listed. One more letter makes
  // "WELf", which leaves a single match for the next Enter.
  await userEvent.type(list(), 'WEL{Enter}');
  expect(textsOf(el, '[role=option]')).toEqual(['Welcome week', 'Welfare follow-up', '+ Create']);
  await userEvent.keyboard('f{Enter}');
  expect(record!.get('board')).toBe(2);
  await userEvent.fill(list(), 'zzz');
  await expect.element(option('Cannot find any match data')).toBeVisible();
  // A press in the corner of the page leaves the control; the search is dropped and the name of
  // the chosen entry returns.
  await userEvent.click(document.body, { position: { x: 2, y: 2 } });
  await expect.element(list()).toHaveValue('Welfare follow-up');
  await list().click();
  await userEvent.keyboard('welc');
  // The new search starts from nothing: "welc" is not added to the name that stood in the input.
  expect(textsOf(el, '[role=option]')).toEqual(['Welcome week', '+ Create']);
});

test('a drawn combo box of thousands opens at its choice', async () => {
  const { record, el } = show(oneOfAList.examples['filtered, of 10,000']);
  await list().click();
  await expect.element(option('House 7000')).toBeInViewport();
  // The rows are drawn in part: fewer than 500 of 10,000, but those around the choice are among
  // them.
  expect(el.querySelectorAll('li').length).toBeLessThan(500);
  await option('House 6999').click();
  expect(record!.text('property_id')).toBe('House 6999');
});

test('a menu announces what is picked, by pointer or by keys, and keeps its caption', async () => {
  const heard = vi.fn();
  show(oneOfAList.examples.menu).on('trigger:customHtmlComboboxChange', heard);
  await list().click();
  await option('Archive').click();
  // After the press the focus is on the menu, so the keys alone can open it again and pick.
  await userEvent.keyboard('{Enter}{ArrowDown}{Enter}');
  expect(heard.mock.calls).toEqual([['Archive'], ['Rename']]);
  // A pick is only announced, never kept as a value, so the caption stays.
  await expect.element(list()).toHaveValue('Board Options');
  await expect.element(list()).toHaveAttribute('aria-expanded', 'false');
});

test('radio buttons of the same name in two controls are two groups', async () => {
  const [first, second] = [sample({ data: 2 }), sample({ data: '1' })];
  const options = properties(3);
  show(() => new RadioButtonGroup({ model: first, name: 'data', options }));
  const other = show(() => new RadioButtonGroup({ model: second, name: 'data', options }));
  await userEvent.keyboard('{Tab}{ArrowDown}');
  // From 2 the arrow goes to 3, written as the text that the page reports. Its record lies under
  // "_data", because the options are a list of records.
  expect([first.get('data'), first.get('_data')]).toEqual(['3', options.get(3)]);
  // Radio buttons that share a group would clear one another, and the second control would have
  // lost its choice.
  expect(other.el.querySelector<HTMLInputElement>(':checked')!.value).toBe('1');
});

test('boxes read a list that was kept as text by whole values, and go on with ids', async () => {
  const held = properties(0);
  // "1,12" is split at the comma, so 12 must not tick box 2 as well. The empty list under "_data"
  // is there to be kept in step.
  const model = sample({ data: '1,12', _data: held });
  const { el } = show(() => new CheckBoxes({ model, name: 'data', options: properties(12) }));
  expect(textsOf(el, '.checked')).toEqual(['Wattle House', 'House 12']);
  await page.getByLabelText('Banksia Court').click();
  await page.getByLabelText('Wattle House').click();
  // 2 is added at the end and 1 taken out: [1, 12], [1, 12, 2], [12, 2].
  expect(model.get('data')).toEqual([12, 2]);
  // The records follow the order of the choices, unlike the ids above.
  expect(held.models.map(({ id }) => id)).toEqual([2, 12]);
});

test('boxes read a list that was kept as an object by its keys', () => {
  // The keys 2 and 4 are the ticked values; what stands behind them, 'on' or 1, does not matter.
  const { el } = show(() => new CheckBoxes({ model: sample({ data: { 2: 'on', 4: 1 } }), name: 'data', options: properties() }));
  expect(textsOf(el, '.checked')).toEqual(['Banksia Court', 'Grevillea Lane']);
});

test('a list box shows ids that are numbers, and keeps those that it does not offer', async () => {
  const { record, el } = show(severalOfAList.examples['list box']);
  expect(textsOf(el, ':checked')).toEqual(['Wattle House', 'Boronia Mews']);
  record!.set({ propertys: [1, 99] });
  await option('Banksia Court').click();
  // A plain click in a list box marks one row and clears the others, so 1 goes. 99 has no row that
  // could be cleared and is kept.
  expect(record!.get('propertys')).toEqual([2, 99]);
});

test('a pepper box moves by buttons, double click and Enter, and never drops an id that it cannot show', async () => {
  const { record } = show(severalOfAList.examples['pepper box']);
  // 99 is not on offer and has no row, so no button may take it away.
  record!.set({ propertys: [1, 99] });
  await option('Boronia Mews').click();
  await button('Add the marked options').click();
  await option('Ironbark Tower').dblClick();
  await option('Wattle House').click();
  await userEvent.keyboard('{Enter}');
  // 3 came by the button, 5 by the double click, and Enter on the marked 1 moved it back.
  expect(record!.get('propertys')).toEqual([99, 3, 5]);
  await button('Unselect All').click();
  expect(record!.get('propertys')).toEqual([99]);
  await button('Select All').click();
  // What was kept stays in front, and the rest follows in the order of the options.
  expect(record!.toJSON().propertys).toEqual([99, 1, 2, 3, 4, 5]);
});

test('a pepper box of thousands is searched, and "Select All" takes what was found', async () => {
  const { record } = show(severalOfAList.examples['pepper box of 10,000']);
  await userEvent.fill(page.getByRole('searchbox'), 'house 999');
  await button('Select All').click();
  // A dozen instead of 10,000 shows that the button stops at the rows that the search left.
  expect(record!.related('propertys')).toHaveLength(12);
});

test.each([
  ['is read-only', { model: sample({ propertys: [1] }), name: 'propertys', readonly: true }],
  ['belongs to a record whose list was never fetched', { model: recordOf('Corvanta.Property', { id: 1 }), name: 'links' }],
])('nothing can be moved in a pepper box that %s', (_, options) => {
  const { el } = show(() => new PepperBox({ ...options, options: properties() }));
  // Counts whatever could still be worked; disabled buttons and lists do not match.
  expect(el.querySelectorAll(':is(button, select):enabled')).toHaveLength(0);
});

test('an orderable pepper box numbers what is added and what is moved', async () => {
  const options = properties(4);
  const { el } = show(() => new PepperBox({ model: sample(), name: 'propertys', options, orderable: true, orderField: 'order' }));
  // Numbers all four from 1 to 4, in the order in which they are added.
  await button('Select All').click();
  await userEvent.selectOptions(page.getByLabelText('Selected'), ['2', '3']);
  // The marked pair moves as a block, 1 2 3 4 becoming 1 4 2 3. The second press finds it at the
  // end and changes nothing.
  await button('down').click();
  await button('down').click();
  expect(textsOf(el)).toEqual(['Wattle House', 'Grevillea Lane', 'Banksia Court', 'Boronia Mews']);
  await expect.element(page.getByRole('status')).toHaveTextContent('0 options, 4 selected');
  // Read in the order of the options, not of the box: 2 now stands third, 3 fourth and 4 second.
  expect(options.models.map(({ attributes }) => attributes.order)).toEqual([1, 3, 4, 2]);
});

test('one of each group is written as one list, in the order of the groups', async () => {
  const { record } = show(severalOfAList.examples['one of each']);
  await userEvent.selectOptions(page.getByLabelText('Main'), 'Curry');
  await userEvent.selectOptions(page.getByLabelText('Starter'), 'Soup');
  // Main was chosen before Starter, so the order of the choices made does not count.
  expect(record!.get('dishes')).toEqual(['11', '22']);
});

test('a picked row cannot be picked twice, and takes its ticks along when it goes', async () => {
  const { record } = show(severalOfAList.examples['picked with boxes']);
  // Level 2 is picked from the start, hence locked in the list.
  await expect.element(option('Level 2')).toBeDisabled();
  await userEvent.selectOptions(list(), 'Level 1');
  await page.getByLabelText('Garden').click();
  await page.getByRole('group', { name: 'Level 2' }).getByRole('button').click();
  // With Level 2 gone, only the extra ticked under Level 1 is left.
  expect([record!.get('floors'), record!.get('extras')]).toEqual([['1'], ['11']]);
});

test('the main switch ticks all, and is on only while all are ticked', async () => {
  const view = show(severalOfAList.examples['with a main switch']);
  await page.getByRole('switch').click();
  expect([view.isMainSwitcherSelected(), view.options.returnedCollection.length]).toEqual([true, 3]);
  await page.getByLabelText('Banksia Court').click();
  expect(view.options.returnedCollection.models.map(({ id }) => id)).toEqual([1, 3]);
  // One cleared box is enough to turn the switch off, as its state is worked out from the boxes.
  await expect.element(page.getByRole('switch')).not.toBeChecked();
});

test('a press beside the texts of a list, as to close a calendar, changes nothing', async () => {
  const view = show(severalOfAList.examples['with a main switch']);
  const list = page.getByRole('group');
  // Measured once, because nothing in the loop should move the list.
  const { y, width } = list.element().getBoundingClientRect();
  for (const label of view.el.querySelectorAll('label')) {
    const row = label.getBoundingClientRect();
    // Aims 5 pixels inside the right edge at the middle height of each row. A label stretched over
    // the whole row would take this press and change its tick.
    await list.click({ position: { x: width - 5, y: row.y - y + row.height / 2 } });
    expect(view.options.returnedCollection.models.map(({ id }) => id)).toEqual([2]);
  }
});
