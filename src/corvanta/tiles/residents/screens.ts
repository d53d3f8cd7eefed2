/*
 * Opens the lists of residents, their detail forms and their audit logs, and ties the events on
 * the tile to the roll or to a navigation. A list route asks the roll for the residents of one
 * place and, without waiting for them, returns a ResidentsView that holds the same roll. The needs
 * are shared by the screens: lastList carries the route of the latest list from one to the next,
 * for the way back and for the property of a new resident. Fetches that nobody awaits go through
 * shownByList, so that a failed one does not become an unhandled rejection.
 */
import { once, recordAt, recordOf } from '../../../lib/data';
import type { Id, Row } from '../../../lib/entity';
import { getLogger } from '../../../lib/log';
import { screens, type Given, type TileApplication } from '../../../lib/shell';
import { propertiesOf } from '../../places';
import { placesOfPerson, unknownPlace } from '../../scope';
import { allPromise, shared } from '../../state';
import { forms } from './coming-forms';
import type { Place, Resident } from './given';
import { listTypeOf, ResidentsView } from './residents-view';
import { Roll } from './roll';
import './residents.css';
import './residents-phone.css';

const needs = {
  roll: () => new Roll(() => shared.currentProperties.models.map(({ id }) => id!)),
  /** Asked for beside the residents, so that they do not wait for it. */
  signInForm: (tile: TileApplication) => once(() => signInFormOf(tile)),
  places: () => once(placesOfPerson),
  /** The list that a person has come from, and goes back to. */
  lastList: () => ({ route: '' }),
};
type Tile = Given<typeof needs>;
/**
 * The parts of the route are optional because showAll serves routes without them, and
 * "(/:tabName)" may be left out elsewhere.
 */
type ListRoute = Tile & { userType?: string; id?: string; tabName?: string };

export default screens({
  title: 'Residents',
  needs,
  routes: {
    '': showAll,
    corporate: showAll,
    ':userType/property/:id(/:tabName)': showProperty,
    ':userType/portfolio/:id(/:tabName)': showPortfolio,
    'edit/:id': showDetails,
    add: showAddResident,
    'auditlog/:id': showAuditLog,
  },
  start({ tile, roll, lastList }) {
    // A handler that starts a fetch returns its promise, because the loop below hands the result
    // to shownByList. A promise that is started here but not returned would escape that catch.
    const handlers = {
      'trigger:tabClicked'({ route }: { route: string }) {
        // Kept up to date on a change of tab as well as in listScreen, so that the way back leads
        // to the tab that was open.
        lastList.route = tile.route;
        return roll.changeTab(listTypeOf(route));
      },
      'trigger:residentListLoadMore': () => roll.loadMore(),
      'trigger:residentListResumed': () => roll.catchUp(),
      'trigger:residentSearch': (text: string) => roll.searchFor(text),
      'trigger:applyFilter': () => roll.applyFilter(),
      'trigger:clearFilter': () => roll.clearFilter(),
      'trigger:applyStatus': (status: string) => roll.showStatus(status),
      'trigger:saveResident': (resident: Resident) => tile.navigate(`corporate/property/${resident.get('property_id')}/residents`),
      // Whoever has gone back meanwhile sees the list from before.
      'trigger:residentSavedLate': () => roll.refresh(),
      'trigger:rerouteToResidentsList': () => tile.navigate(lastList.route),
      'trigger:backToResidentView': (id: Id) => tile.navigate(`edit/${id}`),
    };
    for (const [event, handle] of Object.entries<(given: never) => unknown>(handlers)) {
      tile.on(event, given => shownByList(handle(given as never))); // Each event brings what its handler takes.
    }
    // Nothing waits for the guardians: start goes on at once, and a failure here is swallowed like
    // that of a list.
    shownByList(allPromise().then(({ currentGuardians }) => currentGuardians.fetch({}, { suppressSpinner: true })));
  },
  stop: ({ roll }) => roll.residents.destruct(),
});

async function showAll(given: ListRoute) {
  // Copied before the first await, since the tile is one shared object whose route changes when
  // the person moves on.
  const { route } = given.tile;
  const [formId] = await Promise.all([given.signInForm(), given.places()]);
  if (route !== given.tile.route) return; // These residents would stand under the name of the next place.
  shownByList(given.roll.open(undefined, 'residents'));
  return listScreen(given, '', formId, everywhere(given));
}

