/*
 * Draws a list as a scrolling table and keeps its order, search, open rows and selection in step
 * with the collection. A full `render` sorts if needed, filters into `records`, hands the lines
 * with their heights to `lines`, and then draws. Scrolling and printing skip the first steps and
 * go straight to `drawSight`. Each draw asks for a measuring frame, which lays out and draws again
 * until the measured heights stop changing. Only then is a remembered scroll position restored.
 */
import { html, nothing } from 'lit-html';
import type { AnyRecord } from '../../data';
import { countOf } from '../../entity';
import { isFocusLost, keepingFocus } from '../focus';
import { reportFailure } from '../feedback/messages';
import { foundStatus } from '../feedback/states';
import { whenFree, wouldLoseWork } from '../unsaved';
import { View } from '../view';
import { buildView } from '../view-source';
import { inOrder, matcherOf, sortBy } from './arrangement';
import { columnsOf, hasHeadings } from './columns';
import { Group, groupedLines, GroupHeading } from './group';
import { headings, spokenOrder } from './headings';
import { Lines } from './lines';
import { Measures } from './measures';
import { noRows, skeletonRows } from './no-rows';
import { handedOn, type SuperListOptions } from './options';
import { SuperListItemRow } from './row';
import { identityOf, Selection } from './selection';

interface TableOptions<R extends AnyRecord> {
  settings: SuperListOptions<R>;
  /** Raises an event on the list. */
  raise(name: string, ...details: unknown[]): void;
}

/** The table of a list, in a frame that scrolls. Only the rows in sight are drawn, and sorting or searching touches no record. */
export class SuperListCollection<R extends AnyRecord> extends View<TableOptions<R>> {
  static override className = 'veska-super-list-list table-frame';

  readonly settings = this.options.settings;
  readonly raise = this.options.raise;
  readonly selection = new Selection(this.settings.multiEditSelected);
  /** What passes filter and search, in the order shown. */
  records: readonly R[] = [];
  query = '';

  /**
   * Undefined means that the next `render` must sort again. A search leaves it alone, so typing
   * only filters what is already in order.
   */
  private ordered?: readonly R[];
  private readonly lines = new Lines<R | Group<R>>();
  private readonly measures = new Measures();
  private readonly groups = new Map<string, Group<R>>();
  /**
   * The views by the line they show, so that a line drawn again gets its old view back.
   * `drawSight` drops the destroyed ones.
   */
  private readonly drawn = new Map<R | Group<R>, SuperListItemRow<R> | GroupHeading<R>>();
  /** Opened by a person; where all rows stand open, those that a person has been in. */
  private readonly opened = new Set<string>();
  private focused?: R | Group<R>;
  private frameAsked = 0;
  private lastTop = 0;
  /**
   * While this is true, `followScroll` writes nothing to `scrolled.top`, or the first scroll
   * events would overwrite the place to return to.
   */
  private isReturning = true;
  private lastQuery = this.settings.collection.query;

  constructor(options: TableOptions<R>) {
    super(options);
    this.listenTo(this.selection, 'change', this.redraw);
    this.listenTo(this.settings.collection, 'change', this.followChange);
    this.listenTo(this.settings.collection, 'request', this.followQuestion);
    this.listenTo(this.settings.collection, 'sync', this.followAnswer);
    this.listenTo(this.settings.collection, 'destroy', record => this.selection.has(record) && this.selection.set([record], false));
  }

  get hasToggles() {
    return !!this.settings.extendedView && !this.settings.extendedViewAlwaysShown;
  }
  get span() {
    // The width in columns of a cell that fills a whole row: 4 columns with multi-edit and toggles
    // but no image make 6.
    return columnsOf(this.settings).length + [this.settings.multiEdit, this.settings.image, this.hasToggles].filter(Boolean).length;
  }
  private get body() {
    return this.el.querySelector('tbody');
  }

  isOpen(record: R) {
    if (!this.settings.extendedView) return false;
    return !!this.settings.extendedViewAlwaysShown || this.wasOpened(record);
  }

  /** The records are others, or something else that the cells show. */
  refresh() {
    this.ordered = undefined;
    for (const view of this.drawn.values()) if (view instanceof SuperListItemRow) view.refresh();
    this.redraw();
  }

