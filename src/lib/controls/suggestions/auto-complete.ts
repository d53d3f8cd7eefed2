import { html, nothing } from 'lit-html';
import { live } from 'lit-html/directives/live.js';
import { ref } from 'lit-html/directives/ref.js';
import type { AnyRecord, ListOf } from '../../data';
import { finds } from '../../text';
import { View } from '../../views';
import { enteredValue } from '../text/typing';
import { SuggestionList } from './suggestion-list';

export interface AutoCompleteOptions<R extends AnyRecord> {
  collection: ListOf<R>;
  onSelect(record: R): void;
  /** Carries the keyword to the server. Without it the records that the list holds are searched. */
  queryParameter?: string;
  /** What a record is called; unless given, what its entity is displayed by. */
  labelOf?(record: R): string;
  /** The content of a row; unless given, the label. */
  itemView?(record: R): unknown;
  /** The quiet time before a search, in milliseconds. */
  wait?: number;
  /** A keyword must be longer than this. With 0, coming into the input lists everything. */
  minKeywordLength?: number;
  fieldId?: string;
  placeholder?: string;
  disabled?: boolean;
}

/** A search box over a list of records: the chosen one's name stays in the input, and the record goes to `onSelect`. */
export class AutoCompleteViewBase<R extends AnyRecord = AnyRecord> extends View<AutoCompleteOptions<R>> {
  static override redrawOn = {};

  /** What stands in the input, chosen or not. */
  text = '';
  /** The last keyword or chosen name, and what was found for it. */
  private current: { text: string; found: readonly R[] } = { text: '', found: [] };

  private readonly suggestions = new SuggestionList<R>({
    wait: this.options.wait ?? 300,
    searchesOnFocus: () => true,
    suggest: keyword => this.suggest(keyword),
    row: record => this.options.itemView?.(record) ?? this.labelOf(record),
    onChoose: record => this.select(record),
  });

  override template() {
    const { fieldId, placeholder, disabled } = this.options;
    return html`
      <span class="veska-input">
        <input type="text" id=${fieldId ?? nothing} placeholder=${placeholder ?? nothing} ?disabled=${disabled} ${ref(this.suggestions.watch)}
          aria-label=${fieldId ? nothing : (placeholder ?? 'Search')} .value=${live(this.text)}
          @input=${(event: Event) => {
            this.text = enteredValue(event);
          }}>
      </span>
      ${this.place('suggestions', () => this.suggestions)}`;
  }

  select(record: R) {
    this.showText(this.labelOf(record));
    this.options.onSelect(record);
  }

  /** For when the choice has been undone elsewhere. */
  clear() {
    this.showText('');
  }

  private showText(text: string) {
    this.text = text;
    this.current = { text, found: [] };
    this.render();
  }

  private async suggest(text: string) {
    const { minKeywordLength = 2 } = this.options;
    if (minKeywordLength && text.length <= minKeywordLength) return;
    if (minKeywordLength && text === this.current.text) return this.current.found;
    const found = await this.filter(text.toLowerCase());
    if (text === this.text) this.current = { text, found };
    return found;
  }

  private async filter(keyword: string) {
    const { collection, queryParameter } = this.options;
    if (!queryParameter) return collection.models.filter(record => finds(keyword, this.labelOf(record)));
    await collection.fetch({ ...collection.query, params: { ...collection.query.params, [queryParameter]: keyword } });
    return collection.models;
  }

  private labelOf(record: R) {
    return this.options.labelOf?.(record) ?? record.displayText;
  }
}
