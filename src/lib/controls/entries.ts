/*
 * Fills a select element straight through the DOM and marks what is chosen in it. Each render
 * passes the choices and the chosen values to the same drawing step that the first press or focus
 * runs, so a long closed list starts with one option and is completed when somebody reaches for
 * it. The list drawn last is remembered, so that options are rebuilt only when their content
 * differs.
 */
import { noChange } from 'lit-html';
import { Directive, directive, type ElementPart } from 'lit-html/directive.js';
import type { Choice } from './choices';

/** A closed drop-down with more entries than this holds only the chosen one until somebody reaches for it. */
const many = 300;

class EntriesDirective extends Directive {
  private select?: HTMLSelectElement;
  private choices: readonly Choice[] = [];
  private drawn: readonly Choice[] = [];
  private chosen = new Set<string>();
  private isReachedFor = false;

  render(_choices: readonly Choice[], _chosen: Iterable<string>) { return noChange; }

  override update({ element }: ElementPart, [choices, chosen]: [readonly Choice[], Iterable<string>]) {
    if (!this.select) this.take(element as HTMLSelectElement);
    this.choices = choices;
    this.chosen = new Set(chosen);
    this.draw();
    return noChange;
  }

  private take(select: HTMLSelectElement) {
    this.select = select;
    const reach = () => {
      if (this.isReachedFor) return;
      // Stays set as long as the directive lives, so later renders draw a long list in full.
      this.isReachedFor = true;
      this.draw();
    };
    select.addEventListener('pointerdown', reach);
    select.addEventListener('focus', reach);
  }

  private draw() {
    const select = this.select!;
    const isChosen = ({ value }: Choice) => this.chosen.has(value);
    const isPutOff = !select.multiple && !this.isReachedFor && this.choices.length > many;
    // With 301 choices one option is drawn, with 300 all of them. An empty list is never put off,
    // so there is a first choice to fall back on.
    const wanted = isPutOff ? [this.choices.find(isChosen) ?? this.choices[0]!] : this.choices;
    if (!isSameList(wanted, this.drawn)) fill(select, wanted);
    this.drawn = wanted;
    // Comes after filling, which replaces the options and their selection. A value that is not in
    // the list gives -1, raised to 0: the first option.
    if (!select.multiple) select.selectedIndex = Math.max(0, wanted.findIndex(isChosen));
    else for (const option of select.options) if (option.selected !== this.chosen.has(option.value)) option.selected = !option.selected;
  }
}

/** Fills a list, without a template for each of what may be thousands: `<select ${entries(choices, [value])}></select>`. */
export const entries = /* @__PURE__ */ directive(EntriesDirective);

export const selectedValues = ({ target }: Event) => [...(target as HTMLSelectElement).selectedOptions].map(({ value }) => value);

/** What stands in the input, list or text area that raised an event. */
export const enteredValue = ({ target }: Event) => (target as HTMLInputElement).value;

const isSameList = (a: readonly Choice[], b: readonly Choice[]) => a.length === b.length
  && a.every((one, at) => one.value === b[at]!.value && one.text === b[at]!.text && one.isDisabled === b[at]!.isDisabled);

function fill(select: HTMLSelectElement, choices: readonly Choice[]) {
  const all = document.createDocumentFragment();
  for (const { text, value, isDisabled } of choices) {
    const option = all.appendChild(new Option(text, value));
    if (isDisabled) option.disabled = true;
  }
  select.replaceChildren(all);
}
