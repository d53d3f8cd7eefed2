/*
 * Attaches a suggestion list to an existing input and takes it off again. A map from input to list
 * ties the functions together: enabling replaces the entry, disabling destroys and forgets it,
 * clearing only empties the input and closes the list. Matching and highlighting compare the same
 * prepared words, so the marked letters are those that made a row match.
 */
import { html } from 'lit-html';
import type { AnyRecord } from '../../data';
import type { Row } from '../../entity';
import { searchable } from '../../text';
import { unwrapped, type Wrapped } from '../../views';
import { attributeOf } from '../choices/choices';
import { SuggestionList } from './suggestion-list';

interface Options<R> {
  /** A further class of the list. */
  classNameSuffix?: string;
  onSelect?(event: Event, chosen: R): void;
}

/**
 * Weak keys let an input that has left the page be collected along with its list.
 */
const lists = /* @__PURE__ */ new WeakMap<Element, { close(): void; destroy(): void }>();

/** Gives an input a list of the records, plain ones too, in which each typed word begins a word. A list it had before is replaced. */
export function enableAutoComplete<R extends AnyRecord | Row>(
  given: Wrapped<HTMLInputElement>,
  records: readonly R[],
  key: string,
  options: Options<R> = {},
) {
  const input = unwrapped(given)!;
  // Checked before anything is changed: a wrong call throws and leaves an earlier list working.
  refuseWrong(input, records, key, options);
  const textOf = (record: R) => String(attributeOf(record, key) ?? '');
  const list = new SuggestionList<R>({
    // Blank text gives undefined, not an empty array, so the list closes without announcing "No
    // suggestions".
    suggest: typed => (typed.trim() ? records.filter(record => matches(textOf(record), wordsOf(typed))) : undefined),
    row: (record, typed) => html`<span>${highlighted(textOf(record), wordsOf(typed))}</span>`,
    onChoose(record, event) {
      input.value = textOf(record);
      options.onSelect?.(event, record);
    },
  });
  if (options.classNameSuffix) list.el.classList.add(options.classNameSuffix);
  // Has to come before the new list is stored, since it destroys whatever the map holds for this
  // input.
  disableAutoComplete(input);
  lists.set(input, list);
  input.after(list.el);
  list.watch(input);
  return given;
}

/** Throws for a wrong argument: code outside has no compiler to tell of it. */
function refuseWrong(input: unknown, records: unknown, key: unknown, { classNameSuffix, onSelect }: Options<never>) {
  const demands: [isMet: boolean, text: string][] = [
    [input instanceof HTMLInputElement, 'cannot match an input element'],
    [Array.isArray(records), 'suggestions must be an array'],
    [typeof key === 'string', 'propertyName must be a string'],
    [typeof (classNameSuffix ?? '') === 'string', 'classNameSuffix must be a string'],
    [!onSelect || typeof onSelect === 'function', 'onSelectCallback must be a function'],
  ];
  const missed = demands.find(([isMet]) => !isMet);
  if (missed) throw new Error(`Error: ${missed[1]}`);
}

export function disableAutoComplete(given: Wrapped<HTMLInputElement>) {
  const input = unwrapped(given);
  if (!input) return;
  lists.get(input)?.destroy();
  lists.delete(input);
  for (const name of ['role', 'aria-expanded', 'aria-controls', 'aria-activedescendant']) input.removeAttribute(name);
}

export function clearAutoComplete(given: Wrapped<HTMLInputElement>) {
  const input = unwrapped(given);
  if (!input) return;
  input.value = '';
  lists.get(input)?.close();
}

/**
 * Blank text gives one empty word, and every word begins with that; callers must rule it out
 * first.
 */
const wordsOf = (text: string) => searchable(text).trim().split(/\s+/);

function matches(text: string, typed: readonly string[]) {
  const words = wordsOf(text);
  // Order does not matter: "hou wat" finds "Wattle House", while "ouse" does not, as no word
  // begins with it.
  return typed.every(start => words.some(word => word.startsWith(start)));
}

function highlighted(text: string, typed: readonly string[]) {
  // The group in the pattern keeps the white space among the pieces, so the row reads as the text
  // did.
  return text.split(/(\s+)/).map(word => {
    // The longest fitting start wins: "h hou" marks three letters of "House". The 0 covers words
    // that nothing typed begins.
    const length = Math.max(0, ...typed.filter(start => searchable(word).startsWith(start)).map(start => start.length));
    return length ? html`<strong>${word.slice(0, length)}</strong>${word.slice(length)}` : word;
  });
}
