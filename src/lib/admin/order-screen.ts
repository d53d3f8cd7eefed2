/*
 * Lets a person rearrange the records that share one set of choices and stores the sequence as
 * numbers in an attribute of the records. Showing the screen loads the list for the
 * administration's current filter, sorts it by place and remembers that sequence. Rows then move
 * models within the list, and the screen compares the two sequences to know whether there is
 * unsaved work. Saving turns positions into places, sends them, loads again and leads back to the
 * list. Changing a choice loads another list, but only once any unsaved order may be given up.
 */
import down from '@tabler/icons/outline/arrow-down.svg?raw';
import up from '@tabler/icons/outline/arrow-up.svg?raw';
import grip from '@tabler/icons/outline/grip-vertical.svg?raw';
import { html, nothing } from 'lit-html';
import { fieldIdOf, fieldView } from '../controls';
import { blank, isMissing, type AnyRecord } from '../data';
import { filterNameOf, labelOf, relationOf, type Row } from '../entity';
import {
  busy,
  emptyState,
  failedState,
  focusOnceDrawn,
  holdWork,
  icon,
  loadingState,
  mayLeave,
  showMessage,
  SortableCompositeView,
  View,
  whileSaving,
} from '../views';
import type { Administration } from './administration';
import { heading } from './heading';
import { References } from './references';
import { classOf } from './texts';

/** Puts the records that belong together in sequence. Nothing is stored before Save, which sends them all in one request. */
export class OrderScreen extends View<{ admin: Administration }> {
  static override className = 'admin-screen';

  private readonly admin = this.options.admin;
  /**
   * The assertion holds because the "order" route, which opens this screen, is registered only for
   * entities that define an ordering.
   */
  private readonly ordering = this.admin.settings.ordering!;
  private readonly list = blank.list(this.admin.entity);
  private readonly references = new References({});
  /** The choices that the list belongs to. */
  private shownFor: Row = {};
  /**
   * The ids in the sequence last loaded or saved. It is renewed at the end of `load` and `store`,
   * and nowhere else.
   */
  private storedOrder = '';
  /** Says where a row has gone that was moved with its buttons. */
  private announcement = '';

  constructor(options: { admin: Administration }) {
    super(options);
    // Sequences are compared instead of a flag being kept, so a row that is moved away and back
    // again leaves nothing to save.
    holdWork(this.el, { isNeeded: () => this.order !== this.storedOrder });
  }

  /**
   * Ids 4, 9 and 7 give "4,9,7". Removing a record changes this text just as moving one does.
   */
  private get order() {
    return this.list.models.map(({ id }) => id).join();
  }

  override onShow() {
    // Listening begins before the load, so that the events of the first request are heard as well.
    this.listenTo(this.list, 'request error update', this.redraw);
    void this.load();
  }

  override onDestroy() {
    // The screen made this list for itself, so it also ends it.
    this.list.destruct();
  }

  override template() {
    const { admin } = this;
    return html`
      ${heading(admin, admin.texts.order)}
      ${this.place('references', () => this.references)}
      <fieldset class="card veska-form">
        <legend class="only-heard">${admin.texts.order}</legend>
        <div class="toolbar veska-commands ${classOf(admin.entity, 'order-commands')}">${admin.canChange ? this.commands() : nothing}</div>
        <div class="row form-fields">
          ${this.ordering.within.map(key => html`<div class="columns medium-6">${this.place(key, () => this.choice(key))}</div>`)}
        </div>
        <output class="only-heard">${this.announcement}</output>
        <div class=${classOf(admin.entity, 'order-content')}>${this.records()}</div>
      </fieldset>`;
  }

  private commands() {
    const { isLoading, problem, length } = this.list;
    return html`
      <button type="button" class="button veska-save-button" ?disabled=${isLoading || !!problem || !length}
        @click=${(event: Event) => busy(event, () => this.save())}>Save</button>
      <button type="button" class="button quiet veska-back-button" data-while-saving @click=${() => this.admin.showList()}>Back</button>`;
  }

  /** Shared with the search form: what is chosen there is chosen here. */
  private choice(key: string) {
    const { entity, filter } = this.admin;
    const name = filterNameOf(entity, key);
    return fieldView(filter, name, {
      ...this.references.of(relationOf(entity, key)!.field.to),
      fieldId: fieldIdOf('', name),
      empty: `No ${labelOf(filter.entity, name).toLowerCase()}`,
      onChange: () => this.choose(),
    });
  }

  /** A new order that is not saved yet belongs to what was chosen before. */
  private async choose() {
    // The filter already holds the new choice at this point. If the person stays, it gets back the
    // values that the rows on the screen were loaded for.
    if (await mayLeave(this.el)) await this.load();
    else this.admin.filter.set(this.shownFor);
  }

  private records() {
    // The order of these checks matters: a list that failed or is still loading may be empty too,
    // and must not be reported as having no records.
    const { list, admin } = this;
    if (list.problem) return failedState({ problem: list.problem, retry: () => void this.load() });
    if (list.isLoading) return loadingState();
    if (!list.length) return emptyState({ text: `There are no ${admin.texts.plural.toLowerCase()} for this choice.` });
    return this.place('list', () => {
      // The handler refers to `rows`, which is declared further down. That works because it runs
      // only on a later click, when the constant has its value.
      const childView = (model: AnyRecord) =>
        new OrderRow({ model, shows: this.ordering.shows }).on('step', (by: number) => {
          // The position is looked up at each click, since earlier moves may have changed it. Up
          // on the first row gives -1 and Down on the last gives the length; both are ignored. The
          // announcement counts from 1.
          const position = list.models.indexOf(model) + by;
          if (position < 0 || position >= list.length) return;
          this.announcement = `${model.displayText}: place ${position + 1}`;
          rows.move(model, rows, position);
          focusOnceDrawn(() => document.activeElement as HTMLElement);
        });
      const rows: SortableCompositeView = new SortableCompositeView({
        tagName: 'ol',
        className: 'ordered-rows',
        collection: list,
        childView,
      });
      return rows;
    });
  }

