import { html } from 'lit-html';
import { reportFailure } from '../../views';
import { DropDown } from '../choices/drop-down';

type Found<Item> = readonly Item[] | undefined;

export interface SuggestionListOptions<Item> {
  /** What there is for the text in the input. Nothing at all where it says too little to search for. */
  suggest(text: string): Found<Item> | Promise<Found<Item>>;
  row(item: Item, text: string): unknown;
  onChoose(item: Item, event: Event): void;
  /** Enter while nothing is suggested. */
  onEnter?(): void;
  /** The quiet time before a search, in milliseconds. */
  wait?: number;
  /** Whether coming into the input searches too. */
  searchesOnFocus?(text: string): boolean;
}

/** Rows are drawn in batches, as the person gets to them: one letter may match thousands. */
const batch = 50;

/** Suggests while somebody types; arrows and Enter, or a press, choose. */
export class SuggestionList<Item> extends DropDown<SuggestionListOptions<Item>> {
  static override tag = 'ul';
  static override className = 'veska-autocomplete';

  private items: readonly Item[] = [];
  private keyword = '';
  private active = -1;
  private drawn = batch;
  private searches = 0;
  private timer?: ReturnType<typeof setTimeout>;

  constructor(options: SuggestionListOptions<Item>) {
    super(options);
    this.el.role = 'listbox';
    this.el.ariaLabel = 'Suggestions';
    this.el.addEventListener('scroll', () => this.drawMore(), { passive: true });
  }

  /** What is on its way is dropped too: it would open the list again. */
  override close() {
    this.cancel();
    super.close();
  }

  /** Searches again for whoever is typing, because there is something else to suggest. */
  renew() {
    if (this.input?.value && this.input === document.activeElement) this.onInput();
  }

  override destroy() {
    this.cancel();
    super.destroy();
  }

  protected content() {
    return this.items.slice(0, Math.max(this.drawn, this.active + 1)).map(
      (item, position) => html`
      <li id=${`${this.el.id}-${position}`} role="option" class=${position === this.active ? 'active' : ''}
        aria-selected=${position === this.active} @click=${(event: Event) => this.choose(item, event)}>
        ${this.options.row(item, this.keyword)}
      </li>`,
    );
  }

  protected onFocus() {
    if (!this.isOpen && this.options.searchesOnFocus?.(this.input!.value)) this.onInput();
  }

  protected onInput() {
    const { wait = 0 } = this.options;
    this.cancel();
    if (wait) this.timer = setTimeout(() => void this.search(), wait);
    else void this.search();
  }

  protected onKey(event: KeyboardEvent) {
    if (event.key === 'ArrowDown' && !this.isOpen) this.onInput();
    else if (event.key === 'ArrowDown') this.move(+1);
    else if (event.key === 'ArrowUp') this.move(-1);
    else if (event.key === 'Enter') this.enter(event);
    else return false;
    return true;
  }

  private async search() {
    const turn = ++this.searches;
    const text = this.input?.value ?? '';
    try {
      const found = await this.options.suggest(text);
      if (turn === this.searches) this.load(found, text);
    } catch (problem) {
      if (turn === this.searches) reportFailure(problem);
    }
  }

  private load(found: Found<Item>, keyword: string) {
    const { length } = found ?? [];
    this.found = found && `${length || 'No'} suggestion${length === 1 ? '' : 's'}`;
    this.items = found ?? [];
    this.keyword = keyword;
    this.active = -1;
    this.drawn = batch;
    this.el.scrollTop = 0;
    if (length) this.open();
    else this.close();
  }

  private drawMore() {
    const { scrollTop, scrollHeight, clientHeight } = this.el;
    if (this.drawn >= this.items.length || scrollTop + 2 * clientHeight < scrollHeight) return;
    this.drawn += batch;
    this.render();
  }

  private move(step: number) {
    if (!this.isOpen || !(this.active + step in this.items)) return;
    this.active += step;
    this.render();
  }

  private enter(event: Event) {
    const item = this.items[this.active];
    if (!this.isOpen) this.options.onEnter?.();
    else if (item !== undefined) this.choose(item, event);
  }

  private choose(item: Item, event: Event) {
    event.stopPropagation();
    this.close();
    this.options.onChoose(item, event);
  }

  private cancel() {
    clearTimeout(this.timer);
    this.searches++;
  }
}
