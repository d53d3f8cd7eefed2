/*
 * Measures a list of 10,000 people: its first rows, sorting, searching and the time between frames
 * while it scrolls. Most exports draw the list anew through firstRows and then time one step;
 * rowsDrawn only counts what the last one left on the page.
 */
import '../../src/entities';
import { Residents } from '../../src/gallery/examples/long-lists';
import { people } from '../../src/gallery/people';
import { Region } from '../../src/lib/views';
import '../../src/styles/index.css';
import { timed } from './timing';

export { pageAround } from './timing';

const region = new Region(document.body);
const find = <Found extends HTMLElement>(selector: string) => document.querySelector<Found>(selector)!;

export function firstRows() {
  region.reset();
  // Made before the clock starts, so only drawing is measured.
  const collection = people(10_000);
  return timed(() => region.show(new Residents({ collection })));
}

/** For comparison: the browser makes the list's rows from their markup. */
export async function firstRowsAsMarkup() {
  await firstRows();
  const markup = find('.veska-super-list').outerHTML;
  const plain = document.createElement('div');
  region.reset();
  const time = await timed(() => {
    document.body.appendChild(plain).innerHTML = markup;
  });
  plain.remove();
  return time;
}

async function sortedBy(heading: string) {
  // Sorting begins from an unsorted list every time, as a second click on the same one might find
  // work done already.
  await firstRows();
  return timed(() => find(`[data-sort-heading="${heading}"] button`).click());
}

export const sortByName = () => sortedBy('Last name');
/** No two addresses are alike, so each must be compared. */
export const sortByEmail = () => sortedBy('Email');

export function sortPlainTexts() {
  // The texts are read beforehand, which leaves the bare comparing as the yardstick.
  const texts = people(10_000).models.map(person => person.text('email'));
  return timed(() => texts.sort(new Intl.Collator().compare));
}

export async function search() {
  await firstRows();
  const field = find<HTMLInputElement>('input');
  field.value = 'larsen';
  // Typing is over before the clock starts; the time is that of the Enter key alone.
  field.dispatchEvent(new Event('input'));
  return timed(() => field.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter' })));
}

/** The time between frames that all but the slowest twentieth stay under. */
async function frameTime(step: () => void) {
  const times = [];
  let last = await new Promise<number>(requestAnimationFrame);
  for (let frame = 0; frame < 200; frame++) {
    step();
    const now = await new Promise<number>(requestAnimationFrame);
    times.push(now - last);
    last = now;
  }
  // Of 200 times in rising order, place 189 is the 190th, so ten are slower: one in twenty. The
  // comparison is needed because sort would otherwise order numbers as text.
  return times.sort((a, b) => a - b)[189]!;
}

export async function scrolling() {
  await firstRows();
  return frameTime(() => {
    // 200 steps of 100 pixels go down 20,000 at most.
    find('.veska-super-list-list').scrollTop += 100;
  });
}

/**
 * What a frame takes with nothing to do, to hold the scrolling against.
 */
export const standingStill = () => frameTime(() => {});
export const rowsDrawn = () => document.querySelectorAll('.veska-super-list-list-row').length;
