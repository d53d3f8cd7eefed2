/*
 * Ties the addresses of the corporate portal to functions that load what a screen needs and then
 * return its view. They share the PortalData handed to them as `data`, and several import their
 * screen's module only when it is visited. The property page does not navigate by itself: it
 * triggers an event on the tile, which `start` answers by going to the property list.
 */
import { recordAt, recordOf } from '../../../lib/data';
import { screens, type Given } from '../../../lib/shell';
import { leadTo } from '../../scope';
import { allPromise, shared } from '../../state';
import './corp-portal.css';
import { Dashboard } from './dashboard/dashboard';
import { logsView } from './fixed-pages';
import { PortalData } from './portal-data';

const needs = { data: () => new PortalData() };
type Portal = Given<typeof needs>;

/**
 * The relations that are fetched together with a property when it is opened for editing.
 */
const editorExpansion = [
  'has_propertys',
  'team_members',
  'events',
  'links',
  'posts',
  'sub_regions',
  'portfolio',
  'staffs',
  'universitys',
  'logo',
  'polygon',
  'propertys',
  'university_contact_detailss',
];

export default screens({
  title: 'Corporate portal',
  needs,
  routes: {
    '': showDashboard,
    'dashboard(/:tabName)': showDashboard,
    property: showProperties,
    'property/edit/:id': showPropertyDetails,
    'property/add': showAddProperty,
    portfolio: showPortfolios,
    admin: showUsers,
    log: showLogs,
    'portfolio/:id/events': leadTo('events', 'Portfolio'),
    'property/:id/events': leadTo('events', 'Property'),
    'portfolio/:id/posts': leadTo('posts', 'Portfolio'),
    'property/:id/posts': leadTo('posts', 'Property'),
    '*b': showDashboard,
  },
  start({ tile }) {
    tile.on('trigger:routeBackToProperty', () => tile.navigate('property'));
  },
});

async function showDashboard({ tile, data, tabName }: Portal & { tabName?: string }) {
  // The dashboard gets a function and not the statistics themselves, so opening it does not wait
  // for them here.
  await allPromise();
  return new Dashboard({ tile, startingTab: tabName, load: () => data.loadStatistics() });
}

async function showProperties({ tile, data }: Portal) {
  // Module and data are requested side by side, and the view is made only when both have arrived.
  const [{ propertiesHub }] = await Promise.all([import('./properties-hub'), data.startLoading()]);
  return propertiesHub(tile);
}

async function showPortfolios({ data }: Portal) {
  const [{ portfolioList }] = await Promise.all([import('./portfolios'), data.startLoading()]);
  return portfolioList();
}

async function showUsers({ data }: Portal) {
  const [{ usersTabs }] = await Promise.all([import('./users'), data.startLoading()]);
  return usersTabs();
}

async function showLogs({ data }: Portal) {
  await data.startLoading();
  return logsView();
}

async function showPropertyDetails({ tile, data, id }: Portal & { id: string }) {
  await data.startLoading();
  // The portfolios go into the shared collection, so their result is not taken here, but the page
  // has to wait for them. PortfolioChoice looks up the property's portfolio once, in its
  // constructor. If it missed an unnamed one there, saving would create a second.
  const [{ PropertyPage }, model] = await Promise.all([
    import('./property/page'),
    recordAt('Corvanta.Property', id).fetch({ params: { expand: editorExpansion } }),
    shared.currentPortfolios.fetch(),
  ]);
  return new PropertyPage({ tile, model });
}

async function showAddProperty({ tile, data }: Portal) {
  const [{ PropertyPage }] = await Promise.all([import('./property/page'), data.loadData()]);
  // A fresh record without an id, which is what makes the page show "New Property" and label its
  // button "Save".
  return new PropertyPage({ tile, model: recordOf('Corvanta.Property') });
}
