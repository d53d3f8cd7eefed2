/*
 * Shows controls that pick a value: dates, numbers, risk, colours, chips, suggestions and short
 * lists of choices. Many examples spread the result of one helper, which supplies a drafted record
 * and a field name, and then add the settings they want to show. The property lists are built anew
 * for each control, whereas the currencies go into a list reached through a function of the
 * library. One small view joins a risk field to its matrix and passes the chosen rating on.
 */
import { html } from 'lit-html';
import '../../entities';
import {
  AutoCompleteViewBase,
  ChipsView,
  ColorPicker,
  ComboButtons,
  Country,
  currencies,
  Currency,
  DatePicker,
  DateTimePicker,
  RiskField,
  RiskMatrix,
  Slider,
  SliderField,
  TimePicker,
  type Control,
} from '../../lib/controls';
import { draft, listOf, recordOf } from '../../lib/data';
import { date, datetime, json, number, text, time } from '../../lib/entity';
import { showMessage, View } from '../../lib/views';
import { group } from '../example';

/**
 * One set of field definitions serves all the drafts below. The keys also form the type of the
 * names that the next helper accepts, so a misspelt name fails at compile time.
 */
const fields = {
  start_date: date(),
  resolved: datetime(),
  curfew_start: time(),
  noise: number({ label: 'Noise at night' }),
  age: json(),
  risk: text(),
  colour: text(),
  safety: number({ label: 'How safe do you feel here?' }),
  list: text(),
  country: text(),
  currency: text(),
};
/**
 * Returns just the model and name that a control is bound by, ready for spreading. For example,
 * on('noise', 42) drafts a record with noise set to 42 and names that field. Without a value the
 * key is still present, holding undefined.
 */
const on = (name: keyof typeof fields, value?: unknown) => ({ model: draft('Stay', { fields }, { [name]: value }), name });

/**
 * Returns the very field it was given, after showing the refusal, so that the example can hand it
 * on as its view.
 */
function refused<Field extends Pick<Control, 'showRefusal'>>(field: Field, message: string) {
  field.showRefusal(message);
  return field;
}

export const dates = group({
  title: 'Dates and times',
  note: 'DatePicker, DateTimePicker, TimePicker',
  examples: {
    empty: () => new DatePicker({ ...on('start_date'), placeholder: 'Choose a day' }),
    filled: () => new DatePicker({ ...on('start_date', '2027-03-19'), weekStart: 1 }),
    'within limits': () => new DatePicker({ ...on('start_date'), startDate: '2027-03-10', endDate: '2027-04-20' }),
    refused: () => refused(new DatePicker({ ...on('start_date'), required: true }), 'Start date is required'),
    'read-only': () => new DatePicker({ ...on('start_date', '2027-03-19'), readonly: true }),
    'with a time': () => new DateTimePicker(on('resolved', '2027-03-17 09:41:00')),
    time: () => new TimePicker(on('curfew_start', '22:30')),
  },
});

export const numbers = group({
  title: 'Numbers',
  note: 'Slider, SliderField',
  examples: {
    single: () => new Slider(on('noise', 42)),
    // A range keeps one object with min and max as its value, apart from the min and max options
    // that bound the track. Here 18 to 25 is selected out of 15 to 30.
    range: () => new Slider({ ...on('age', { min: 18, max: 25 }), range: true, min: 15, max: 30 }),
    'in words': () =>
      new Slider({ ...on('noise', 42), label: 'Distance', placeholder: 'km', showRangeValues: true, showRangeInputs: false }),
    'read-only': () => new Slider({ ...on('age', { min: 18, max: 25 }), range: true, min: 15, max: 30, readonly: true }),
    bare: () => new SliderField({ ...on('noise', 70), label: '' }),
  },
});

/**
 * Keeps both controls as fields of the view, so a new rendering places the same instances and does
 * not lose the chosen rating.
 */
class RiskRating extends View {
  static override className = 'stack';

  readonly field = new RiskField(on('risk', '12'));
  /**
   * The matrix reports a number, but risk is declared as text, so the rating is turned into a
   * string before the field changes. The result of on is kept as the matrix, so it has to be the
   * matrix itself.
   */
  readonly matrix = new RiskMatrix().on('trigger:riskoption:selected', (rating: number) => this.field.change(String(rating)));

