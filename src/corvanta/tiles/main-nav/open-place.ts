import { tabStorage } from '../../../platform/storages';
import { vent } from '../../../lib/data';
import { addressOf, currentPath, makeSubRoutes } from '../../navigation';
import { realPortfoliosOnly } from '../../places';
import { shared } from '../../state';
import { whereabouts } from './menus';

/** What follows the section in the menu's links: the place of this page. Where it has none, the section goes on to all places if it can. */
export function subRoutesOf(section: string) {
  const open = openPlace();
  if (!open && shared.currentUserType === 'CorporateManager') return ['corporate'];
  // The residents of one portfolio hide a call for help from another, which somebody may look after for one night.
  if (!open && section === 'residents') return [];
  if (open) tabStorage.setItem(key, currentPath());
  const place = open ?? lastPlace() ?? shared.currentPortfolios.models.find(realPortfoliosOnly) ?? shared.currentProperties.at(0);
  return place ? makeSubRoutes(addressOf('residents', place)) : [];
}

/** The property or portfolio that the page is about. */
export const openPlace = () => placeIn(currentPath());

const key = 'VESKA.lastPlace';
vent.on('trigger:logout:after', () => tabStorage.removeItem(key));

/** Staff have no posts, events or universities of all places: theirs are those of the last one that was open in this window. */
const lastPlace = () => placeIn(tabStorage.getItem(key) ?? '');

function placeIn(path: string) {
  const { portfolio, property } = whereabouts(path);
  return shared.currentProperties.get(property) ?? shared.currentPortfolios.get(portfolio);
}
