import { html } from 'lit-html';
import type { Form, FormField } from '../../../lib/controls';
import { listOf, type AnyRecord, type RecordOf } from '../../../lib/data';
import type { Row } from '../../../lib/entity';
import { EmptyView, SuperList } from '../../../lib/views';
import { ManagedList, regionName, titled, type InstanceView } from '../../management';
import { addressFromProperty, propertiesOf, realPortfoliosOnly, type Portfolio, type Property } from '../../places';
import { shared } from '../../state';

const none = { value: 0, option: 'Select' };

/** The fields for a portfolio's managers and its region. */
export const portfolioDetails = (): { [name: string]: FormField } => ({
  general_manager_id: { label: 'General Manager', empty: none, width: 'small-12' },
  property_manager_id: { label: 'Property Manager', empty: none, width: 'small-12' },
  region_id: { label: 'Region', options: shared.currentRegions, empty: none, width: 'small-12' },
});

/** A portfolio's managers, region and team as the server wants them: whole numbers, with 0 for none. A choice writes text. */
export function wholeNumbersOf(portfolio: Row) {
  const keys = ['property_manager_id', 'general_manager_id', 'region_id', 'team_id'];
  return Object.fromEntries(keys.map(key => [key, parseInt(portfolio[key]) || 0]));
}

export const savePortfolio = (portfolio: Portfolio) => portfolio.save({}, { amend: body => ({ ...body, ...wholeNumbersOf(body) }) });

/** For `preSave`. Without a name a portfolio would pass for a ghost, and a region stand as an empty cell wherever it is named. */
export function askForName(draft: AnyRecord) {
  draft.checks = ({ name }) => (name?.trim() ? undefined : { name: 'Name is required' });
  return true;
}

export const portfolioList = () =>
  titled(
    'Portfolios',
    new ManagedList<Portfolio>({
      superListCollection: shared.currentPortfolios,
      superListFilter: realPortfoliosOnly,
      superListColumns: [
        { heading: 'Name', key: 'name' },
        { heading: 'Region', cell: regionName },
        { heading: 'Properties', cell: portfolio => propertiesOf(portfolio).length },
      ],
      superListExtendedView: () => new PortfolioDetails(),
    }),
  );

/** One portfolio beside the properties that belong to it. */
class PortfolioDetails implements InstanceView<Portfolio> {
  readonly preSave = askForName;

  content(form: Form<Portfolio>) {
    const assigned = assignedTo(form.draft);
    const fields: { [name: string]: FormField } = {
      name: { label: 'Name', placeholder: 'Name', required: true, width: 'small-12' },
      ...portfolioDetails(),
      pelbrook_staff_id: {
        label: 'Pelbrook Staff',
        options: shared.currentPelbrookStaff,
        empty: none,
        // Whoever is replaced here would otherwise seem to be out of sight of its residents, and to be alerted no more.
        notes: `${assigned && `Also assigned to properties here: ${assigned}. `}Alerts go to the numbers in the settings of each property.`,
        width: 'small-12',
      },
    };
    return html`
      <div class="row">
        <div class="columns medium-7">${form.place('properties', () => propertyList(form.draft))}</div>
        <div class="columns medium-5">${form.fields(fields)}</div>
      </div>`;
  }

  save(draft: Portfolio) {
    return savePortfolio(draft);
  }
}

/** The names of the staff who look after single properties of the portfolio, whoever looks after the whole. */
function assignedTo(portfolio: Portfolio) {
  const houses = propertiesOf(portfolio);
  const isAssigned = (staff: RecordOf<'Corvanta.PelbrookStaff'>) =>
    houses.some(({ id }) => staff.get('manage_propertys')?.includes(Number(id)));
  return shared.currentPelbrookStaff.models
    .filter(isAssigned)
    .map(staff => staff.displayText)
    .join(', ');
}

function propertyList(portfolio: Portfolio) {
  return new SuperList<Property>({
    title: 'Properties',
    collection: listOf('Corvanta.Property').reset(propertiesOf(portfolio)),
    columns: [
      { heading: 'Name', key: 'name' },
      { heading: 'Location', className: 'address', cell: addressFromProperty },
      { heading: 'State', key: 'state' },
    ],
    defaultOrder: 'name',
    emptyView: () => new EmptyView({ text: 'This portfolio has no properties yet.' }),
  });
}