  override template() {
    // The keys tell the two places apart and have to differ within this template.
    return html`${this.place('field', () => this.field)}${this.place('matrix', () => this.matrix)}`;
  }
}

export const risks = group({
  title: 'Risk',
  note: 'RiskField, RiskMatrix',
  examples: {
    empty: () => new RiskField({ ...on('risk'), placeholder: 'Not rated' }),
    'with its matrix': () => new RiskRating({}),
  },
});

export const colours = group({
  title: 'Colours',
  note: 'ColorPicker',
  examples: {
    empty: () => new ColorPicker(on('colour')),
    filled: () => new ColorPicker(on('colour', '#0f4beb')),
    'read-only': () => new ColorPicker({ ...on('colour', '#17866a'), readonly: true }),
    'palette only': () => new ColorPicker({ ...on('colour', '#0f4beb'), widgetOnly: true }),
  },
});

/**
 * The last name holds markup and quotes, which should appear as written and not be read as HTML.
 */
const propertyNames = ['Wattle House', 'Banksia Court', 'Boronia Mews', 'Grevillea Lane', 'Ironbark Tower', '<b>Bold</b> & "Quoted" House'];
/**
 * Ids follow the position, counted from one: Wattle House is 1 and the name with markup is 6.
 * Reordering the names changes which properties the chip examples select.
 */
export const properties = () =>
  listOf(
    'Corvanta.Property',
    propertyNames.map((name, position) => ({ id: position + 1, name })),
  );

/**
 * The numbers are property ids. reporting([1, 2]) selects Wattle House and Banksia Court, and
 * reporting([6]) picks the name with markup.
 */
const reporting = (propertys: number[]) => ({
  model: recordOf('Corvanta.University', { propertys }),
  name: 'propertys',
  label: 'Reporting Properties',
  collection: properties(),
  addCustomChipItem: false,
});

export const chips = group({
  title: 'Chips and suggestions',
  note: 'ChipsView, AutoCompleteViewBase',
  examples: {
    empty: () => new ChipsView(reporting([])),
    filled: () => new ChipsView(reporting([1, 2])),
    'with new entries': () => new ChipsView({ ...reporting([6]), addCustomChipItem: true }),
    'read-only': () => new ChipsView({ ...reporting([1, 2]), readonly: true }),
    // Binds to property_id, a single relation, instead of the list of ids that the examples above
    // use.
    single: () =>
      new ChipsView({
        model: recordOf('Corvanta.Link'),
        name: 'property_id',
        collection: properties(),
        singleItem: true,
        addCustomChipItem: false,
      }),
    search: () =>
      new AutoCompleteViewBase({
        collection: properties(),
        placeholder: 'Find a property',
        // Selecting here only shows a message; there is no model for the choice to be written to.
        onSelect: property => showMessage('message', property.displayText),
      }),
  },
});

const scale = [1, 2, 3, 4, 5, 6, 7, 8, 9];
const countries = () =>
  listOf('Core.Country', [
    { id: 13, name: 'Australia' },
    { id: 14, name: 'New Zealand' },
  ]);

export const fewChoices = group({
  title: 'One of a few',
  note: 'ComboButtons, Country, Currency',
  examples: {
    scale: () => new ComboButtons({ ...on('safety', 7), options: scale }),
    lists: () => new ComboButtons({ ...on('list', 'GOING'), label: '', options: ['GOING', 'WAITLISTED', 'REMOVED'] }),
    refused: () => refused(new ComboButtons({ ...on('safety'), options: scale, required: true }), 'Please choose an answer'),
    'read-only': () => new ComboButtons({ ...on('safety', 3), options: scale, readonly: true }),
    // The value is the string 13 because country is a text field, while the matching option has
    // the number 13 as its id. The control has to match the two across types.
    country: () => new Country({ ...on('country', '13'), options: countries() }),
    currency() {
      // Currency is given no options here, so the shared list is filled before the control is
      // built. The list outlives this example, and running it again sets the same two entries.
      currencies().set([
        { id: 1, name: 'Dollar' },
        { id: 2, name: 'Euro' },
      ]);
      return new Currency(on('currency', '1'));
    },
  },
});
