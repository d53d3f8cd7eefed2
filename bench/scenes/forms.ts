/*
 * Measures the form, the two kinds of boxes with 10,000 options and the search in them, each
 * export answering with milliseconds. One region on the body is used by all, so each measurement
 * clears it first and leaves its view there. Plain markup and a plain select serve as comparison.
 */
import '../../src/entities';
import { longForm } from '../../src/gallery/examples/forms';
import { properties, sample } from '../../src/gallery/samples';
import { ComboBox, HtmlComboBox, PepperBox } from '../../src/lib/controls';
import { Region, type AnyView } from '../../src/lib/views';
import '../../src/styles/index.css';
import { timed } from './timing';

export { pageAround } from './timing';

const region = new Region(document.body);
const options = properties(10_000);

function opening(make: () => AnyView) {
  // Stands before the clock, so that clearing away the previous view is not counted. Making the
  // new one is, as make runs inside.
  region.reset();
  return timed(() => region.show(make()));
}

const find = <Found extends HTMLElement>(selector: string) => document.querySelector<Found>(selector)!;

function typing(text: string) {
  const input = find<HTMLInputElement>('input');
  // Setting the value by script fires no event, so the views would not notice without the one sent
  // below.
  input.value = text;
  return timed(() => input.dispatchEvent(new Event('input')));
}

export const form = () => opening(longForm.examples.empty);

/** For comparison: the browser makes the form's elements from their markup. */
export async function formAsMarkup() {
  await form();
  // Read while the form still stands; after the reset there would be nothing to copy.
  const markup = document.body.innerHTML;
  const plain = document.createElement('div');
  region.reset();
  const time = await timed(() => {
    document.body.appendChild(plain).innerHTML = markup;
  });
  plain.remove();
  return time;
}

export const comboBox = () => opening(() => new ComboBox({ model: sample({ property_id: 7000 }), name: 'property_id', options }));
export const pepperBox = () => opening(() => new PepperBox({ model: sample(), name: 'propertys', options }));

export async function comboBoxReachedFor() {
  // Drawn first and outside the clock: only what the focus sets off is timed.
  await comboBox();
  return timed(() => find('select').focus());
}

/** For comparison: the browser takes as many entries in a list of its own. */
export async function plainListFilled() {
  region.reset();
  const list = document.body.appendChild(document.createElement('select'));
  list.style.fieldSizing = 'content';
  // The options are made within the clock too, as the comparison is with filling the whole list.
  const time = await timed(() => list.append(...options.models.map(property => new Option(property.displayText, String(property.id)))));
  list.remove();
  return time;
}

export async function pepperBoxSearched() {
  await pepperBox();
  return typing('house 9');
}

export async function pepperBoxFilled() {
  // A new box each time, so that none is filled already when the button is clicked.
  await pepperBox();
  return timed(() => find('.btnSelectAll').click());
}

export async function drawnComboBoxFiltered() {
  await opening(() => new HtmlComboBox({ model: sample(), name: 'property_id', options, hasFilter: true }));
  return typing('house 9');
}
