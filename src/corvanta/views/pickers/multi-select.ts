/*
 * Lets a person tick properties singly, by portfolio or all at once, and announces each change on
 * `vent`. The collections are regrouped on every drawing, while the view itself remembers only
 * what is unticked, folded, searched for and open. The checkboxes share one path: box() derives
 * its state from `unticked`, changes that set, renders, and then announces. Searching narrows what
 * is listed, not what is ticked. The panel is a manual popover, so closing it on Escape or on a
 * press or focus elsewhere is done here.
 */
import { html, nothing } from 'lit-html';
import { live } from 'lit-html/directives/live.js';
import { floatUnder, sink } from '../../../lib/controls';
import type { Emitter, EntityList } from '../../../lib/data';
import { compareIds, countOf } from '../../../lib/entity';
import { finds } from '../../../lib/text';
import { foundStatus, icon, View } from '../../../lib/views';
import { noPortfolioText, realPortfoliosOnly, type Portfolio, type Property } from '../../places';
import { ProjectIcons } from '../icons';
import './pickers.css';

interface Options {
  portfolioCollection: EntityList<'Corvanta.Portfolio'>;
  propertyCollection: EntityList<'Corvanta.Property'>;
  /** Hears "eventfilter:trigger:property" (id, ticked), "…:portfolio" (entries, ticked) and "…:all" (ticked). */
  vent: Emitter;
  portfolioClass?: string;
  propertyClass?: string;
}

interface Group {
  portfolio?: Portfolio;
  properties: Property[];
}

const stem = 'veska-corvanta-portfolio-property-multi-select';

/** A drop-down of properties under their portfolios, of which any can be ticked. At first all are. */
export class NestedPortfolioPropertyMultiSelect extends View<Options> {
  static override className = `${stem}-wrapper`;

  /**
   * Holds the exceptions, so that a property which arrives later starts ticked. Membership goes by
   * object: a record that is replaced by a new object with the same id counts as ticked again.
   */
  private readonly unticked = new Set<Property>();
  /**
   * `undefined` stands for the group without a portfolio. Groups start unfolded, as nothing is in
   * here yet.
   */
  private readonly folded = new Set<Portfolio | undefined>();
  private search = '';
  private isOpen = false;

  override onShow() {
    const { portfolioCollection, propertyCollection } = this.options;
    for (const list of [portfolioCollection, propertyCollection]) this.listenTo(list, 'update reset', this.redraw);
    // The composed path still names this element when the press began deep inside it. With the
    // panel already closed, open(false) returns at once, so presses elsewhere on the page cost no
    // drawing.
    const closeBeside = (event: Event) => event.composedPath().includes(this.el) || this.open(false);
    // The listeners sit on the document, outside the view's element, and so depend on the view's
    // signal for their removal. `focusin` covers leaving by keyboard.
    for (const name of ['pointerdown', 'focusin']) document.addEventListener(name, closeBeside, { signal: this.signal });
  }

  override template() {
    const groups = this.groups();
    const all = groups.flatMap(({ properties }) => properties);
    return html`
      <button type="button" class="button secondary" aria-expanded=${this.isOpen} ?disabled=${!all.length}
        @click=${() => this.open(!this.isOpen)} @keydown=${this.closeOnEscape}>${this.summary(all)}${icon(ProjectIcons.iconArrowDown)}</button>
      <div class=${stem} role="group" aria-label="Properties" popover="manual" @keydown=${this.closeOnEscape}>
        <span class="veska-input"><input type="search" placeholder="Search" aria-label="Search" @input=${this.filter}></span>
        ${this.box('Select all', all, isTicked => this.options.vent.trigger('eventfilter:trigger:all', isTicked))}
        ${groups.map(group => this.group(group))}
        ${this.status(all)}
      </div>`;
  }

  /** The real portfolios, and after them as one group the properties that belong to none. */
  private groups(): Group[] {
    const { portfolioCollection, propertyCollection } = this.options;
    // Portfolios that the predicate rejects are merged into the last group. If there are none,
    // `some` has nothing to test and that group is empty, which group() then leaves out.
    const nameless = portfolioCollection.models.filter(portfolio => !realPortfoliosOnly(portfolio));
    const propertiesOf = (...portfolios: Portfolio[]) =>
      propertyCollection.models.filter(property => portfolios.some(({ id }) => compareIds(property.get('portfolio_id'), id)));
    return [
      ...portfolioCollection.models.filter(realPortfoliosOnly).map(portfolio => ({ portfolio, properties: propertiesOf(portfolio) })),
      { properties: propertiesOf(...nameless) },
    ];
  }

