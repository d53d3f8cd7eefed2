/*
 * Puts together the toolbar, the table and the form for new records, and passes what the user does
 * in one part on to the others. The parts share this list's options object and raise their events
 * through it. Text typed into the search field is kept apart from the query in force: it takes
 * effect on Enter, on a button, or when the emptied field is set to end the search. Depending on
 * the mode, the query then goes to the table in memory or to the screen's own search function.
 */
import enterSign from '@tabler/icons/outline/corner-down-left.svg?raw';
import searchSign from '@tabler/icons/outline/search.svg?raw';
import { html, nothing } from 'lit-html';
import type { AnyRecord, ListOf } from '../../data';
import { pluralOf } from '../../entity';
import { isEnterInInput } from '../composing';
import { icon } from '../icon';
import { reportFailure } from '../feedback/messages';
import { View } from '../view';
import { SuperListCreate } from './create';
import { noRows } from './no-rows';
import { answerOf, type ListSettings, type Searching, type SuperListOptions } from './options';
import { SuperListSwitch } from './switch';
import { SuperListCollection } from './table';

/** A list that is defined once and then only given its records: `const Guardians = list<Guardian>({ columns, search })`. */
/* @__NO_SIDE_EFFECTS__ */
export function list<R extends AnyRecord>(definition: Omit<ListSettings<R>, 'collection'> & Searching<R>) {
  return class extends SuperList<R> {
    constructor(options: { collection: ListOf<R> } & Partial<ListSettings<R>>) {
      // The later spread wins, so an option given with the records replaces the one in the
      // definition.
      super({ ...definition, ...options });
    }
  } as new (options: { collection: ListOf<R> } & Partial<ListSettings<R>>) => SuperList<R>; // Hides the class that has no name.
}

/**
 * The list that staff work in, of any length: sorting, search, rows that open, selection, groups and a form for new records.
 * It raises "nearEnd" while it is scrolled close to its last row, for a screen that loads page after page.
 */
export class SuperList<R extends AnyRecord = AnyRecord> extends View<SuperListOptions<R>> {
  static override className = 'veska-super-list';
  static override redrawOn = { collection: 'update reset request sync error' };

  /**
   * Undefined until the table is first drawn, hence the optional calls on it.
   */
  superListCollectionView?: SuperListCollection<R>;
  private creation?: SuperListCreate<R>;
  private typed = '';
  /**
   * An arrow function, because the table and the form call it detached from the list.
   */
  private readonly raise = (name: string, ...details: unknown[]) => {
    this.trigger(name, ...details);
  };

  constructor(options: SuperListOptions<R>) {
    // A copy, as "superlist:configure" writes into the options and must not change the caller's
    // object.
    super({ ...options });
    // Added by hand as well, for a subclass that sets a `className` of its own.
    this.el.classList.add('veska-super-list');
    this.el.classList.toggle('multi-edit', !!options.multiEdit);
    this.typed = options.searchModel?.text('query') ?? '';
    this.on('superlist:configure', changes => Object.assign(this.options, changes));
  }

  /** What passes filter and search, in the order shown. */
  get records() {
    // An empty collection answers an empty list without asking the table.
    return (this.collection.length && this.superListCollectionView?.records) || [];
  }

  search(query = '') {
    this.type(query);
    const { options } = this;
    // The field keeps the text as typed, while the search gets it trimmed. `Promise.resolve` lets
    // the screen's function answer a promise or nothing at all.
    if (options.mode !== 'pageable') this.superListCollectionView?.search(query.trim());
    else Promise.resolve(options.search?.(query.trim())).catch(reportFailure);
  }

  override actionsAbove() {
    // A function in `emptyViewHidesAll` counts as true here, without being called.
    if (!this.canCreate || this.options.emptyViewHidesAll) return;
    // Set before the button is made, on the same object that the toolbar places later.
    this.create.isButtonAbove = true;
    return this.create.button();
  }

  override render() {
    // The table's rows are brought up to date before the list around them is drawn.
    this.superListCollectionView?.refresh();
    return super.render();
  }

  override template() {
    const { collection, emptyView, emptyViewHidesAll } = this.options;
    // After a search that found nothing, the field that could undo it must stay.
    const hidesTable = emptyView && emptyViewHidesAll && !collection.length && !collection.isLoading && !this.typed;
    // With `emptyViewHidesAll` true, an empty list loses both its controls and its table. A
    // function that answers false gives up the table but keeps the controls.
    return html`
      ${this.title()}
      ${hidesTable && answerOf(emptyViewHidesAll) ? nothing : this.controls()}
      ${hidesTable ? noRows(this, this.options) : this.place('table', () => this.makeTable())}`;
  }

