/*
 * Fills in the common list tab for three lists. Each subclass names its list type, picks the row
 * form from the form code once that has been fetched, and supplies columns and looks; searching,
 * paging and the rows themselves stay with the base class. The tabs read one shared roll, and the
 * buttons above them are drawn outside the tab's own template, so a change to them has to be
 * announced with "change:actions".
 */
import check from '@tabler/icons/outline/check.svg?raw';
import funnel from '@tabler/icons/outline/filter.svg?raw';
import signIn from '@tabler/icons/outline/login-2.svg?raw';
import pencil from '@tabler/icons/outline/pencil.svg?raw';
import { html, nothing } from 'lit-html';
import { addButton, icon } from '../../../lib/views';
import { shared } from '../../state';
import { hasSignedIn, registrationColumns, residentColumns, signInColumns } from './columns';
import { exportButton } from './export';
import { forms, type Forms } from './coming-forms';
import type { Resident } from './given';
import { RollTab } from './list-tab';
import { StatusTabs } from './status-tabs';

export class ResidentsTab extends RollTab {
  protected readonly listType = 'residents';
  protected readonly rowFormIn = (code: Forms) => code.ResidentEditForm;
  private isFilterShown = false;

  override onShow() {
    // The roll settles its filter and properties before it asks the server, so by the time of a
    // request the badge and the export can be drawn from the new values.
    this.listenTo(this.options.roll.residents, 'request', () => this.trigger('change:actions'));
  }

  override template() {
    const { roll } = this.options;
    const makeFilter = () => forms.view(({ FilterView }) => new FilterView({ roll, tile: this.tile }));
    return html`${this.isFilterShown ? this.place('filter', makeFilter) : nothing}${super.template()}`;
  }

  override actionsAbove() {
    const { roll, place, canAdd } = this.options;
    const filtered = shared.currentProperties.get(roll.filter.get('property_id'));
    // The export covers what the list covers: one property if the filter names it, all current
    // ones once a used filter names none, and otherwise those of the address.
    const listed = filtered ? [filtered] : roll.isWidened ? shared.currentProperties.models : place.properties;
    return html`
      <button type="button" class="button quiet" aria-expanded=${this.isFilterShown} @click=${() => this.toggleFilter()}>
        ${icon(funnel)}<span>Filter</span>${roll.filtersInUse ? html`<b class="badge" data-look="brand">${roll.filtersInUse}</b>` : nothing}
      </button>
      ${exportButton('export_students', listed)}
      ${canAdd ? addButton(() => this.tile.navigate('add')) : nothing}`;
  }

  protected look() {
    const {
      options: { roll },
      tile,
    } = this;
    return {
      className: 'statuses',
      columns: residentColumns(tile),
      // The roll sends a status for this list type alone, so the other tabs have no such buttons.
      customButton: () => new StatusTabs({ roll, collection: roll.residents, tile }),
    };
  }

  private toggleFilter() {
    this.isFilterShown = !this.isFilterShown;
    // Rendering shows or hides the panel; the event updates `aria-expanded` on the button.
    this.render().trigger('change:actions');
  }
}

/**
 * Here the add button opens a form above the rows, where the residents tab navigates to "add"
 * instead.
 */
export class RegistrationTab extends RollTab {
  protected readonly listType = 'registration';
  protected readonly rowFormIn = (code: Forms) => code.ResidentEditForm;

  override actionsAbove() {
    const { place, canAdd } = this.options;
    return html`
      ${exportButton('export_students2', place.properties)}
      ${canAdd ? addButton(() => this.openAddForm(code => code.ResidentAddForm)) : nothing}`;
  }

  protected look() {
    return { className: 'registrations', columns: registrationColumns, extendedViewLabel: icon(pencil) };
  }
}

export class SignInTab extends RollTab {
  protected readonly listType = 'sign in';
  protected readonly rowFormIn = (code: Forms) => code.SignInForm;

  protected look() {
    // Decided for each row from its resident: a tick after a sign-in, otherwise the sign-in icon.
    const extendedViewLabel = ({ model }: { model: Resident }) =>
      hasSignedIn(model) ? html`<span class="checked-in">${icon(check)}</span>` : icon(signIn);
    return { className: 'sign-ins', columns: signInColumns, extendedViewLabel };
  }
}