/** The residents are on their way while the person's role is still being found. */
async function showProperty(given: ListRoute & { id: string }) {
  const { tile, roll, userType, id, tabName } = given;
  // The id stands in the route itself, so the roll can be opened before the places have come. "12"
  // gives [12], while "0" or "abc" gives an empty list of ids, as NaN > 0 is false.
  shownByList(roll.open(parseInt(id) > 0 ? [parseInt(id)] : [], listTypeOf(tabName)));
  const [formId] = await Promise.all([given.signInForm(), given.places()]);
  // Looked up after the await, when places() has settled. An id that is not among the person's
  // properties ends in unknownPlace().
  const property = shared.currentProperties.get(parseInt(id));
  if (!property) return unknownPlace();
  // Set before the view is built, and read again by showAddResident when somebody is added from
  // this list.
  shared.currentProperty = property;
  return listScreen(given, `${userType}/property/${id}`, formId, { tile, property, properties: [property] });
}

async function showPortfolio(given: ListRoute & { id: string }) {
  const { tile, roll, userType, id, tabName } = given;
  const { route } = tile;
  const [formId] = await Promise.all([given.signInForm(), given.places()]);
  if (route !== tile.route) return; // As above.
  // Unlike a single property, a portfolio has to be found before the roll can be opened, since the
  // ids come from its properties: properties 4 and 9 open the roll with [4, 9]. That is why this
  // screen needs the check of the route above.
  const portfolio = shared.currentPortfolios.get(parseInt(id));
  if (!portfolio) return unknownPlace();
  const properties = propertiesOf(portfolio);
  const ids = properties.map(property => property.id!);
  shownByList(roll.open(ids, listTypeOf(tabName)));
  return listScreen(given, `${userType}/portfolio/${id}`, formId, { tile, properties });
}

/**
 * The last step of the three list screens. The route parameter is the base without a tab, such as
 * "corporate/property/12", whereas lastList takes the whole present route of the tile, to which
 * the person returns.
 */
function listScreen({ tile, roll, lastList, tabName }: ListRoute, route: string, formId: Id | null, place: Place) {
  lastList.route = tile.route;
  return new ResidentsView({ place, roll, formId, route, startingTab: tabName });
}

async function showDetails(given: Tile & { id: string }) {
  const expand = ['property_id', 'guardians', 'university_id', 'events', 'holidays', 'posts', 'member_id'] as const;
  // The three run side by side. The result of places() is not used, but it is awaited because
  // everywhere() reads the shared properties at the moment it is called.
  const [model, { ResidentDetailsPage }] = await Promise.all([
    recordAt('Corvanta.Student', given.id).fetch({ expand }),
    forms.load(),
    given.places(),
  ]);
  return new ResidentDetailsPage({ ...everywhere(given), model });
}

async function showAddResident(given: Tile) {
  const [{ ResidentDetailsPage, newResident }] = await Promise.all([forms.load(), given.places()]);
  const model = newResident();
  // The form starts with a property if the last list was that of a property, not of a portfolio or
  // of everybody. The lookup yields it only while it is among the person's properties, and "||
  // undefined" turns the false of the first test into a missing value.
  const property = (given.lastList.route.includes('/property/') && shared.currentProperties.get(shared.currentProperty.id)) || undefined;
  return new ResidentDetailsPage({ ...everywhere(given), property, model });
}

async function showAuditLog({ tile, id }: Tile & { id: string }) {
  // Imported on demand, so the audit log is not loaded with the lists.
  const { openAuditLog } = await import('./audit-log');
  return openAuditLog(tile, id);
}

const everywhere = ({ tile }: Tile): Place => ({ tile, properties: shared.currentProperties.models });

/** The sign-in form in the tile's settings. Where the page does not hand them over they are asked for, and may be missing. */
async function signInFormOf(tile: TileApplication) {
  const embedded = tile.options.model as Row | undefined; // Plain data from the page.
  // Settings that came with the page are wrapped as a record without a request.
  if (embedded) return recordOf('Corvanta.ResidentsTile', embedded).get('sign_in_form_id');
  try {
    return (await tile.record('Corvanta.ResidentsTile')).get('sign_in_form_id');
  } catch (problem) {
    getLogger('VESKA.Corvanta').warn('The settings of the residents tile did not come', problem);
    // A rejection would fail the Promise.all of the list screens. With null they still open, just
    // without the id of a form.
    return null;
  }
}

/** Lets a failure pass: the list says itself why it could not be fetched, and offers to try again. */
const shownByList = (fetching: unknown) => void Promise.resolve(fetching).catch(() => {});