  /**
   * Records for which `apart` returns the same value share out places among themselves, so two
   * groups may use the same numbers. Without `apart` the value is undefined throughout and the
   * whole list is one group. The values are compared by identity, so they should be primitives.
   */
  private givePlaces() {
    const { by, apart } = this.ordering;
    const groupOf = ({ attributes }: AnyRecord) => apart?.(attributes);
    for (const group of new Set(this.list.models.map(groupOf))) {
      shareOutPlaces(
        this.list.models.filter(record => groupOf(record) === group),
        by,
      );
    }
  }

  private async load() {
    const {
      list,
      admin,
      ordering: { by, within, expand },
    } = this;
    // Taken before the request, as `choose` needs the choices that belong to this list if a later
    // change is refused.
    this.shownFor = admin.filter.toJSON();
    // Relations without a choice ask for records where that relation is empty, instead of for all
    // records. Values in `filterValues` are spread later and so replace "ISNULL".
    const unchosen = Object.fromEntries(within.map(key => [filterNameOf(admin.entity, key), 'ISNULL']));
    await list.refresh({ expand, params: { ...unchosen, ...admin.filterValues } });
    // A missing place becomes 0, which `placeOf` reads as unplaced, so such a record still sorts
    // to the end.
    for (const record of list) record.set({ [by]: record.get(by) ?? 0 });
    // Equal places, among them two unplaced records, fall back to the lower id. Ids 5, 9 and 7
    // with places 2, 0 and 1 come out as 7, 5, 9.
    list.set(list.models.toSorted((a, b) => placeOf(a, by) - placeOf(b, by) || Number(a.id) - Number(b.id)));
    // Must follow the sorting; otherwise the sorting itself would count as an unsaved change.
    this.storedOrder = this.order;
  }

  private async store() {
    this.givePlaces();
    try {
      await this.list.save({ together: this.ordering.by });
    } catch (problem) {
      // The error is thrown on even after the list was cleared of deleted records, so this attempt
      // still counts as failed and `storedOrder` keeps its former value. Saving again then sends
      // only the remaining records.
      if (isMissing(problem)) await this.leaveOutDeleted();
      throw problem;
    }
    this.storedOrder = this.order;
  }

  /** With a record that a colleague has deleted, no save could succeed. The others keep their new order. */
  private async leaveOutDeleted() {
    // The same query goes into a separate list, which leaves the sequence arranged here untouched.
    const present = await blank.list(this.admin.entity).fetch(this.list.query);
    this.list.remove(this.list.models.filter(({ id }) => !present.get(id!)));
  }

  private async save() {
    await whileSaving(this.el, this.store());
    showMessage('success', 'The ordering has been modified.');
    await this.load();
    // The person may have left while the requests were running, and must not be pulled back to the
    // list then.
    if (!this.isDestroyed) this.admin.showList();
  }
}

/** Gives the records the places that they have, in their new order: those in between may be had by others, which the screen does not show. */
function shareOutPlaces(records: readonly AnyRecord[], by: string) {
  // The places are sorted apart from the records, which turns them into a pool to hand out from
  // the top; unplaced ones end up last.
  const places = records.map(record => placeOf(record, by)).toSorted((a, b) => a - b);
  let last = 0;
  for (const [index, record] of records.entries()) {
    // Each place is at least one more than the one before, which also resolves duplicates. Places
    // 5, 2 and unplaced, in the new order, become 2, 5 and 6; 3, 3 and 4 become 3, 4 and 5; three
    // unplaced records get 1, 2 and 3.
    last = places[index] === unplaced ? last + 1 : Math.max(last + 1, places[index]!);
    record.set({ [by]: last });
  }
}

/**
 * Sorts behind real places. Being finite, it gives 0 when subtracted from itself, so that ties can
 * be settled by id. A place of 0 or one that is not a number counts as unplaced too.
 */
const unplaced = Number.MAX_SAFE_INTEGER;
/** A record that was never put in order comes last. */
const placeOf = (record: AnyRecord, by: string) => Number(record.get(by)) || unplaced;

/** Raises "step" with -1 or 1. */
class OrderRow extends View<{ model: AnyRecord; shows?: string }> {
  static override tag = 'li';

  override template() {
    const { model, shows } = this.options;
    const name = model.displayText;
    const detail = shows && model.text(shows);
    // The row does not know its position, so both buttons stay enabled at the ends of the list,
    // and the screen that hears "step" checks the bounds.
    const step = (label: string, sign: string, by: number) =>
      html`<button type="button" class="round" title=${label} aria-label="${label}: ${name}" @click=${() => this.trigger('step', by)}>${icon(sign)}</button>`;
    return html`
      <button type="button" class="round" data-handle aria-label="Move ${name}">${icon(grip)}</button>
      <span><b>${name}</b> ${detail ? html`<small>${labelOf(model.entity, shows)}: ${detail}</small>` : nothing}</span>
      ${step('Up', up, -1)}${step('Down', down, 1)}`;
  }
}
