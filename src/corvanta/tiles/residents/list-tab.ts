import { html, nothing } from 'lit-html';
import type { AnyRecord } from '../../../lib/data';
import type { Id } from '../../../lib/entity';
import { isFocusLost, SuperList, View, type AnyView, type SuperListItemRow, type SuperListOptions } from '../../../lib/views';
import { GenericEmptyView } from '../../views';
import { forms, type Forms } from './coming-forms';
import type { AddFormOptions, Place, Resident, RowFormOptions } from './given';
import { LoadLine } from './load-line';
import type { ListType, Roll } from './roll';

export interface TabOptions {
  place: Place;
  roll: Roll;
  formId: Id | null;
  canAdd: boolean;
}

/** One tab's list, with the form that opens under a row and the one that adds a record. */
export abstract class ListTab<R extends AnyRecord> extends View<TabOptions> {
  static override className = 'residents-list';

  protected abstract readonly rowFormIn: (code: Forms) => new (options: RowFormOptions<R>) => AnyView;
  private makeAddForm?: () => AnyView;

  /** The buttons at the far end of the tabs. They are drawn again on "change:actions". */
  override actionsAbove(): unknown {
    return nothing;
  }

  protected abstract settings(): SuperListOptions<R>;

  protected get tile() {
    return this.options.place.tile;
  }

  override template() {
    const { makeAddForm } = this;
    return html`
      ${makeAddForm ? html`<section class="card add-form">${this.place(makeAddForm, makeAddForm)}</section>` : nothing}
      ${this.place('list', () => this.makeList())}`;
  }

  /** A form that is open already stays, with what was typed in it. */
  protected openAddForm(formIn: (code: Forms) => new (options: AddFormOptions<R>) => AnyView, added: (record: R) => void) {
    const opener = document.activeElement;
    const close = () => {
      const hadFocus = !!document.activeElement?.closest('.add-form');
      this.makeAddForm = undefined;
      this.render();
      if (hadFocus && opener instanceof HTMLElement) opener.focus();
    };
    const focus = () => this.el.querySelector<HTMLElement>('.add-form input')?.focus();
    // A form that comes late leaves the focus with somebody who has moved on.
    const focusLate = () => (isFocusLost() || opener === document.activeElement) && focus();
    this.makeAddForm ??= () => forms.view(code => new (formIn(code))({ ...this.options.place, added, close })).on('arrived', focusLate);
    this.render();
    focus();
  }

  protected makeList() {
    return new SuperList<R>({
      fills: true,
      searchPlaceholder: 'Search',
      autoClearSearch: true,
      singleExtendOnly: true,
      opensOnPress: true,
      extendedView: ({ model }: { model: R }, row: SuperListItemRow<R>) => this.rowForm(model, () => row.close()),
      emptyView: GenericEmptyView,
      ...this.settings(),
    });
  }

  protected rowForm(model: R, close: () => void) {
    const { place, formId } = this.options;
    return forms.view(code => new (this.rowFormIn(code))({ ...place, formId, model, close }));
  }
}

/** The server searches and sorts these lists, and they grow as they are scrolled. */
export abstract class RollTab extends ListTab<Resident> {
  protected abstract readonly listType: ListType;
  protected abstract look(): Pick<SuperListOptions<Resident>, 'columns' | 'className' | 'extendedViewLabel' | 'customButton'>;

  override template() {
    const { roll } = this.options;
    return html`${super.template()}${this.place('line', () => new LoadLine({ roll, collection: roll.residents, tile: this.tile }))}`;
  }

  protected override settings(): SuperListOptions<Resident> {
    const search = (text: string) => void this.tile.trigger('trigger:residentSearch', text);
    const { roll } = this.options;
    const searchModel = roll.searchOf(this.listType);
    return { collection: roll.residents, mode: 'pageable', search, searchModel, scrolled: roll.scrolled, ...this.look() };
  }

  protected override makeList() {
    return super.makeList().on('nearEnd', () => this.tile.trigger('trigger:residentListLoadMore'));
  }

  /** While a form is open its row outlasts a search that does not find this resident: somebody may be typing in it. */
  protected override rowForm(model: Resident, close: () => void) {
    const form = super.rowForm(model, close);
    form.signal.addEventListener('abort', this.options.roll.residents.pin(model));
    return form;
  }
}
