import chevron from '@tabler/icons/outline/chevron-right.svg?raw';
import { html, nothing } from 'lit-html';
import { compareIds, isOn } from '../../../lib/entity';
import { addressHistory, type Given } from '../../../lib/shell';
import { inAlphabet } from '../../../lib/text';
import { emptyState, focusHeading, icon, isFocusLost, View } from '../../../lib/views';
import { addressOf, currentPath, userTypeOf } from '../../navigation';
import { noPortfolioText, propertiesOf, realPortfoliosOnly, type Portfolio, type Property } from '../../places';
import { shared } from '../../state';
import { propertyMark } from '../../views';
import { corporateScreens, placeSections, propertySections, raising, whereabouts } from './menus';

interface Group {
  portfolio?: Portfolio;
  properties: readonly Property[];
}

const noPortfolios = 'You look after no property yet. A corporate manager can give you one.';

/** The real portfolios, and after them the properties that belong to none. One that was just added or renamed has its place at once. */
function groups(): Group[] {
  const real = shared.currentPortfolios.models
    .filter(realPortfoliosOnly)
    .sort(byName)
    .map(portfolio => ({ portfolio, properties: propertiesOf(portfolio).sort(byName) }));
  const grouped = new Set(real.flatMap(({ properties }) => properties));
  const others = shared.currentProperties.models.filter(property => !grouped.has(property)).sort(byName);
  return others.length ? [...real, { properties: others }] : real;
}

const byName = (one: Portfolio | Property, other: Portfolio | Property) => inAlphabet(one.text('name'), other.text('name'));

abstract class PlacesView extends View<Given> {
  override onShow() {
    this.listenTo(addressHistory, 'change', this.redraw);
    for (const list of [shared.currentPortfolios, shared.currentProperties]) this.listenTo(list, 'update reset change', this.redraw);
  }

  /** Within a section another place opens in that section, among the residents on the same tab. Outside them it opens in this one. */
  protected readonly firstSection: string = 'events';

  protected link(place: Portfolio | Property, className: string, content: unknown) {
    const { tile } = this.options;
    const { section, tab, ...open } = whereabouts();
    const kind = place.entity.entityName === 'Portfolio' ? 'portfolio' : 'property';
    const target = section in placeSections || (kind === 'property' && section in propertySections) ? section : this.firstSection;
    const isSynced = isOn(place.attributes.sync_with_starrez); // A portfolio has no such flag.
    const keepsTab = section === 'residents' && tab && !(tab === 'import' && isSynced); // Nobody is imported there.
    const address = addressOf(target, place) + (keepsTab ? `/${tab}` : '');
    const follow =
      target === 'events' ? raising(tile, `trigger:click:${kind}`, place) : raising(tile, 'trigger:click:redirect', address.slice(1));
    const isOpen = compareIds(open[kind], place.id);
    return html`<a class=${className} href=${address} aria-current=${isOpen ? 'page' : nothing} @click=${follow}>${content}</a>`;
  }

  protected corporatePortal(className: string) {
    if (shared.currentUserType !== 'CorporateManager') return nothing;
    return html`
      <a class=${className} href="/corporate" aria-current=${whereabouts().section === 'corporate' && !(corporateScreen() in corporateScreens) ? 'page' : nothing}
        @click=${raising(this.options.tile, 'trigger:click:corportal')}>Corporate portal</a>`;
  }
}

/** The portfolios beside a page. The one that is open shows its properties. */
export class CorvantaMainNavTileLeftNavPanelView extends PlacesView {
  /** Among sixty portfolios the open place would lie below the edge, and often nothing else on the page names it. */
  override onShow() {
    super.onShow();
    const findOpen = () => this.el.querySelector('[aria-current]')?.scrollIntoView({ block: 'nearest' });
    findOpen();
    this.listenTo(addressHistory, 'change', () => queueMicrotask(findOpen)); // Back may lead far up. By then the bar is drawn.
    this.el.parentElement?.addEventListener('toggle', findOpen, { signal: this.signal }); // In a narrow window the bar is a drawer.
  }

  override template() {
    const all = groups();
    return html`
      ${this.corporatePortal('portfolio')}
      ${whereabouts().section === 'corporate' ? this.corporateLinks() : nothing}
      ${all.map(group => this.group(group, all.length === 1))}
      ${all.length ? nothing : html`<p class="quiet">${noPortfolios}</p>`}`;
  }

  private corporateLinks() {
    const links = Object.entries(corporateScreens).map(
      ([route, name]) => html`
        <li><a href="/corporate/${route}" aria-current=${corporateScreen() === route ? 'page' : nothing}
          @click=${raising(this.options.tile, 'trigger:click:redirect', `corporate/${route}`)}>${name}</a></li>`,
    );
    return html`<ul class="corporate-screens">${links}</ul>`;
  }

  private group({ portfolio, properties }: Group, isOnlyOne: boolean) {
    const open = whereabouts();
    const isOpen = compareIds(open.portfolio, portfolio?.id) || properties.some(({ id }) => compareIds(open.property, id));
    const list = () => html`<ul>${properties.map(property => html`<li>${this.link(property, '', nameWithMark(property))}</li>`)}</ul>`;
    return html`
      <section>
        ${portfolio ? this.link(portfolio, 'portfolio', portfolio.get('name')) : html`<p class="portfolio">${noPortfolioText}</p>`}
        ${isOpen || isOnlyOne || !portfolio ? list() : nothing}
      </section>`;
  }
}

/** The page on which staff land: all their places at a glance. */
export class PortfolioMenuView extends PlacesView {
  static override className = 'portfolio-menu';

  /** Whoever was sent here from a section, to choose a place, goes on there. */
  protected override readonly firstSection = sectionBefore();

  /** Begins at its heading, as any page does: this view is the whole page, although it comes after the page has started. */
  override onShow() {
    super.onShow();
    if (isFocusLost()) focusHeading(this.el); // Whoever has pressed something meanwhile goes on there.
  }

  override template() {
    const all = userTypeOf(shared.currentUser) ? groups() : [];
    return html`
      <header><h1>Portfolios</h1>${this.corporatePortal('button secondary')}</header>
      ${all.length ? all.map(group => this.group(group)) : emptyState({ text: noPortfolios })}`;
  }

  private group({ portfolio, properties }: Group) {
    const region = shared.currentRegions.get(portfolio?.get('region_id'));
    const cards = properties.map(property => html`<li>${this.link(property, 'card', nameWithMark(property))}</li>`);
    return html`
      <section>
        <h2>
          ${portfolio ? this.link(portfolio, '', html`${portfolio.get('name')}${icon(chevron)}`) : noPortfolioText}
          <small>${region?.displayText}</small>
        </h2>
        ${cards.length ? html`<ul>${cards}</ul>` : html`<p class="quiet">This portfolio has no properties yet.</p>`}
      </section>`;
  }
}

function sectionBefore() {
  const { section } = whereabouts(new URL(document.referrer || location.href).pathname);
  return section in placeSections ? section : 'residents';
}

const corporateScreen = () => currentPath().split('/')[2] ?? '';

const nameWithMark = (property: Property) => html`${propertyMark(property)}<span>${property.get('name')}</span>`;