  /**
   * The order of the checks matters: with a single property that is ticked, the text is "All
   * properties" and not its name. Of five with two unticked it is "3 properties"; an empty list
   * gives "No properties".
   */
  private summary(all: readonly Property[]) {
    const ticked = all.filter(property => !this.unticked.has(property));
    if (!ticked.length) return 'No properties';
    if (ticked.length === all.length) return 'All properties';
    return ticked.length === 1 ? ticked[0]!.displayText : `${ticked.length} properties`;
  }

  private status(all: readonly Property[]) {
    const { length } = all.filter(property => this.isFound(property));
    return foundStatus(
      this.search && countOf(length, this.options.propertyCollection.entity),
      length ? undefined : html`<p class="notes">No property matches this search.</p>`,
    );
  }

  private isFound(property: Property) {
    return finds(this.search, property.displayText);
  }

  /**
   * The heading's box and the announced entries cover the whole portfolio, the list only what the
   * search finds. With four properties of which one is found, ticking the heading changes and
   * announces all four.
   */
  private group({ portfolio, properties }: Group) {
    const { vent, portfolioClass = `${stem}-portfolio`, propertyClass = `${stem}-property` } = this.options;
    const found = properties.filter(property => this.isFound(property));
    if (!found.length) return nothing;
    const name = portfolio?.get('name') ?? noPortfolioText;
    // A search shows its finds even in a folded group. `folded` is left as it was, so the group
    // folds again once the search is cleared.
    const isUnfolded = !!this.search || !this.folded.has(portfolio);
    const entries = properties.map(({ id }) => ({ value: Number(id) }));
    const propertyBox = (property: Property) =>
      this.box(property.displayText, [property], isTicked => vent.trigger('eventfilter:trigger:property', Number(property.id), isTicked));
    return html`
      <section class=${portfolioClass}>
        <header>
          ${this.box(name, properties, isTicked => vent.trigger('eventfilter:trigger:portfolio', entries, isTicked))}
          <button type="button" class="round" aria-label="Properties of ${name}" aria-expanded=${isUnfolded}
            @click=${() => this.fold(portfolio)}>${icon(ProjectIcons.iconArrowDown)}</button>
        </header>
        <ul ?hidden=${!isUnfolded}>${found.map(property => html`<li class=${propertyClass}>${propertyBox(property)}</li>`)}</ul>
      </section>`;
  }

  private box(name: string, properties: readonly Property[], announce: (isTicked: boolean) => void) {
    // Of three properties with one unticked, `missing` is 1: the box is indeterminate, and a
    // change ticks all three and announces true. With none missing, a change unticks all three and
    // announces false. This must be counted before toggle() alters the set.
    const missing = properties.filter(property => this.unticked.has(property)).length;
    const toggle = () => {
      for (const property of properties) this.unticked[missing ? 'delete' : 'add'](property);
      this.render();
      announce(missing > 0);
    };
    // The browser changes a checkbox by itself when it is pressed. `live` compares with the
    // element's present state instead of the last rendered value, so the box cannot drift from
    // `unticked`.
    return html`
      <label class="tick">
        <input type="checkbox" .checked=${live(!missing)} .indeterminate=${live(missing > 0 && missing < properties.length)} @change=${toggle}>
        ${name}
      </label>`;
  }

  private open(isOpen: boolean) {
    // Several paths can ask for the state that already holds, such as a press outside while
    // closed. Returning here keeps the panel from being floated or sunk twice.
    if (isOpen === this.isOpen) return;
    this.isOpen = isOpen;
    this.render();
    const [button, panel] = this.el.children as unknown as HTMLElement[]; // The template's two elements.
    if (isOpen) floatUnder(button!, panel!, () => this.open(false));
    else sink(panel!);
  }

  private closeOnEscape(event: KeyboardEvent) {
    // While closed, Escape is left to whatever surrounds this view.
    if (event.key !== 'Escape' || !this.isOpen) return;
    event.preventDefault(); // A dialog around it stays open.
    this.open(false);
    // The first button in the element is the one that opens the panel. Focus would otherwise stay
    // in a panel that has gone.
    this.el.querySelector('button')?.focus();
  }

  private filter(event: Event) {
    // Trimmed, so that spaces alone count as no search and leave the folds in force.
    this.search = (event.target as HTMLInputElement).value.trim();
    this.render();
  }

  private fold(portfolio?: Portfolio) {
    // `delete` returns false for a group that was not folded, which is then added; this works for
    // `undefined` too.
    if (!this.folded.delete(portfolio)) this.folded.add(portfolio);
    this.render();
  }
}
