/*
 * Joins a search input to a list of choices: what is typed becomes, debounced, a call of
 * `searchEverywhere`, and its outcome fills the list. The input hands its key presses to the list,
 * and each change of the list redraws the input's ARIA state. The query is kept only in the input
 * element, so the methods that read it need a drawn template.
 */
import { html } from 'lit-html';
import { debounced, View } from '../../views';
import { searchEverywhere } from '../groups';
import type { Target } from '../records';
import { ChoicesView } from './choices';
import { searchIcon } from './parts';

/** The content of the search dialog. Raises "trigger:selected" with a channel or a person. */
export class UniversalSearchView extends View<{ initialSearchQuery: string; type?: 'participants' }> {
  static override className = 'veska-chat-search';

  private readonly results = new ChoicesView({
    label: 'Search Results',
    className: 'veska-chat-search-results',
    emptyText: 'No channel or person was found.',
  })
    .on('trigger:selected', (target: Target) => this.trigger('trigger:selected', target))
    .on('change', () => this.redraw());
  private readonly performSearchDebounced = debounced(this, 300, () => this.performSearch());

  override template() {
    const { results } = this;
    const label = this.options.type ? 'Search people' : 'Search channels and people';
    return html`
      <label class="veska-search">${searchIcon()}
        <input role="combobox" autocomplete="off" placeholder=${label} aria-label=${label} value=${this.options.initialSearchQuery}
          aria-controls=${results.id} aria-expanded=${results.isOpen} aria-activedescendant=${results.activeId}
          @input=${this.onInput} @keydown=${this.onKeyDown}>
      </label>
      ${this.place('results', () => results)}`;
  }

  /**
   * An initial query is searched at once, without the debounce. The caret goes behind its last
   * character, for "anna" to position 4, so that typing continues it.
   */
  override onShow() {
    const { input } = this;
    input.focus();
    input.setSelectionRange(input.value.length, input.value.length);
    this.performSearch();
  }

  private get input() {
    return this.el.querySelector('input')!;
  }

  private performSearch() {
    const query = this.input.value.trim();
    // A blank query asks nothing. A debounced call that arrives after the input was emptied ends
    // here.
    if (query) void this.results.fill(searchEverywhere(query, this.options.type));
  }

  private onInput() {
    // `performSearch` leaves the list alone when the text is blank, so the old results have to go
    // here.
    if (!this.input.value.trim()) this.results.clear();
    this.performSearchDebounced();
  }

  private onKeyDown(event: KeyboardEvent) {
    // Only a key that the list has used loses its usual effect; the others still edit the text.
    if (this.results.press(event)) event.preventDefault();
  }
}
