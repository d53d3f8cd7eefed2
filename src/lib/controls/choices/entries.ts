import { html, noChange } from 'lit-html';
import { Directive, directive, type ElementPart } from 'lit-html/directive.js';
import { enteredValue } from '../text/typing';
import type { Choice } from './choices';

/** A closed drop-down with more entries than this opens with only the chosen one; the others follow a moment later. */
const many = 50;
/** The number of entries that would stall the page: such a list is drawn only when somebody reaches for it. */
const tooMany = 1000;

class EntriesDirective extends Directive {
  private select?: HTMLSelectElement;
  private choices: readonly Choice[] = [];
  private drawn: readonly Choice[] = [];
  private chosen = new Set<string>();
  private isComplete = false;

  render(_choices: readonly Choice[], _chosen: Iterable<string>) {
    return noChange;
  }

  override update({ element }: ElementPart, [choices, chosen]: [readonly Choice[], Iterable<string>]) {
    if (!this.select) this.take(element as HTMLSelectElement);
    this.choices = choices;
    this.chosen = new Set(chosen);
    this.draw();
    return noChange;
  }

  private take(select: HTMLSelectElement) {
    this.select = select;
    select.addEventListener('pointerdown', this.complete);
    select.addEventListener('focus', this.complete);
  }

  private readonly complete = () => {
    if (this.isComplete) return;
    this.isComplete = true;
    this.draw();
  };

  private draw() {
    const select = this.select!;
    const isChosen = ({ value }: Choice) => this.chosen.has(value);
    const isPutOff = !select.multiple && !this.isComplete && this.choices.length > many;
    if (isPutOff && this.choices.length <= tooMany) setTimeout(this.complete, 100);
    const wanted = isPutOff ? [this.choices.find(isChosen) ?? this.choices[0]!] : this.choices;
    // Added to where that is enough, so that a list stays where it was scrolled to.
    if (beginsWith(wanted, this.drawn)) select.append(optionsOf(wanted.slice(this.drawn.length)));
    else select.replaceChildren(optionsOf(wanted));
    this.drawn = wanted;
    const shown = wanted.find(isChosen) ?? wanted[0];
    select.toggleAttribute('data-empty', !select.multiple && (!shown?.value || !!shown.isInvitation));
    if (!select.multiple) select.selectedIndex = Math.max(0, wanted.findIndex(isChosen));
    else for (const option of select.options) if (option.selected !== this.chosen.has(option.value)) option.selected = !option.selected;
  }
}

/**
 * Fills a list, without a template for each of what may be thousands: `<select ${entries(choices, [value])}></select>`. Each drawing sets
 * the list to its value, so read it at "input": what is drawn for that event would set it back before "change" comes.
 */
export const entries = /* @__PURE__ */ directive(EntriesDirective);

interface DropDownList {
  /** What `attributes` gives. */
  given: unknown;
  choices: readonly Choice[];
  value: string;
  isLocked: boolean;
  choose(value: string): void;
}

/** The page's own drop-down list in the house's frame. */
export const dropDownList = ({ given, choices, value, isLocked, choose }: DropDownList) => html`<span class="veska-select">
  <select ${given} ?disabled=${isLocked} @input=${(event: Event) => choose(enteredValue(event))} ${entries(choices, [value])}></select>
</span>`;

export const selectedValues = ({ target }: Event) => [...(target as HTMLSelectElement).selectedOptions].map(({ value }) => value);

const beginsWith = (all: readonly Choice[], first: readonly Choice[]) =>
  first.every(({ value, text, isDisabled }, at) => value === all[at]?.value && text === all[at].text && isDisabled === all[at].isDisabled);

function optionsOf(choices: readonly Choice[]) {
  const all = document.createDocumentFragment();
  for (const { text, value, isDisabled } of choices) {
    const option = all.appendChild(new Option(text, value));
    if (isDisabled) option.disabled = true;
  }
  return all;
}
