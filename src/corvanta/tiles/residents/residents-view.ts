import { html } from 'lit-html';
import type { Id } from '../../../lib/entity';
import { Tabs, View, type Tab } from '../../../lib/views';
import { forms } from './coming-forms';
import { shared } from '../../state';
import { takesNewResidents, type Place } from './given';
import { keepReading } from './keep-reading';
import { RegistrationTab, ResidentsTab, SignInTab } from './lists';
import type { ListType, Roll } from './roll';

const listTypes = new Map<string, ListType>([
  ['residents', 'residents'],
  ['registration', 'registration'],
  ['sign-in', 'sign in'],
]);

/** Which residents a tab lists; none for a tab that lists something else. */
export const listTypeOf = (tabRoute = 'residents') => listTypes.get(tabRoute);

interface Options {
  place: Place;
  roll: Roll;
  formId: Id | null;
  /** What stands before the tab in the address. Without it, the address stays as it is. */
  route: string;
  startingTab?: string;
}

/** The tabs over the residents of a property or a portfolio. */
export class ResidentsView extends View<Options> {
  static override className = 'residents-screen';

  /** The forms are fetched once the rows are painted: by the time that somebody opens one, they are there. */
  override onShow() {
    const { residents } = this.options.roll;
    const prepareForms = () => requestAnimationFrame(() => setTimeout(forms.prepare));
    if (residents.isLoading) this.listenTo(residents, 'sync', prepareForms);
    else prepareForms();
    // Each reading draws the rows anew, also a failed one: last night's ticks would say that everybody is in again.
    keepReading(this, () => this.options.place.tile.trigger('trigger:residentListResumed'));
  }

  override template() {
    const { property } = this.options.place;
    return html`
      <h1 class="only-heard">Residents${property ? ` of ${property.displayText}` : ''}</h1>
      <button type="button" class="button skip" @click=${this.skipToRows}>Skip to the list</button>
      ${this.place('tabs', () => this.makeTabs())}`;
  }

  private skipToRows() {
    this.el.querySelector<HTMLElement>('tbody :is(a, button)')?.focus();
  }

  private makeTabs() {
    const {
      place: { tile },
      route,
      startingTab,
    } = this.options;
    const tabs = new Tabs({ tabs: this.tabs(), appRouter: tile, appRoute: route, startingTab });
    return tabs
      .on('childview:change:actions', () => tabs.redraw())
      .on('trigger:tabViewTabClicked', tab => tile.trigger('trigger:tabClicked', tab));
  }

  private tabs(): Tab[] {
    const { place, roll, formId } = this.options;
    const isManagedHere = !place.property || takesNewResidents(place.property);
    const canAdd = isManagedHere && shared.currentProperties.models.some(takesNewResidents); // The form offers all of them.
    const given = { place, roll, formId, canAdd };
    return [
      { name: 'Residents', route: 'residents', view: () => new ResidentsTab(given) },
      { name: 'Registration', route: 'registration', view: () => new RegistrationTab(given) },
      { name: 'Sign In', route: 'sign-in', view: () => new SignInTab(given) },
      { name: 'Guardians', route: 'guardians', view: () => forms.view(({ guardianList }) => guardianList()) },
      ...(isManagedHere ? [{ name: 'Import', route: 'import', view: () => forms.view(({ ImportTab }) => new ImportTab(place)) }] : []),
    ];
  }
}