  private title() {
    const title = answerOf(this.options.title, this.options);
    return title ? html`<h3>${title === true ? pluralOf(this.options.collection.entity) : title}</h3>` : nothing;
  }

  private controls() {
    const {
      options: { search, switchFilter, customButton },
      canCreate,
    } = this;
    // Avoids an empty toolbar, which would still take up its place in the page.
    if (!search && !switchFilter && !customButton && !canCreate) return nothing;
    return html`
      <div class="toolbar">
        ${search ? this.searchField() : nothing}
        ${switchFilter ? this.place('switch', () => this.makeSwitch()) : nothing}
        ${customButton ? html`<div class="veska-super-list-custom-button">${this.place('custom', customButton)}</div>` : nothing}
        ${canCreate ? this.place('create', () => this.create) : nothing}
      </div>`;
  }

  private get canCreate() {
    const { createView, createTrigger, createDisabled } = this.options;
    // Asked at each drawing, so a function in `createDisabled` can change its answer while the
    // list is shown.
    return (createView || createTrigger) && !answerOf(createDisabled, this.options);
  }

  private get create() {
    // Made on first use and then kept, so the button above the list and the form in the toolbar
    // share one state.
    return (this.creation ??= new SuperListCreate({ settings: this.options, raise: this.raise }));
  }

  private searchField() {
    const { searchPlaceholder, searchButton } = this.options;
    // Reads `typed` when pressed, not when drawn.
    const search = () => this.search(this.typed);
    return html`
      <label class="veska-search veska-super-list-search">${icon(searchSign)}
        <input type="search" name="query" enterkeyhint="search" autocomplete="off" aria-label="Search"
          placeholder=${searchPlaceholder ?? nothing} .value=${this.typed} @input=${this.followTyping} @keydown=${this.searchOnEnter}>
        ${
          this.typed.trim() && !searchButton
            ? html`<button type="button" class="round" aria-label="Search" title="Search" @click=${search}>${icon(enterSign)}</button>`
            : nothing
        }
      </label>
      ${
        searchButton
          ? html`
        <button type="button" class="button secondary veska-super-list-search-button" @click=${search}>Search</button>`
          : nothing
      }`;
  }

  private followTyping(event: Event) {
    this.type((event.target as HTMLInputElement).value);
    // Spaces alone count as empty; the search that follows also clears them from the field.
    if (this.options.autoClearSearch && !this.typed.trim()) this.search();
  }

  private searchOnEnter(event: KeyboardEvent) {
    if (!isEnterInInput(event)) return;
    event.preventDefault(); // The list may stand inside a form.
    this.search(this.typed);
  }

  private type(text: string) {
    this.typed = text;
    this.options.searchModel?.set({ query: text });
    // Calls the inherited `render`, passing over this class's own, so that a keystroke redraws the
    // field without refreshing the table.
    super.render();
  }

  private makeTable() {
    // Kept in the field as well as returned, because `search`, `records` and `render` reach the
    // table through it.
    const table = (this.superListCollectionView = new SuperListCollection({ settings: this.options, raise: this.raise }));
    table.el.classList.toggle('fills', !!this.options.fills);
    // Text restored from `searchModel` filters from the first drawing on. In a pageable list it is
    // left out, since searching there is not done in memory.
    table.query = this.options.mode === 'pageable' ? '' : this.typed.trim();
    return table;
  }

  private makeSwitch() {
    const control = new SuperListSwitch({ settings: this.options });
    // Redrawn as a request starts and ends, so the switch can follow the collection's state.
    return control.listenTo(this.options.collection, 'request sync', control.redraw).on('toggle', isOn => this.toggleSwitch(isOn));
  }

  private toggleSwitch(isOn: boolean) {
    const { switchToggle } = this.options;
    // Three cases: a function is told, undefined filters on the server, and false does neither.
    // The event below is raised in all of them.
    if (switchToggle) switchToggle(isOn);
    else if (switchToggle !== false) this.filterOnServer(isOn);
    this.trigger(`superlist:switch:toggle:${isOn ? 'on' : 'off'}`);
  }

  private filterOnServer(isOn: boolean) {
    const { collection, switchFilter = '', switchNegate = false } = this.options;
    // The old search text is dropped from the field and the table before the filter changes.
    this.type('');
    this.superListCollectionView?.search('');
    // The other conditions stay. Without `switchNegate` on sends 1 and off sends 0; with it, on
    // gives `true !== true`, thus 0, and off gives 1.
    const where = { ...collection.query.where, [switchFilter]: Number(isOn !== switchNegate) };
    collection.fetch({ ...collection.query, where }).catch(reportFailure);
  }
}
