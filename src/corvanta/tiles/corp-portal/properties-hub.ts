/*
 * Builds the tabs where properties, regions, universities and reports are managed. The first three
 * are managed lists over shared collections, each opening an editor in the row; adding a property
 * leads to a page of its own. Some columns are looked up in other collections: the region of a
 * property comes by way of its portfolio, and its manager from the staff. Removing a region first
 * deals with the nameless portfolios that still point to it.
 */
import { html } from 'lit-html';
import type { RecordOf } from '../../../lib/data';
import { compareIds } from '../../../lib/entity';
import type { TileApplication } from '../../../lib/shell';
import { busy, icon, Tabs } from '../../../lib/views';
import {
  ManagedList,
  regionName,
  removal,
  reportingType,
  titled,
  UniversityEditor,
  type InstanceView,
  type University,
} from '../../management';
import { addressFromProperty, realPortfoliosOnly, type Property } from '../../places';
import { dropNameless } from '../../records/moved-property';
import { shared } from '../../state';
import { ProjectIcons } from '../../views';
import { askForName } from './portfolios';
import { PropertyEditor } from './property/editor';
import { reportsExportView } from './reports';

type Region = RecordOf<'Corvanta.Region'>;

export const propertiesHub = (tile: TileApplication) =>
  titled(
    'Properties',
    new Tabs({
      tabs: [
        { name: 'Properties', route: 'properties', view: () => propertyList(tile) },
        { name: 'Regions', route: 'regions', view: regionList },
        { name: 'Universities', route: 'universities', view: universityList },
        { name: 'Reports', route: 'reports', view: reportsExportView },
      ],
    }),
  );

/**
 * A property can be edited in its row or through the pencil, which leads to a separate page.
 * Archived ones stay in the list, with their names in brackets.
 */
function propertyList(tile: TileApplication) {
  const list = new ManagedList<Property>({
    superListCollection: shared.currentProperties,
    superListColumns: [
      { heading: 'Name', cell: property => (property.get('archived') ? `(${property.text('name')})` : property.text('name')) },
      { heading: 'Location', cell: addressFromProperty },
      { heading: 'State', key: 'state' },
      { heading: 'Staff Manager', cell: property => managersOf(property) },
      { heading: 'Region', cell: property => regionName(shared.currentPortfolios.get(property.get('portfolio_id'))) },
      { order: false, cell: property => editLink(tile, property) },
      { order: false, cell: removeButton },
    ],
    // The editor keeps the state of one form, such as the switches clicked, so every property
    // needs its own.
    superListExtendedView: property => new PropertyEditor(property),
    addElsewhere: () => tile.navigate('property/add'),
  });
  // The manager column is worked out from the staff, who are fetched apart from the properties.
  // Without this redraw the names would stay missing if the staff came last.
  return list.listenTo(shared.currentPelbrookStaff, 'sync', list.redraw);
}

/** The staff who look after the property itself. Where there are none, it is whoever looks after its portfolio. */
function managersOf(property: Property) {
  const { currentPelbrookStaff: staff, currentPortfolios: portfolios } = shared;
  // A staff member may have no list of properties, which counts as looking after none.
  const own = staff.models.filter(one => one.get('manage_propertys')?.some(id => compareIds(id, property.id)));
  if (own.length) return own.map(one => one.get('member_name')).join(', ');
  // Any missing link on the way, be it the portfolio, its staff id or the staff member, ends in an
  // empty cell.
  return staff.get(portfolios.get(property.get('portfolio_id'))?.get('pelbrook_staff_id'))?.text('member_name') ?? '';
}

function editLink(tile: TileApplication, property: Property) {
  const route = `property/edit/${property.id}`;
  return html`<a class="round" href=${tile.href(route)} aria-label="Edit">${icon(ProjectIcons.iconEdit)}</a>`;
}

function removeButton(property: Property) {
  // The editor is made on the click, so it copies the property as it is then and not as it was
  // when the row was drawn.
  const remove = (event: Event) => busy(event, () => removal(property, new PropertyEditor(property)));
  return html`<button type="button" class="button small quiet danger remove-button" @click=${remove}>Remove</button>`;
}

/**
 * Holds no state of its own, so one object can serve every region in the list.
 */
const regionEditor: InstanceView<Region> = {
  content: form => form.fields({ name: { label: 'Name', placeholder: 'Name', required: true } }),
  preSave: askForName,
  /** A nameless portfolio that outlived its property would keep the region, and no screen here shows it. */
  async preDestroy({ id: region }) {
    // The matching portfolios are collected before the first one is dropped, so changes to the
    // shared list cannot disturb the loop.
    const portfolios = shared.currentPortfolios.models.filter(portfolio => compareIds(portfolio.get('region_id'), region));
    // Named portfolios are left alone. The nameless go one after another, and if one fails, the
    // error leaves this method before it can return true.
    for (const portfolio of portfolios) if (!realPortfoliosOnly(portfolio)) await dropNameless(portfolio.id!);
    return true;
  },
};

const regionList = () =>
  new ManagedList<Region>({
    superListCollection: shared.currentRegions,
    superListColumns: [{ heading: 'Name', key: 'name' }],
    superListExtendedView: () => regionEditor,
  });

const universityList = () =>
  new ManagedList<University>({
    superListCollection: shared.currentUniversities,
    superListColumns: [
      { heading: 'Name', key: 'name' },
      { heading: 'Email Preference', cell: university => reportingType(university.get('email_preference')) },
      { heading: 'Region', cell: regionName },
    ],
    // Made anew for each row that is opened, unlike the shared editor of the regions.
    superListExtendedView: () => new UniversityEditor(),
  });
