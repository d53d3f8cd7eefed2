/*
 * Lists the templates alphabetically as buttons, each with a picture and a line of facts. Pressing
 * one, or "Add template", only raises "open:sidepanel" on the bus; the page opens the panel and
 * answers with "sidepanel:changed", from which the entry is marked. The list is fetched when the
 * view is shown, and every later change of it leads to a redraw.
 */
import books from '@tabler/icons/outline/books.svg?raw';
import { html, nothing } from 'lit-html';
import { repeat } from 'lit-html/directives/repeat.js';
import type { EntityList } from '../../../lib/data';
import { inAlphabet } from '../../../lib/text';
import { emptyState, failedState, loadingState, View } from '../../../lib/views';
import type { Event } from '../../records';
import { libraryEvents } from '../../staff-lists';
import { pictureOf } from '../../views';
import { proposedEvent } from '../../events/calendar';
import { priceText } from '../../events/card/wording';
import type { PageOptions } from './given';

/** The templates that events can be made from. */
export class CorvantaMainEventsTileLibraryPanelView extends View<PageOptions> {
  static override className = 'card events-library';

  private library?: EntityList<'Corvanta.Event'>;
  private problem?: unknown;
  private opened?: Event;

  override onShow() {
    this.listenTo(this.options.vent, 'sidepanel:changed', this.mark);
    void this.load();
  }

  override template() {
    return html`
      <header class="toolbar">
        <h1>Event Library</h1>
        <button type="button" class="button end" @click=${() => this.open(proposedEvent().set({ is_library: 1 }))}>Add template</button>
      </header>
      ${this.templates()}`;
  }

  private templates() {
    const { library, problem } = this;
    // A failure has to be looked for first: after a failed first load `library` is still
    // undefined, and the loading state would stand there for good.
    if (problem) return failedState({ text: 'The library could not be loaded.', problem, retry: () => void this.load() });
    if (!library) return loadingState();
    if (!library.length) return emptyState({ text: 'Events that you add to the library wait here to be used again.', picture: books });
    // `toSorted` makes a new array, so the order inside the library's own list stays as it was.
    const sorted = library.models.toSorted((one, other) => inAlphabet(one.displayText, other.displayText));
    return html`<ul>${repeat(
      sorted,
      event => event,
      event => html`<li>${this.entry(event)}</li>`,
    )}</ul>`;
  }

  private entry(event: Event) {
    const picture = pictureOf(event.related('feature_image'));
    // Categories may be one value, a list or absent: "Yoga" and ["Yoga"] both become "Yoga", and
    // nothing becomes "". The filter then drops empty facts, so that no separator is left
    // dangling.
    const facts = [
      [event.get('event_categories') ?? []].flat().join(', '),
      event.get('venue'),
      priceText(event.get('ticket_price')),
    ].filter(Boolean);
    // Compared by id, since the open event may be another object than the one listed. A new
    // template has no id and marks no entry.
    return html`
      <button type="button" aria-current=${!!this.opened?.id && event.id === this.opened.id} @click=${() => this.open(event)}>
        <i>${picture ? html`<img src=${picture} alt="" loading="lazy">` : nothing}</i>
        <b>${event.displayText}</b> <small>${facts.join(' · ')}</small>
      </button>`;
  }

  /**
   * The old problem is cleared and drawn away first, so that a retry shows the loading state
   * instead of the former failure.
   */
  private async load() {
    this.problem = undefined;
    this.redraw();
    try {
      this.library = await libraryEvents();
      this.listenTo(this.library, 'update change', this.redraw);
    } catch (problem) {
      this.problem = problem;
    }
    this.redraw();
  }

  private open(event: Event) {
    this.options.vent.trigger('open:sidepanel', event);
  }

  private mark(event?: Event) {
    this.opened = event;
    this.redraw();
  }
}
