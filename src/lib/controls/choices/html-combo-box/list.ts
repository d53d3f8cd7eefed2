/*
 * Draws the choices of a combo box as a listbox and lets the keyboard move through them. Each
 * opening takes a fresh snapshot of the choices from the options; the arrow keys, Enter and
 * scrolling work with that snapshot until the next opening. Picking, creating and leaving go back
 * to the owner through callbacks, so the list itself writes no value. Only a stretch of a long
 * list is drawn: scrolling widens it, and an arrow key that leaves it starts a new one around the
 * active entry.
 */
import { html, nothing } from 'lit-html';
import type { Choice } from '../choices';
import { DropDown } from '../drop-down';

export interface HtmlComboBoxCollectionOptions {
  choices(): readonly Choice[];
  isChosen(choice: Choice): boolean;
  pick(choice: Choice): void;
  /** The list has closed without a pick. */
  leave(): void;
  onCreate?(): void;
  hasIcon?: boolean;
  emptyValue?: string;
}

const page = 100;

/** The open list of a drawn combo box. */
export class HtmlComboBoxCollection extends DropDown<HtmlComboBoxCollectionOptions> {
  static override tag = 'ul';
  static override className = 'veska-autocomplete html-combobox-option-list';

  private choices: readonly Choice[] = [];
  /** Where the arrow keys are; one past the choices is the entry that creates. */
  private active = -1;
  /** The stretch of a long list that is drawn. It grows towards where the list is scrolled. */
  private drawn = { from: 0, to: page };

  constructor(options: HtmlComboBoxCollectionOptions) {
    super(options);
    this.el.role = 'listbox';
    this.el.ariaLabel = 'Options';
    this.el.addEventListener('scroll', () => this.drawMore());
  }

  override open() {
    this.choices = this.options.choices();
    // Without a chosen entry this is -1: nothing is marked, and the first ArrowDown goes to 0.
    this.active = this.choices.findIndex(this.options.isChosen);
    this.drawAround(this.active);
    super.open();
    // Looked up after opening, because the entry must be laid out to be measured. It is centred:
    // an entry 20 high at offset 500 in a list 200 high scrolls to 500 - 180 / 2 = 410.
    const chosen = this.el.querySelector<HTMLElement>('.active');
    this.el.scrollTop = chosen ? chosen.offsetTop - (this.el.clientHeight - chosen.offsetHeight) / 2 : 0;
  }

  protected content() {
    const { onCreate, emptyValue = 'Cannot find any match data' } = this.options;
    const { from, to } = this.drawn;
    return html`
      ${this.choices.slice(from, to).map((choice, position) => this.entry(choice, from + position))}
      ${this.choices.length ? nothing : html`<li class="nothing-found" role="option" aria-disabled="true">${emptyValue}</li>`}
      ${
        onCreate
          ? html`
        <li id="${this.el.id}-create" role="option" class="create html-combobox-add-item ${this.active === this.choices.length ? 'active' : ''}"
          @click=${this.create}> + Create </li>`
          : nothing
      }`;
  }

  /**
   * The position counts among all choices, not within the drawn stretch, so that it can be
   * compared with `active`.
   */
  protected entry(choice: Choice, position: number) {
    const isChosen = this.options.isChosen(choice);
    const classes = `html-combobox-option ${isChosen ? 'selected' : ''} ${position === this.active ? 'active' : ''}`;
    return html`
      <li id="${this.el.id}-${position}" role="option" class=${classes} data-index=${position} data-value=${choice.value}
        aria-selected=${isChosen} aria-disabled=${!!choice.isDisabled} @click=${() => this.pick(choice)}>
        ${this.options.hasIcon ? html`<span class="html-combobox-option-icon"></span>` : nothing}
        <span class="html-combobox-option-text">${choice.text}</span>
      </li>`;
  }

  /** Tabbing past a menu does not open it. */
  protected onFocus() {}

  /** The control opens the list anew once it knows the text. */
  protected onInput() {}

  protected override onBlur() {
    this.close();
    this.options.leave();
  }

  protected onKey({ key }: KeyboardEvent) {
    // The result tells whether the key was used. Space picks only where the input is a button; in
    // a text input it must remain a typed character.
    const step = { ArrowDown: 1, ArrowUp: -1 }[key];
    if (step && !this.isOpen) this.open();
    else if (step) this.move(step);
    else if (this.isOpen && (key === 'Enter' || (key === ' ' && this.input!.type === 'button'))) this.enter();
    else return false;
    return true;
  }

  private move(step: number) {
    // With `onCreate` the last stop is one past the choices. An empty list without it gives -1,
    // which keeps `active` at -1.
    const last = this.choices.length - (this.options.onCreate ? 0 : 1);
    this.active = Math.min(last, Math.max(0, this.active + step));
    if (this.active < this.drawn.from || this.active >= this.drawn.to) this.drawAround(this.active);
    this.render();
  }

  private enter() {
    // A single match is taken by Enter even if no arrow key has reached it.
    const choice = this.choices[this.active < 0 && this.choices.length === 1 ? 0 : this.active];
    if (choice) this.pick(choice);
    else if (this.options.onCreate && this.active === this.choices.length) this.create();
  }

  private pick(choice: Choice) {
    if (!choice.isDisabled) this.options.pick(choice);
  }

  private create() {
    this.close();
    this.options.onCreate!();
  }

  /**
   * Position 250 draws 150 up to 350, and -1 draws from 0 up to 99.
   */
  private drawAround(position: number) {
    this.drawn = { from: Math.max(0, position - page), to: position + page };
  }

  private drawMore() {
    const { scrollTop, scrollHeight, clientHeight } = this.el;
    const { from, to } = this.drawn;
    const isNearTop = from > 0 && scrollTop < clientHeight;
    const isNearEnd = to < this.choices.length && scrollTop + 2 * clientHeight > scrollHeight;
    if (!isNearTop && !isNearEnd) return;
    // Only one end grows at a time, and the top goes first: 150 to 350 becomes 50 to 350.
    this.drawn = isNearTop ? { from: Math.max(0, from - page), to } : { from, to: to + page };
    this.render();
    // Drawing scrolls back to the active entry; what came in above has pushed the rest down.
    this.el.scrollTop = scrollTop + (isNearTop ? this.el.scrollHeight - scrollHeight : 0);
  }
}
