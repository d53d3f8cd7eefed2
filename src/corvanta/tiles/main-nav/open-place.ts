import { vent } from '../../../lib/data';
import { addressOf, currentPath, makeSubRoutes } from '../../navigation';
import { realPortfoliosOnly } from '../../places';
import { shared } from '../../state';
import { whereabouts } from './menus';

/** What follows the section in the menu's links: the place of this page, or else of the last one in this window that had a place. */
export function subRoutesOfPlace() {
  const last = lastPlace();
  if (!last && shared.currentUserType === 'CorporateManager') return ['corporate'];
  const place = last ?? shared.currentPortfolios.models.find(realPortfoliosOnly) ?? shared.currentProperties.at(0);
  return place ? makeSubRoutes(addressOf('residents', place)) : [];
}

const key = 'VESKA.lastPlace';
vent.on('trigger:logout:after', () => sessionStorage.removeItem(key));

function lastPlace() {
  // In the corporate portal a screen follows, and no place.
  if (makeSubRoutes().length && whereabouts().section !== 'corporate') sessionStorage.setItem(key, currentPath());
  const { portfolio, property } = whereabouts(sessionStorage.getItem(key) ?? '');
  return shared.currentProperties.get(property) ?? shared.currentPortfolios.get(portfolio);
}
