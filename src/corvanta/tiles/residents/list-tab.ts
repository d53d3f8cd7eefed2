import { html, nothing } from 'lit-html';
import type { Id } from '../../../lib/entity';
import { isFocusLost, SuperList, View, type AnyView, type SuperListItemRow, type SuperListOptions } from '../../../lib/views';
import { GenericEmptyView } from '../../views';
import { forms, type Forms } from './coming-forms';
import type { AddFormOptions, Place, Resident, RowFormOptions } from './given';
import { LoadLine } from './load-line';
import type { ListType, Roll } from './roll';

interface TabOptions {
  place: Place;
  roll: Roll;
  formId: Id | null;
  canAdd: boolean;
}

/** One tab's residents, with the form that opens under a row. The server searches and sorts them, and the list grows as it is scrolled. */
export abstract class RollTab extends View<TabOptions> {
  static override className = 'residents-list';

  protected abstract readonly listType: ListType;
  protected abstract readonly rowFormIn: (code: Forms) => new (options: RowFormOptions) => AnyView;
  private makeAddForm?: () => AnyView;

  /** The buttons at the far end of the tabs. They are drawn again on "change:actions". */
  override actionsAbove(): unknown {
    return nothing;
  }

  protected abstract look(): Pick<SuperListOptions<Resident>, 'columns' | 'className' | 'extendedViewLabel' | 'customButton'>;

  protected get tile() {
    return this.options.place.tile;
  }

  override template() {
    const {
      makeAddForm,
      options: { roll },
    } = this;
    return html`
      ${makeAddForm ? html`<section class="card add-form">${this.place(makeAddForm, makeAddForm)}</section>` : nothing}
      ${this.place('list', () => this.makeList())}
      ${this.place('line', () => new LoadLine({ roll, collection: roll.residents, tile: this.tile }))}`;
  }

  /** A form that is open already stays, with what was typed in it. */
  protected openAddForm(formIn: (code: Forms) => new (options: AddFormOptions) => AnyView) {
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
    const { place, roll } = this.options;
    const added = (resident: Resident) => roll.add(resident);
    this.makeAddForm ??= () => forms.view(code => new (formIn(code))({ ...place, added, close })).on('arrived', focusLate);
    this.render();
    focus();
  }

  private makeList() {
    const { roll } = this.options;
    return new SuperList<Resident>({
      fills: true,
      searchPlaceholder: 'Search',
      autoClearSearch: true,
      singleExtendOnly: true,
      opensOnPress: true,
      extendedView: ({ model }: { model: Resident }, row: SuperListItemRow<Resident>) => this.rowForm(model, () => row.close()),
      emptyView: GenericEmptyView,
      collection: roll.residents,
      mode: 'pageable',
      search: text => void this.tile.trigger('trigger:residentSearch', text),
      searchModel: roll.searchOf(this.listType),
      scrolled: roll.scrolled,
      ...this.look(),
    }).on('nearEnd', () => this.tile.trigger('trigger:residentListLoadMore'));
  }

  /** While a form is open its row outlasts a search that does not find this resident: somebody may be typing in it. */
  private rowForm(model: Resident, close: () => void) {
    const { place, formId, roll } = this.options;
    const form = forms.view(code => new (this.rowFormIn(code))({ ...place, formId, model, close }));
    form.signal.addEventListener('abort', roll.residents.pin(model));
    return form;
  }
}