  search(query: string) {
    // Rows are closed only for a new query, because `render` keeps opened rows whether they match
    // or not.
    if (query !== this.query) this.closeIdle();
    this.query = query;
    if (query) for (const group of this.groups.values()) group.isCollapsed = false; // What is found must be seen.
    this.showFromTop();
  }

  onSort(position: number) {
    sortBy(this.settings, position).catch(reportFailure);
    if (this.settings.mode !== 'pageable') this.raise('collectionSorted');
    this.ordered = undefined;
    this.showFromTop();
  }

  select(records: readonly R[], isSelected: boolean) {
    // Only records whose state really changes go on, so selecting three of which one is already
    // selected raises two events. The selection is set before they are raised, so listeners find
    // it up to date. The view passed along is undefined for a record that is not drawn.
    const changed = records.filter(record => this.selection.has(record) !== isSelected);
    if (!isSelected && this.hasToggles) for (const record of changed) this.opened.delete(identityOf(record));
    this.selection.set(changed, isSelected);
    for (const record of changed) this.raise('childview:multiEdit:columnClicked', this.drawn.get(record), record, isSelected);
  }

  /** For a person's press: a row that would close on unsaved work asks first. */
  toggleExtendedView(record: R) {
    // Finds the extended rows now in the table: all of them without an argument, or the one whose
    // `data-under` equals the given identity. With `singleExtendOnly` all are asked about, since
    // opening one row closes the others.
    const extended = (under = '') => [...this.el.querySelectorAll<HTMLElement>(`[data-under${under}]`)];
    if (this.isOpen(record)) whenFree(extended(`="${CSS.escape(identityOf(record))}"`), () => this.hideExtendedView(record));
    else whenFree(this.settings.singleExtendOnly ? extended() : [], () => this.showExtendedView(record));
  }

  showExtendedView(record: R) {
    const { singleExtendOnly, multiEdit, selectColumnOnMoreClicked = true } = this.settings;
    if (singleExtendOnly) this.opened.clear();
    this.opened.add(identityOf(record));
    if (multiEdit && selectColumnOnMoreClicked) this.select([record], true);
    this.render();
    const row = this.drawn.get(record)?.el;
    // The extended row comes first and its own row last, so that the row itself ends up in sight
    // when the two do not fit together.
    for (const line of [row?.nextElementSibling, row]) line?.scrollIntoView({ block: 'nearest' });
  }

  hideExtendedView(record: R) {
    if (!this.hasToggles) return;
    const row = this.drawn.get(record)?.el;
    // The focus moves to the row's button before the render takes away the element that holds it.
    if (row?.nextElementSibling?.contains(document.activeElement)) row.querySelector<HTMLElement>('.show-extended button')?.focus();
    this.opened.delete(identityOf(record));
    this.render();
  }

  toggleGroup(group: Group<R>) {
    group.isCollapsed = !group.isCollapsed;
    this.render();
  }

  override onShow() {
    const observer = new ResizeObserver(() => this.measureSoon());
    for (const observed of [this.el, this.body!]) observer.observe(observed);
    this.signal.addEventListener('abort', () => observer.disconnect());
    this.el.addEventListener('scroll', () => this.followScroll(), { passive: true });
    this.el.addEventListener('focusin', event => this.holdFocused(event.target as Node));
    window.addEventListener('beforeprint', () => this.print(true), { signal: this.signal });
    window.addEventListener('afterprint', () => this.print(false), { signal: this.signal });
  }

  override onDestroy() {
    cancelAnimationFrame(this.frameAsked);
    this.selection.stopListening();
  }

  /**
   * The steps build on each other: `records` comes from `ordered`, `layOut` reads `records`, and
   * the drawing reads the lines laid out. An opened row is spared by the search but not by
   * `filter`.
   */
  override render() {
    const { filter } = this.settings;
    const matches = matcherOf(this.settings, this.query);
    this.ordered ??= inOrder(this.settings);
    // An open row stays while its record changes, whatever was searched for.
    this.records = this.ordered.filter(record => (!filter || filter(record)) && (matches(record) || this.wasOpened(record)));
    this.layOut();
    return this.drawSight();
  }

