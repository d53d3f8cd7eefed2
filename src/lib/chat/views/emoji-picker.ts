/*
 * Draws a searchable grid of emojis in sections and reports the one that is picked. Typing sets
 * the query after a debounce of 500 ms, and the render that follows swaps the browsing sections
 * for the results by toggling hidden, so both blocks stay in the document. A pick scrolls back to
 * the top and raises the event, then enters the emoji among the recent ones and redraws.
 */
import { html } from 'lit-html';
import type { Emitter } from '../../data';
import { debounced, foundStatus, View } from '../../views';
import { addToRecentEmojis, charactersOf, emojiCategories, recentEmoji, searchEmoji, type Emoji } from '../emoji';
import { searchIcon } from './parts';

const columns = 7;
/**
 * Offsets within a section's buttons: ArrowDown on button 3 goes to 10, ArrowUp on 10 back to 3.
 * The column count has to agree with the buttons that really stand in a row, or up and down land
 * in another column.
 */
const steps: { [key: string]: number | undefined } = { ArrowLeft: -1, ArrowRight: 1, ArrowUp: -columns, ArrowDown: columns };

/** Raises "trigger:selected" with an emoji. Tab goes from section to section, the arrows within them. */
export class EmojiPickerView extends View<{ vent: Emitter }> {
  static override className = 'veska-chat-emoji-picker';

  private query = '';
  private readonly searchSoon = debounced(this, 500, () => {
    // Blanks alone count as no query and bring the browsing sections back.
    this.query = this.el.querySelector('input')!.value.trim();
    this.render();
  });

  override template() {
    const { query } = this;
    const found = query ? searchEmoji(query) : [];
    return html`
      <label class="veska-search">${searchIcon()}
        <input type="search" placeholder="Search emojis" aria-label="Search emojis" @input=${this.searchSoon}>
      </label>
      <div class="sections">
        <div ?hidden=${!!query}>
          ${this.section('Recent', recentEmoji())}${[...emojiCategories].map(([name, all]) => this.section(name, all))}
        </div>
        <div ?hidden=${!query}>${this.section('Search Results', found)}</div>
        ${foundStatus(query && `${found.length} found`, query && !found.length ? html`<p class="veska-chat-note">No emoji matches this search.</p>` : undefined)}
      </div>`;
  }

  override onShow() {
    this.listenTo(this.options.vent, 'trigger:emoji:loaded', this.redraw);
    this.el.addEventListener('keydown', event => this.onKeyDown(event));
  }

  private section(name: string, all: readonly Emoji[]) {
    // The first button of a section gets tabindex 0 and the others -1, which takes them out of the
    // Tab order but still lets onKeyDown focus them.
    const button = (emoji: Emoji, position: number) =>
      html`<button type="button" class="veska-chat-emoji" tabindex=${position ? -1 : 0} title=":${emoji.short_name}:" data-emoji-name=${emoji.short_name}
        @click=${() => this.choose(emoji)}>${charactersOf(emoji)}</button>`;
    // Lines are rounded up: 15 emojis in 7 columns need 3. A section without emojis is hidden
    // together with its heading.
    return html`
      <div data-emoji-category=${name} style="--lines: ${Math.ceil(all.length / columns)}" ?hidden=${!all.length}>
        <h3>${name}</h3><p>${all.map(button)}</p>
      </div>`;
  }

  private choose(emoji: Emoji) {
    this.el.querySelector('.sections')!.scrollTo(0, 0);
    this.trigger('trigger:selected', emoji);
    addToRecentEmojis(emoji);
    this.redraw();
  }

  private onKeyDown(event: KeyboardEvent) {
    const from = event.target as HTMLElement;
    const step = steps[event.key];
    // Arrow keys in the search field pass through here untouched, so they still move the caret.
    if (!step || !from.matches('button')) return;
    const buttons = [...from.parentElement!.children] as HTMLElement[];
    event.preventDefault();
    // A step past either end finds no button and focus stays put: ArrowUp on button 3 asks for -4.
    buttons[buttons.indexOf(from) + step]?.focus();
  }
}
