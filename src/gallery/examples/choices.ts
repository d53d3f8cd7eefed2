/*
 * Shows the controls for choosing: yes or no, one of a list, and several of a list. Most are bound
 * to a sample record by `model` and `name`, and a few take a plain `value` instead. The examples
 * are factories that make their record when called, so what is ticked in one does not reach
 * another. Some lists hold 10,000 options, to show the controls at that size.
 */
import { html } from 'lit-html';
import {
  CheckBox,
  CheckBoxes,
  CheckboxListMultiAttributes,
  CheckboxListWithMainSwitcher,
  ComboBox,
  ComboCheckBox,
  HtmlComboBox,
  LinkedComboBox,
  MultiComboBox,
  PepperBox,
  RadioButtonGroup,
  SelectBox,
  Switch,
} from '../../lib/controls';
import { listOf } from '../../lib/data';
import { showMessage } from '../../lib/views';
import { group } from '../example';
import { properties, refused, sample } from '../samples';

/**
 * Ids follow the order of the names from 1: `named('Harbour', 'Inner North')` makes Harbour 1 and
 * Inner North 2. Reordering the names therefore changes which one a stored id selects.
 */
const named = (...names: string[]) => names.map((name, at) => ({ id: at + 1, name }));
/**
 * Meant to be spread into a control's options. The id needn't be among the options: 99 is used
 * with the default list for a house that is no longer on offer.
 */
const livingIn = (id: number) => ({ model: sample({ property_id: id }), name: 'property_id' });

export const yesOrNo = group({
  title: 'Yes or no',
  note: 'CheckBox, Switch, CheckboxListMultiAttributes',
  examples: {
    on: () => new CheckBox({ model: sample({ published: 1 }), name: 'published' }),
    asking: () => new CheckBox({ model: sample(), name: 'published', confirmCheck: 'Everybody in the house will see it. Publish?' }),
    'read-only': () => new CheckBox({ label: 'Archived', value: 1, readonly: true }),
    'box first': () => new CheckBox({ label: 'Over 18s', value: 1, inputFirst: true }),
    refused: () =>
      refused(
        new CheckBox({ label: html`I accept the <a href="#terms">terms</a>`, inputFirst: true, required: true }),
        'Please accept the terms',
      ),
    switch: () => new Switch({ model: sample(), name: 'notify', label: 'Notify on mention', text: ({ value }) => (value ? 'On' : 'Off') }),
    // The set values come as the number 1 and as the string '1', and `facebook` is not set at all,
    // so the control meets all three.
    attributes: () =>
      new CheckboxListMultiAttributes({
        model: sample({ website: 1, app: '1' }),
        labelName: 'Where to share',
        modelAttributes: { website: 'Share on Website Newsfeed', facebook: 'Share on Corporate Facebook', app: 'Share on mobile app' },
      }),
  },
});

/**
 * Only house 1 gets blocks. The linked example starts with that house chosen, so its second list
 * has something to offer from the beginning; another house brings none from here.
 */
function housesWithRegions() {
  const houses = properties(3);
  houses.get(1)!.set({ _sub_regions: named('North Wing', 'South Wing') });
  return houses;
}