  override template() {
    const { className = '', collection } = this.settings;
    // Skeleton rows stand in only while there is nothing to show; rows already there stay during
    // loading, and the table is marked busy instead.
    const isWaiting = !this.records.length && collection.isLoading;
    return html`
      <table class="veska-table ${className}" aria-rowcount=${this.lines.count + 1} aria-busy=${collection.isLoading && !isWaiting}>
        <colgroup>${this.measures.columnWidths.map(width => html`<col style=${`width:${width}%`}>`)}</colgroup>
        ${hasHeadings(this.settings) ? headings(this) : nothing}
        <tbody class="veska-super-list-list-collection">
          ${isWaiting ? skeletonRows(this.span) : this.lines.draw(this.span, (line, position) => this.line(line, position))}
        </tbody>
      </table>
      ${this.status(isWaiting)}`;
  }

  private status(isWaiting: boolean) {
    const { collection, mode } = this.settings;
    const { length } = this.records;
    const none = length || isWaiting ? undefined : noRows(this, this.settings, this.query);
    const isKnown = mode !== 'pageable' && !collection.isLoading; // Of a list that grows, its screen says how much there is.
    return foundStatus(isKnown && length ? countOf(length, collection.entity) + spokenOrder(this.settings) : undefined, none);
  }

  private line(line: R | Group<R>, position: number) {
    const view =
      this.drawn.get(line) ??
      (line instanceof Group ? new GroupHeading({ group: line, table: this }) : new SuperListItemRow({ model: line, table: this }));
    const el = this.place(view, () => view);
    // Entered before the row is drawn, so that `select`, `holdFocused` and the focus handling can
    // find the view by its line.
    this.drawn.set(line, view);
    view.update(position);
    return html`${el}${view instanceof SuperListItemRow && this.isOpen(view.options.model) ? this.extendedRow(view) : nothing}`;
  }

  private extendedRow(row: SuperListItemRow<R>) {
    const record = row.options.model;
    const make = () => buildView(this.settings.extendedView!, handedOn(this.settings, record), row).on('all', this.passOn, this);
    return html`
      <tr class="veska-super-list-list-extended-view" data-under=${identityOf(record)}>
        <td colspan=${this.span}><div>${this.place(record, make)}</div></td>
      </tr>`;
  }

  /**
   * Lets through only events with "superlist:" in their name and takes that part out:
   * "childview:superlist:saved" is raised as "childview:saved".
   */
  private passOn(name: string, ...details: unknown[]) {
    if (name.includes('superlist:')) this.raise(name.replace('superlist:', ''), ...details);
  }

  private wasOpened(record: R) {
    // The size is checked first to spare working out an identity for each record while nothing is
    // open.
    return this.opened.size > 0 && this.opened.has(identityOf(record));
  }

  private showFromTop() {
    // Set before rendering, because `drawSight` looks at the scroll position to choose the lines.
    this.el.scrollTop = 0;
    this.render();
  }

  private layOut() {
    const { measures } = this;
    // Hands over the lines, a height for each and a test that picks out the focused and opened
    // ones. With rows of 40 and an extended part of 200, an open row counts 240; a closed row or a
    // group heading counts 40.
    this.lines.set(
      this.settings.groupBy ? groupedLines(this.settings, this.records, this.groups) : this.records,
      line => measures.rowHeight + (line instanceof Group || !this.isOpen(line) ? 0 : measures.under(identityOf(line))),
      line => line === this.focused || (!(line instanceof Group) && this.wasOpened(line)),
    );
  }

  private print(isPrinted: boolean) {
    this.lines.isPrinted = isPrinted;
    this.drawSight();
  }

  private drawSight() {
    this.lines.look(this.el, this.body);
    const control = document.activeElement;
    // Read before drawing, since afterwards the row and its index may be gone.
    const rowOfFocus = this.body?.contains(control) && this.focused && this.drawn.get(this.focused)?.el.ariaRowIndex;
    // Calls the inherited render, not the one above, which would sort, filter and lay out again on
    // each scroll.
    keepingFocus(this.el, () => super.render());
    if (rowOfFocus && !control!.isConnected && isFocusLost()) this.focusRow(Number(rowOfFocus));
    for (const [line, view] of this.drawn) if (view.isDestroyed) this.drawn.delete(line);
    this.measureSoon();
    return this;
  }