export const oneOfAList = group({
  title: 'One of a list',
  note: 'ComboBox, LinkedComboBox, HtmlComboBox, RadioButtonGroup',
  examples: {
    empty: () => new ComboBox({ model: sample(), name: 'property_id', options: properties(), empty: 'Select a Property' }),
    'no longer on offer': () => new ComboBox({ ...livingIn(99), options: properties() }),
    refused: () => refused(new ComboBox({ ...livingIn(1), options: properties() }), 'This house is full'),
    'read-only': () => new ComboBox({ model: sample({ status: 1 }), name: 'status', readonly: true }),
    'of 10,000': () => new ComboBox({ ...livingIn(7000), options: properties(10_000) }),
    linked: () =>
      new LinkedComboBox({
        ...livingIn(1),
        options: housesWithRegions(),
        empty: 'Select a Property',
        linkedEntity: 'sub_region',
        linkedLabel: 'Block',
        optionField: 'name',
        tableView: true,
      }),
    // Two of the boards begin with "Wel", so typing those letters tells them apart from "Repairs"
    // but not from each other.
    filtered: () =>
      new HtmlComboBox({
        model: sample(),
        name: 'board',
        label: 'Board',
        placeholder: 'Find a board',
        options: named('Welcome week', 'Welfare follow-up', 'Repairs'),
        useTextField: true,
        // Only shows a message: no board is added to the options.
        onCreate: () => showMessage('message', 'A new board'),
      }),
    'filtered, of 10,000': () => new HtmlComboBox({ ...livingIn(7000), options: properties(10_000), hasFilter: true }),
    // Works as a menu, with plain strings for options and no record behind it. The listener
    // receives the chosen string, and `on` hands back the control, which is what the example has
    // to return.
    menu: () =>
      new HtmlComboBox({ placeholder: 'Board Options', options: ['Rename', 'Duplicate', 'Archive'], allowChange: false }).on(
        'trigger:customHtmlComboboxChange',
        (item: string) => showMessage('message', item),
      ),
    // Status 0 is a stored answer although it is falsy, so it must not be mistaken for an empty
    // field.
    radio: () => new RadioButtonGroup({ model: sample({ status: 0 }), name: 'status', label: 'Mark this submission as' }),
  },
});

/**
 * Extras have ids that are unique across the floors, because the record keeps them in one flat
 * list. With `floors: [2]` and `extras: [21]`, Level 2 is picked with its Balcony, and its Desk
 * stays off.
 */
const floors = [
  { id: 1, name: 'Level 1', _extras: [{ id: 11, name: 'Garden' }] },
  {
    id: 2,
    name: 'Level 2',
    _extras: [
      { id: 21, name: 'Balcony' },
      { id: 22, name: 'Desk' },
    ],
  },
];
const courses = [
  {
    id: 1,
    name: 'Starter',
    _dishes: [
      { id: 11, name: 'Soup' },
      { id: 12, name: 'Dumplings' },
    ],
  },
  {
    id: 2,
    name: 'Main',
    _dishes: [
      { id: 21, name: 'Noodles' },
      { id: 22, name: 'Curry' },
    ],
  },
];

/**
 * Choices are kept as arrays of ids, even a single one such as `[7000]`. The main switch differs:
 * it takes a list of three houses and a second list that holds only house 2.
 */
export const severalOfAList = group({
  title: 'Several of a list',
  note: 'PepperBox, CheckBoxes, SelectBox, MultiComboBox, ComboCheckBox, CheckboxListWithMainSwitcher',
  examples: {
    'pepper box': () => new PepperBox({ model: sample({ propertys: [1] }), name: 'propertys', options: properties() }),
    'pepper box of 10,000': () => new PepperBox({ model: sample({ propertys: [7000] }), name: 'propertys', options: properties(10_000) }),
    boxes: () => new CheckBoxes({ label: 'Calendars', value: [1], options: named('Harbour', 'Inner North') }),
    'list box': () => new SelectBox({ model: sample({ propertys: [1, 3] }), name: 'propertys', options: properties() }),
    'one of each': () => new MultiComboBox({ model: sample(), name: 'dishes', label: 'Dinner', options: courses }),
    'picked with boxes': () =>
      new ComboCheckBox({
        model: sample({ floors: [2], extras: [21] }),
        name: 'floors',
        label: 'Rooms with',
        options: floors,
        empty: 'Add a floor',
        checkboxesOptionsName: 'extras',
      }),
    'with a main switch': () =>
      new CheckboxListWithMainSwitcher({
        labelName: 'Event targets',
        collection: properties(3),
        returnedCollection: listOf('Corvanta.Property', [{ id: 2 }]),
      }),
  },
});