  /** A button that goes when it has done its work, or takes its row along, must not send the keyboard back to the top of the page. */
  private focusRow(index: number) {
    // The index counts the heading as 1, so with 10 lines left an index of 12 becomes 11, the last
    // line.
    const row = this.body!.querySelector(`:scope > [aria-rowindex="${Math.min(index, this.lines.count + 1)}"]`);
    row?.querySelector<HTMLElement>('.show-extended button')?.focus({ preventScroll: true });
  }

  private followChange(record: R) {
    const row = this.drawn.get(record);
    if (row instanceof SuperListItemRow) row.refresh();
    // The change may have moved the record to another place in the order.
    this.ordered = undefined;
    this.redraw();
  }

  private followScroll() {
    if (this.lines.look(this.el, this.body)) this.drawSight();
    const { scrollTop, scrollHeight, clientHeight } = this.el;
    // Near means less than half a frame from the bottom: with a frame of 600 and a content of
    // 3000, from a position above 2100. Scrolling upwards does not raise the event.
    const isNearEnd = this.lines.isEndInSight && scrollHeight < scrollTop + 1.5 * clientHeight;
    if (isNearEnd && scrollTop >= this.lastTop) this.raise('nearEnd');
    this.lastTop = scrollTop;
    if (this.settings.scrolled && !this.isReturning) this.settings.scrolled.top = scrollTop;
  }

  /** Scrolls to where somebody left the list, once its rows are measured: before, that place would be further up or down. */
  private returnToPlace() {
    this.isReturning = false;
    if (this.settings.scrolled?.top) this.el.scrollTop = this.settings.scrolled.top;
  }

  /** Now, and not with the answer: a row that is opened meanwhile may be the one that was searched for. */
  private followQuestion(asked: unknown) {
    // `lastQuery` stays as it is here, so that `followAnswer` still sees that the question was a
    // new one.
    if (this.isAskedAnew(asked)) this.closeIdle();
  }

  /** The answer to another question is read from its top. */
  private followAnswer(synced: unknown) {
    if (!this.isAskedAnew(synced)) return;
    this.el.scrollTop = 0;
    this.lastQuery = this.settings.collection.query;
  }

  private isAskedAnew(source: unknown) {
    const { collection, mode } = this.settings;
    // Queries are compared by identity, so a new object counts as a new question even with equal
    // content. Events whose source is something other than the collection itself do not count.
    return mode === 'pageable' && source === collection && collection.query !== this.lastQuery;
  }

  /** Above what was searched for, an open row would pass for the answer. It stays only where somebody is typing. */
  private closeIdle() {
    for (const under of this.el.querySelectorAll<HTMLElement>('[data-under]'))
      if (!wouldLoseWork([under])) this.opened.delete(under.dataset.under!);
    this.redraw();
  }

  /** On a high screen the first page may leave nothing to scroll. */
  private askToFillFrame() {
    const {
      el: { scrollHeight, clientHeight },
      settings: { collection },
    } = this;
    // A height of 0 means that the frame is not laid out, so nothing can be said of its room.
    // After a problem nothing more is asked for, or a failing request would be repeated with each
    // measuring.
    if (clientHeight && scrollHeight <= clientHeight && collection.length && !collection.problem) this.raise('nearEnd');
  }

  private holdFocused(target: Node) {
    for (const [line, { el }] of this.drawn) {
      const isUnder = !(line instanceof Group) && this.isOpen(line) && !!el.nextElementSibling?.contains(target);
      // This matters where all rows stand open: once somebody has been in one, it counts as opened
      // and a search no longer filters it out.
      if (isUnder) this.opened.add(identityOf(line));
      if (isUnder || el.contains(target)) this.focused = line;
    }
    this.layOut();
  }

  private measureSoon() {
    if (this.isDestroyed) return;
    // However often this is called, one frame is pending at a time. The number is reset first in
    // the callback, so that the `drawSight` in it can ask for the next frame; the round ends when
    // neither heights nor lines in sight change.
    this.frameAsked ||= requestAnimationFrame(() => {
      this.frameAsked = 0;
      const differs = this.measures.take(this.el, this.body!);
      if (differs) this.layOut();
      if (differs || this.lines.look(this.el, this.body)) this.drawSight();
      else this.askToFillFrame();
      // Waits for a frame without new measurements and for at least one record, since an empty
      // table has no place to return to.
      if (this.isReturning && !differs && this.records.length) this.returnToPlace();
    });
  }
}
